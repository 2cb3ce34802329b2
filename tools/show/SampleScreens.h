/*
 * Lets a class describe its own fields and handlers, so that layouts can be bound to them by name.
 * The macros turn one list of field names into a constant array, and FIELDS wraps that array
 * together with the class's operations in Parts. Registration in the source file passes these
 * descriptions to the engine. Handlers are mostly empty, since the screens are only looked at. A
 * field that isn't in its class's list stays unknown to the engine, even though it compiles.
 */
#pragma once
#include "engine/widgets/LongList.h"

// The classes of six screens, with the fields that their layouts fill; what they do is left out.

#define PARENS ()
// Makes the preprocessor go over its argument again and again, as each pass unfolds only one more
// name of EACH. The three levels multiply to 27 innermost calls, well above the nine names of the
// longest list here. A list too long for them would leave a bare AGAIN behind and not compile.
#define EXPAND(...) EXPAND3(EXPAND3(EXPAND3(__VA_ARGS__)))
#define EXPAND3(...) EXPAND2(EXPAND2(EXPAND2(__VA_ARGS__)))
#define EXPAND2(...) EXPAND1(EXPAND1(EXPAND1(__VA_ARGS__)))
#define EXPAND1(...) __VA_ARGS__
// Takes one name off the list and asks for the rest. A macro isn't expanded within itself, so the
// next round is put off: AGAIN meets its parentheses only in a later pass of EXPAND and then turns
// into EACH. __VA_OPT__ drops the comma and the next round when no name is left, so EACH(T, a, b)
// ends as MEMBER(T, a), MEMBER(T, b).
#define EACH(T, a, ...) MEMBER(T, a) __VA_OPT__(, AGAIN PARENS(T, __VA_ARGS__))
#define AGAIN() EACH
// Lists only the fields that the class itself declares; those of a base come from the base's own
// Parts. T::Operations() follows the usual lookup, so a class without its own takes that of its
// nearest base. At least one name is needed.
#define FIELDS(T, ...)                                                 \
  static ComponentParts Parts() {                                      \
    static constexpr Member fields[] = {EXPAND(EACH(T, __VA_ARGS__))}; \
    return {fields, T::Operations()};                                  \
  }
