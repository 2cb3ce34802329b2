#pragma once
#include "network/requests/CharacterRequests.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"
#include "ui/icons/CharacterUISlot.h"
#include "ui/icons/DisplayModel.h"
#include "ui/items/CharacterEquipmentToggleElement.h"

class CompanionIcon;
class EquipmentItemWindow;

// A companion that fights beside the player who is looked at.
class RedisCompanionElement : public Component {
 public:
  Ref<CompanionIcon> _companionIcon;
  Ref<Text> _combatPowerText;

  void Set(const GameSlice::RedisCompanionBase& companion);
  static ComponentParts Parts();
};

// Another player: the character, the companions, and what is worn. `PlayerProfile` opens it. Opened for somebody else,
// it begins anew.
class UserInfoWidget : public Widget {
 public:
  Ref<SceneObject> _infoPanel, _invenPanel;
  Ref<CharacterUISlot> _characterUISlot;
  Ref<SceneObject> _loadingimg;
  Ref<CanvasGroup> _canvasGroup;
  Ref<ButtonUIModule> _infoButtonUIModule, _invenButtonUIModule, _closeButtonUIModule;
  Ref<Text> _nickNameText, _levelText, _combatPowerText;
  Ref<RedisCompanionElement> _redisCompanionElement;
  std::vector<Ref<CharacterEquipmentToggleElement>> _characterEquipmentToggleElements;  // by `eEquipmentType`
  Ref<EquipmentItemWindow> _equipmentItemWindow;

  void InitializeWidget(const Value& profile) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void SetEnableCloseButton();  // for a screen without another way back
  static ComponentParts Parts();

 private:
  using Item = std::shared_ptr<GameSlice::RedisInventory>;
  Task OnSetCharacter();
  void SetBlock(bool isLoading);
  void SetRedisInventorys();
  void SetRedisCompanionElements();
  void ShowPanel(int tab);
  void OnEquipmentInfo(const Item& item);
  void OnCloseEquipmentItemWindow();

  CharacterRequests::Profile profile_;
  DisplayModel model_{this};
  TabButtons tabs_;
};
