#include "ui/UITypes.h"

#include "ui/NpcConversationWidget.h"
#include "ui/Page.h"
#include "ui/ScreenCamera.h"
#include "ui/ScreenMaker.h"
#include "ui/StatInfoWidget.h"
#include "ui/UIExtension.h"
#include "ui/controls/AccumulateRewardButtonUIModule.h"
#include "ui/controls/AndroidKeyboard.h"
#include "ui/controls/Backdrop.h"
#include "ui/controls/ContentsNotify.h"
#include "ui/controls/ContentsSlider.h"
#include "ui/controls/Countdown.h"
#include "ui/controls/Effects.h"
#include "ui/controls/ItemModules.h"
#include "ui/controls/PriceTag.h"
#include "ui/controls/SliderUIModule.h"
#include "ui/controls/UISound.h"
#include "ui/controls/UIText.h"
#include "ui/icons/BattlePower.h"
#include "ui/icons/CharacterExpGauge.h"
#include "ui/icons/CharacterIcon.h"
#include "ui/icons/CharacterTouchReaction.h"
#include "ui/icons/CompanionIcon.h"
#include "ui/icons/DetailViewer.h"
#include "ui/icons/SkillIcon.h"
#include "ui/items/AcquisitionPathWidget.h"
#include "ui/items/CharacterEquipmentToggleElement.h"
#include "ui/items/EquipmentItemWindow.h"
#include "ui/items/GemItemIvenElement.h"
#include "ui/items/ItemToolTipWidget.h"
#include "ui/items/MaterialElements.h"
#include "ui/lists/ScrollList.h"
#include "ui/lists/SlideSection.h"
#include "ui/messages/CountSliderPopup.h"
#include "ui/messages/LoadingWidget.h"
#include "ui/messages/PopupWidget.h"
#include "ui/rewards/RewardItemElement.h"

void RegisterUITypes() {
  RegisterComponent<Page, EventHanlder>();
  RegisterComponent<Widget, EventHanlder>();
  RegisterComponent<SceneScreen>();
  RegisterComponent<ScreenCamera>();

  RegisterComponent<ButtonUIModule>();
  RegisterComponent<AccumulateRewardButtonUIModule, ButtonUIModule>();
  RegisterComponent<UIImageToggle>();
  RegisterComponent<UIBackButton>();
  RegisterComponent<ContentsNotify>();
  RegisterComponent<UISound>();
  RegisterComponent<UISoundObject, SoundObject>();
  RegisterComponent<UIText>();
  RegisterComponent<UITextToggle>();
  RegisterComponent<InteractableColor>();
  RegisterComponent<PriceTag>();
  RegisterComponent<Backdrop>();
  RegisterComponent<Countdown>();
  RegisterComponent<SliderUIModule>();
  RegisterComponent<InputFieldSlider>();
  RegisterComponent<AndroidKeyboard>();
  RegisterComponent<ExtendInputField, InputField>();
  RegisterComponent<UIEdit>();

  RegisterComponent<MonoUIModule>();
  RegisterComponent<StackItemInfoUIModule, MonoUIModule>();
  RegisterComponent<ContentsSlider>();
  RegisterComponent<ContentsSliderUIModule, MonoUIModule>();
  RegisterComponent<TweensController>();
  RegisterComponent<UIAnimationTrigger>();
  RegisterComponent<BlinkingImageWidget, Widget>();
  RegisterComponent<BlinkGlow>();
  RegisterComponent<FilledImageColorControl>();
  RegisterComponent<FilledImageSpriteControl>();

  RegisterComponent<DynamicListElement>();
  RegisterComponent<BaseScrollItem, DynamicListElement>();
  RegisterComponent<DynamicListGrid, LongList>();
  RegisterComponent<SlideSection, Widget, PointerHandler>();

  RegisterComponent<ItemIcon>();
  RegisterComponent<PromotionGrade>();
  RegisterComponent<SkillIcon>();
  RegisterComponent<ExtendSkillIcon, SkillIcon>();
  RegisterComponent<CompanionElementImage>();
  RegisterComponent<CompanionIcon>();
  RegisterComponent<CompanionPortrait, CompanionIcon, CharacterThumbnail>();
  RegisterComponent<CompanionInfoUIModule>();
  RegisterComponent<CharacterIcon>();
  RegisterComponent<CharacterExpGauge>();
  RegisterComponent<CharacterStatInfoElement>();
  RegisterComponent<BattlePower, EventHanlder>();
  RegisterComponent<CharacterUISlotData>();
  RegisterComponent<CharacterUISlot, Component, PointerHandler>();
  RegisterComponent<CharacterTouchReaction, Component, CharacterReaction>();
  RegisterComponent<DetailViewerButton>();
  RegisterComponent<DetailViewerWidget, Widget>();

  RegisterComponent<EquipmentOptionStateElement>();
  RegisterComponent<EquipmentItemWindow>();
  RegisterComponent<EquipmentItemElement>();
  RegisterComponent<SocketItemElement>();
  RegisterComponent<GemItemIvenElement>();
  RegisterComponent<CharacterEquipmentToggleElement>();
  RegisterComponent<CharacterEquipmentAttribGemToggleElement, CharacterEquipmentToggleElement>();
  RegisterComponent<MaterialDynamicListElement, DynamicListElement>();
  RegisterComponent<MaterialDynamicList, DynamicListGrid>();
  RegisterComponent<MaterialItemElement>();
  RegisterComponent<MaterialItemIcon>();
  RegisterComponent<AcquisitionPathListElement>();
  RegisterComponent<AcquisitionPathWidget, Widget>();
  RegisterComponent<ItemToolTipWidget, Widget>();
  RegisterComponent<StatInfoWidget, Widget>();

  RegisterComponent<RewardItemElement>();
  RegisterComponent<RewardItemPicture, RewardItemElement>();
  RegisterComponent<RewardItemUIModule>();

  RegisterComponent<LoadingWidget, Widget>();
  RegisterComponent<LoadingProgress>();
  RegisterComponent<PopupWidget, Widget>();
  RegisterComponent<SellPopupWidget, PopupWidget>();
  RegisterComponent<CountSliderPopup>();
  RegisterComponent<ToastMessageWidget, Widget>();
  RegisterComponent<NetworkcommunicationWidget, Widget>();
  RegisterComponent<RewardCompleteWidget, Widget>();
  RegisterComponent<NpcConversationWidget, Widget>();
}
