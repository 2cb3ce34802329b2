/*
 * Shows the player's equipment and skill presets and sends a request when he wants another one in
 * use. Set binds the tabs and preset buttons and draws the presets in use. Touching a preset
 * button only redraws its panel through SetInventorys or OnSkillPreset; the save button there
 * sends the request. The request has no success handler, so the new state is drawn when changed
 * game data leads back to Set. state_ keeps the open tab over such a refresh, while the preset
 * looked at falls back to the one in use.
 */
#include "screens/hero/EquipmentChangeWidget.h"

#include "base/Numbers.h"
#include "battle/stats/CombatPower.h"
#include "core/Changes.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/ItemRequests.h"
#include "network/requests/SkillRequests.h"
#include "protocol/Characters.h"
#include "tables/CharacterTable.h"
#include "tables/SkillLevelTable.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/items/CharacterEquipmentToggleElement.h"

using UIExtension::TextExtension;

namespace {

const Database::game::t_character& Player() { return *Global::DataManager()->GameDataTable()->m_t_character; }

// Compares positions with the chosen number, so a preset's number has to be its button's place in
// the list. A number outside the list, such as -1, leaves no button chosen.
void Choose(const std::vector<Ref<ButtonUIModule>>& buttons, int chosen) {
  for (int i = 0; i < std::ssize(buttons); ++i) buttons[static_cast<std::size_t>(i)]->SetChosen(i == chosen);
}

// The preset that is in use already can't be changed to.
void SetSaveButton(const Ref<ButtonUIModule>& button, bool isInUse, Callback<> change) {
  constexpr int kInUse = 130070;
  if (!button) return;
  isInUse ? button->Lock(TextExtension::GetText(kInUse)) : button->SetButtonAction(true, std::move(change));
}

}  // namespace

ComponentParts EquipmentChangeUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(EquipmentChangeUIModule, _isEnable, _buttonUIModule);
  return {fields, {}};
}

void EquipmentChangeUIModule::OnEnabled() {
  if (!_buttonUIModule) return;
  const auto open = [] { OpenScreen("Widgets/EquipmentChangeWidget"); };
  // A disabled module gets an empty callback along with the false flag, so no open action stays
  // bound from an earlier call.
  _buttonUIModule->SetButtonAction(_isEnable, _isEnable ? Callback<>(this, open) : Callback<>());
}

ComponentParts EquipmentChangeWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(EquipmentChangeWidget, _combatPowerText, _invenPanel, _skillPanel, _invenToggleButtonUIModule,
              _skillButtonUIModule, _invenPresetBtns, _skillPresetBtns, _invenPreSetSaveBtn, _skillPreSetSaveBtn,
              _characterEquipmentToggleElements, _equipmentItemWindow, _skillIcon, _skillNameText, _skillDescText,
              _skillcurrSkillStat, _skillnextSkillStat);
  return {fields, {}};
}

void EquipmentChangeWidget::InitializeWidget(const Value& data) {
  Set();
  Widget::InitializeWidget(data);
}

void EquipmentChangeWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // The character row holds the numbers of both presets in use, and the inventory supplies the
  // items shown for them, so a change of either makes the page stale.
  if (HasAny(modifiedDataTypes, {"m_t_player", "m_t_character", "m_t_inventory_List"})) Set();
}

// Both panels begin with the presets in use.
void EquipmentChangeWidget::Set() {
  using enum EquipmentChangeState;
  const auto bind = [this](const Ref<ButtonUIModule>& button, auto action) {
    if (button) button->SetButtonAction(true, {this, action});
  };
  bind(_invenToggleButtonUIModule, [this] { ShowPanel(inven); });
  bind(_skillButtonUIModule, [this] { ShowPanel(skill); });
  for (int i = 0; i < std::ssize(_invenPresetBtns); ++i) {
    // The number is captured by value, so each button keeps its own preset: 0 for the first, 1 for
    // the second.
    bind(_invenPresetBtns[static_cast<std::size_t>(i)], [this, i] { SetInventorys(i); });
  }
  for (int i = 0; i < std::ssize(_skillPresetBtns); ++i) {
    bind(_skillPresetBtns[static_cast<std::size_t>(i)], [this, i] { OnSkillPreset(i); });
  }
  SetText(_combatPowerText, Numbers::Format(std::int64_t{DataExtension::GetPlayerCombatPower()}, "n0"));
  ShowPanel(state_);
  SetInventorys(Player().equip_group_uid);
  OnSkillPreset(Player().selected_skill_group_uid);
}