// For a struct that isn't a component: defines its static type from an array named after it,
// kCustomButton for CustomButton. constinit has it ready before any code runs, so the order in
// which files are set up doesn't matter.
#define PLAIN(T, ...)                                              \
  static constexpr Member k##T[] = {EXPAND(EACH(T, __VA_ARGS__))}; \
  constinit const Type T::type = StructType<T>(k##T);

// The empty list is what FIELDS finds for a class that has no handlers.
struct Screen : Component {
  static std::span<const NamedOperation> Operations() { return {}; }
};

struct ButtonUIModule : Screen {
  Ref<Text> _label;
  FIELDS(ButtonUIModule, _label)
};
// Held by value in a Widget's ButtonList, not attached to an object, hence a Type in place of
// Parts.
struct CustomButton {
  Ref<ButtonUIModule> _buttonUIModule;
  static const Type type;
};

struct Widget : Screen {
  std::vector<CustomButton> ButtonList;
  // Only switches the object off; it and its fields live on.
  void OnRemoveSelf() { SetActive(Host(), false); }
  static std::span<const NamedOperation> Operations() {
    static constexpr NamedOperation operations[] = {OPERATION(Widget, OnRemoveSelf)};
    return operations;
  }
  FIELDS(Widget, ButtonList)
};

struct UIBackButton : Screen {
  // Does nothing, but has to exist for its name to be listed below.
  void OnClick() {}
  static std::span<const NamedOperation> Operations() {
    static constexpr NamedOperation operations[] = {OPERATION(UIBackButton, OnClick)};
    return operations;
  }
  // Written out because FIELDS can't take an empty list of names.
  static ComponentParts Parts() { return {{}, Operations()}; }
};

// Lobby and top bar
struct LobbyPage : Widget {
  Ref<Button> surveyButton;
  Ref<ButtonUIModule> _eventButtonUIModule;
  FIELDS(LobbyPage, surveyButton, _eventButtonUIModule)
};
struct HudWidget : Widget {
  Ref<Text> _pageNameText, CashText, GoldText, StaminaText, StaminaRemainTimeText;
  Ref<SceneObject> _userInfomationObject;
  Ref<ButtonUIModule> _pageShortCut_ButtonUIModule;
  FIELDS(HudWidget, _pageNameText, CashText, GoldText, StaminaText, StaminaRemainTimeText, _userInfomationObject,
         _pageShortCut_ButtonUIModule)
};

// Icons
struct ItemIcon : Screen {
  Ref<Image> _gradeImage, _iconImage, Icon_Equipped_Mark;
  Ref<Text> _itemCountText, EnchantedText;
  // The enchanted text is written even when left at its default, which clears what an earlier call
  // put there. The grade picks a colour and must be from 0 to 4.
  void Show(const char* icon, int count, int grade, const char* enchanted = "");
  FIELDS(ItemIcon, _gradeImage, _iconImage, Icon_Equipped_Mark, _itemCountText, EnchantedText)
};

// Inventory
struct InventoryListElement : Screen {
  Ref<ItemIcon> _itemicon;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _toggleimage;
  FIELDS(InventoryListElement, _itemicon, _buttonUIModule, _toggleimage)
};
// The list and its page refer to each other, so one of them has to be announced first.
struct InventoryPage;
struct InventoryList : LongList {
  Ref<InventoryPage> _inventoryPage;
  Ref<Text> _countText;
  static ComponentParts Parts();
};
struct InvenTypeButton : Screen {
  int _eInventoryType = 5;
  Ref<Text> _countText;
  Ref<ButtonUIModule> _buttonUIModule;
  FIELDS(InvenTypeButton, _eInventoryType, _countText, _buttonUIModule)
};
struct InventoryInfo : Screen {
  Ref<Text> _nameText, _gradeText, _typeText, _descText;
  Ref<Image> _gradeImage;
  Ref<ItemIcon> _itemIcon;
  Ref<ButtonUIModule> _sellButtonUIModule, _acquisitionPathButtonUIModule, _useButtonUIModule;
  FIELDS(InventoryInfo, _nameText, _gradeText, _typeText, _descText, _gradeImage, _itemIcon, _sellButtonUIModule,
         _acquisitionPathButtonUIModule, _useButtonUIModule)
};
struct InventoryPage : Widget {
  Ref<InventoryList> _inventoryList;
  std::vector<Ref<InvenTypeButton>> _invenTypeButtons;
  Ref<InventoryInfo> _inventoryInfo;
  Ref<ButtonUIModule> _extractButtonUIModule, _multiSelectButtonUIModule;
  FIELDS(InventoryPage, _inventoryList, _invenTypeButtons, _inventoryInfo, _extractButtonUIModule,
         _multiSelectButtonUIModule)
};

// Message
struct PopupWidget : Widget {
  Ref<Text> ContentsText;
  // Two panels for the same message, with one button or two; FillScreen hides the first.
  Ref<SceneObject> OnebuttontypePanel, TwobuttontypePanel;
  FIELDS(PopupWidget, ContentsText, OnebuttontypePanel, TwobuttontypePanel)
};

// Battle
struct TouchStickWidget : Screen {
  Ref<Image> touchStickBase, touchStick;
  void OnPressedTouchStick() {}
  void OnReleasedTouchStick() {}
  static std::span<const NamedOperation> Operations() {
    static constexpr NamedOperation operations[] = {OPERATION(TouchStickWidget, OnPressedTouchStick),
                                                    OPERATION(TouchStickWidget, OnReleasedTouchStick)};
    return operations;
  }
  FIELDS(TouchStickWidget, touchStickBase, touchStick)
};
struct SkillButtonInfo : Screen {
  // skillActiveImage and skillCoolTimeGaugeImage take turns: Cool shows the one and hides the
  // other.
  Ref<SceneObject> _buttonObj, skillActiveImage, _skillDisableGameObject;
  Ref<Image> skillIconImage, skillCoolTimeGaugeImage;
  Ref<Text> EpCostText, _skillCoolTimeGaugeText;
  int _skillType = 0, _skillTypeIndex = 0;
  FIELDS(SkillButtonInfo, _buttonObj, skillActiveImage, _skillDisableGameObject, skillIconImage,
         skillCoolTimeGaugeImage, EpCostText, _skillCoolTimeGaugeText, _skillType, _skillTypeIndex)
};
struct ItemSkillButtonInfo : Screen {
  Ref<Image> itemSkillIconImage, skillCoolTimeGaugeImage;
  Ref<Text> itemSkillRemainCountText, _skillCoolTimeGaugeText;
  FIELDS(ItemSkillButtonInfo, itemSkillIconImage, skillCoolTimeGaugeImage, itemSkillRemainCountText,
         _skillCoolTimeGaugeText)
};
struct HpGaugeWidget : Screen {
  bool isFixedUI = false;
  Ref<SceneObject> hpGuage, epGuage, spGuage;
  Ref<Image> hpGaugeSprite, hpGaugeDelaySprite, epGaugeSprite, spGaugeSprite, displayIconSprite, _displayClassSprite,
      _main_Element_Image, _weak_Element_Image;
  Ref<Text> hpGaugeText, epGaugeText, displayLevelLabel, displayNameLabel;
  // hp and ep are shares from 0 to 1. Both move their bars, but only hp is also written as a
  // number; epGaugeText keeps what the layout gave it.
  void Show(const char* name, const char* level, const char* icon, float hp, float ep);
  static ComponentParts Parts();
};
struct IngameControlWidget : Screen {
  Ref<TouchStickWidget> MovingStick;
  std::vector<Ref<Button>> MeleeAttackButtons;
  // FillScreen reaches into these lists by fixed positions, so the layout decides how many buttons
  // there are but must not offer fewer than it fills.
  std::vector<Ref<SkillButtonInfo>> skillButtonInfos, companionSkillButtonInfos;
  std::vector<Ref<ItemSkillButtonInfo>> itemSkillButtonInfos;
  void OnPressMeleeAttackButton() {}
  void OnReleaseMeleeAttackButton() {}
  void OnPressMovingStickTouchStick() {}
  void OnReleaseMovingStickTouchStick() {}
  // The handlers with a number and those without one stand in the same list of operations.
  void OnPressSkillButton(int) {}
  void OnReleaseSkillButton(int) {}
  void OnPressCompanionSkillButton(int) {}
  void OnReleaseCompanionSkillButton(int) {}
  void OnPressItemSkillButton(int) {}
  static std::span<const NamedOperation> Operations();
  FIELDS(IngameControlWidget, MovingStick, MeleeAttackButtons, skillButtonInfos, companionSkillButtonInfos,
         itemSkillButtonInfos)
};
struct IngameBattlePage : Widget {
  Ref<IngameControlWidget> _ingameControlWidget;
  Ref<HpGaugeWidget> bossMonsterHpGauge, playerHpGauge;
  std::vector<Ref<HpGaugeWidget>> companionHpGaugeList;
  Ref<Text> battleTimeText;
  std::vector<Ref<SceneObject>> StarMarks;
  void OnPause() {}
  // Hides the function of the same name in Widget, so this class's own Parts names OnPause alone.
  // OnRemoveSelf is listed in the Parts of Widget, which is given as the base at registration.
  static std::span<const NamedOperation> Operations() {
    static constexpr NamedOperation operations[] = {OPERATION(IngameBattlePage, OnPause)};
    return operations;
  }
  FIELDS(IngameBattlePage, _ingameControlWidget, bossMonsterHpGauge, playerHpGauge, companionHpGaugeList,
         battleTimeText, StarMarks)
};

// One without a layout
struct SliderUIModule : Screen {
  Ref<Image> gauge;
  FIELDS(SliderUIModule, gauge)
};
// _holdtext and _salesCosttext also have notes in NoteOf, under this class's name, so renaming
// either field means changing the entry there as well.
struct InvenIndividualSalesWidget : Widget {
  Ref<ItemIcon> _ItemIcon;
  Ref<SliderUIModule> _sliderUIModule;
  Ref<Text> _itemNametext, _selectCounttext, _holdtext, _salesCosttext;
  Ref<ButtonUIModule> _sellButtonUIModule, _cancelButtonUIModule;
  FIELDS(InvenIndividualSalesWidget, _ItemIcon, _sliderUIModule, _itemNametext, _selectCounttext, _holdtext,
         _salesCosttext, _sellButtonUIModule, _cancelButtonUIModule)
};

// Also sets Ui::noteOf, which is shared by the whole program and replaces whatever function was
// there before.
void RegisterScreens();
void FillScreen(const Ref<SceneObject>& screen);  // with sample data, through the fields alone
