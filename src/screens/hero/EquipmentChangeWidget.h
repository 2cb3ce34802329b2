#pragma once
#include "ui/SkillTexts.h"
#include "ui/Widget.h"
#include "ui/icons/SkillIcon.h"
#include "ui/items/EquipmentItemWindow.h"

// A button of other pages that opens the presets.
class EquipmentChangeUIModule : public Component {
 public:
  bool _isEnable = true;
  Ref<ButtonUIModule> _buttonUIModule;

  void OnEnabled() override;
  static ComponentParts Parts();
};

class CharacterEquipmentToggleElement;

// The player's presets of equipment and of skills: he looks at each, and changes to one of them.
class EquipmentChangeWidget : public Widget {
 public:
  enum class EquipmentChangeState { inven = 0, skill = 1 };

  Ref<Text> _combatPowerText;
  Ref<SceneObject> _invenPanel, _skillPanel;
  Ref<ButtonUIModule> _invenToggleButtonUIModule, _skillButtonUIModule;  // their tabs
  std::vector<Ref<ButtonUIModule>> _invenPresetBtns, _skillPresetBtns;   // one for each preset
  Ref<ButtonUIModule> _invenPreSetSaveBtn, _skillPreSetSaveBtn;          // change to the one that is looked at
  std::vector<Ref<CharacterEquipmentToggleElement>> _characterEquipmentToggleElements;  // by `eEquipmentType`
  Ref<EquipmentItemWindow> _equipmentItemWindow;
  Ref<ExtendSkillIcon> _skillIcon;
  Ref<Text> _skillNameText, _skillDescText;
  SkillMangementUtility::SkillStat _skillcurrSkillStat, _skillnextSkillStat;

  void InitializeWidget(const Value& data) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();

 private:
  void Set();
  void ShowPanel(EquipmentChangeState state);
  void SetInventorys(int preset);
  void OnEquipmentInfo(int itemType);
  void OnSkillPreset(int preset);
  void OnSkillInfo(const SkillIcon::SkillInfo::Handle& skill);
  void OnChangeEquipGroup(int preset);
  void OnChangeSkillPreSetGroup(int preset);

  EquipmentChangeState state_ = EquipmentChangeState::inven;
  std::array<std::int64_t, 7> items_{};  // of the preset that is looked at
};