void EquipmentChangeWidget::ShowPanel(EquipmentChangeState state) {
  state_ = state;
  const bool isSkill = state == EquipmentChangeState::skill;
  SetActive(_invenPanel, !isSkill);
  SetActive(_skillPanel, isSkill);
  // The enum value is used as the position in this list: inven is 0 and skill is 1. Reordering the
  // tabs or the enum alone would mark the wrong tab.
  Choose({_invenToggleButtonUIModule, _skillButtonUIModule}, static_cast<int>(state));
}

// ---- Equipment

void EquipmentChangeWidget::SetInventorys(int preset) {
  // Has to be replaced along with the preset, because OnEquipmentInfo looks for a touched type
  // among these uids.
  items_ = DataExtension::Function::GetEquipItemSetArray(*Global::DataManager()->GameDataTable(), preset);
  const auto show = [this](Tolvane::Item::eEquipmentType, int itemType) { OnEquipmentInfo(itemType); };
  CharacterEquipmentToggleElement::ShowAll(_characterEquipmentToggleElements, preset, {this, show});
  Choose(_invenPresetBtns, preset);
  CharacterEquipmentToggleElement::Choose(_characterEquipmentToggleElements, 0);  // none is looked at
  // The window may still hold an item of the preset that was shown before, so it's hidden here.
  SetActive(_equipmentItemWindow, false);
  // With preset 1 in use, looking at 1 locks the button, while looking at 2 arms it with a request
  // for 2. The callback carries the number itself, so it doesn't depend on what is in use when
  // it's touched.
  SetSaveButton(_invenPreSetSaveBtn, preset == Player().equip_group_uid,
                {this, [this, preset] { OnChangeEquipGroup(preset); }});
}

// Goes by the item's type, not by its place in items_. Uids without an inventory row or a table
// row are skipped, and the first match ends the search. If the preset has nothing of that type,
// the earlier choice and the window stay as they are.
void EquipmentChangeWidget::OnEquipmentInfo(int itemType) {
  for (const std::int64_t uid : items_) {
    const auto item = DataExtension::Function::GetInventoryData(*Global::DataManager()->GameDataTable(), uid);
    const auto row = item ? TBL::ItemTable::Item::Find(item->item_id) : nullptr;
    if (!row || row->ItemType != itemType) continue;
    CharacterEquipmentToggleElement::Choose(_characterEquipmentToggleElements, itemType);
    if (_equipmentItemWindow) _equipmentItemWindow->Set(item, {}, {});
    return;
  }
}

void EquipmentChangeWidget::OnChangeEquipGroup(int preset) {
  Requests<ItemRequests>().RequestItemEquipGroupChange(static_cast<std::int16_t>(preset), {}, ShowFailure());
}

// ---- Skills

void EquipmentChangeWidget::OnSkillPreset(int preset) {
  const auto row = TBL::CharacterTable::Character::Find(Player().character_id);
  if (!row) return;
  const auto skills = SkillMangementUtility::Listed(*row, preset);
  const auto icons = Global::UIManager()->GetListElementArray(_skillIcon, static_cast<int>(skills.size()));
  for (std::size_t i = 0; i < icons.size(); ++i) {
    icons[i]->Set(row->character_id, skills[i], {this, &EquipmentChangeWidget::OnSkillInfo});
  }
  // Describes the first skill at once, so the texts belong to the preset just drawn and not to a
  // skill touched in another one.
  if (!skills.empty()) OnSkillInfo(skills[0]);
  Choose(_skillPresetBtns, preset);
  SetSaveButton(_skillPreSetSaveBtn, preset == Player().selected_skill_group_uid,
                {this, [this, preset] { OnChangeSkillPreSetGroup(preset); }});
}

void EquipmentChangeWidget::OnSkillInfo(const SkillIcon::SkillInfo::Handle& skill) {
  // A level below 1 is described as level 1. A skill at 0 thus shows level 1 and, as the next,
  // level 2. At level 5 without a table row for 6, hasNext is false and the second block gets null
  // in place of the skill.
  const int level = std::max(1, SkillMangementUtility::LevelOf(Player(), *skill));
  const bool hasNext = TBL::SkillLevelTable::Skill_Level::Find(level + 1) != nullptr;
  SetText(_skillNameText, skill->Desc);
  SetText(_skillDescText, skill->Description);
  _skillcurrSkillStat.Show(skill.get(), Player().character_id, level);
  _skillnextSkillStat.Show(hasNext ? skill.get() : nullptr, Player().character_id, level + 1);
}

// A page that shows the character with his skills refreshes itself, as it does after every change.
void EquipmentChangeWidget::OnChangeSkillPreSetGroup(int preset) {
  Requests<SkillRequests>().RequestSkillPresetChange(preset, {}, ShowFailure());
}
