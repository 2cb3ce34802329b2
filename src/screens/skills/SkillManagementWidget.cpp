/*
 * Runs the skill screen: tabs for the sets, a row for each listed skill and the details of the
 * chosen one. Data changes and the first opening both lead to SetList, which fills the rows and
 * ends in OnSkillInfo, the same method that a touched row calls. The chosen group is remembered
 * between fillings.
 */
#include "screens/skills/SkillManagementWidget.h"

#include "core/Changes.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/SkillRequests.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/CharacterTable.h"
#include "ui/UIManager.h"

ComponentParts SkillManagementWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(SkillManagementWidget, _skillListElement, _skillStateInformation);
  return {fields, {}};
}

static int ActivePlace() { return Global::DataManager()->GameDataTable()->m_t_character->selected_skill_group_uid; }

void SkillManagementWidget::InitializeWidget(const Value& data) {
  // A new opening forgets the last choice, so SetList falls back to the first row unless a group
  // matches.
  selectedGroup_ = 0;
  Widget::InitializeWidget(data);
  SetPreSetToggle();
  SetList();
}

void SkillManagementWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // Sets decide which skills are listed; character, player and inventory bear on levels and on
  // what can be paid.
  if (HasAny(modifiedDataTypes, {"m_t_skill_preset_List", "m_t_character", "m_t_player", "m_t_inventory_List"}))
    SetList();
}

void SkillManagementWidget::SetPreSetToggle() {
  presets_.Bind(ButtonList, {this, &SkillManagementWidget::OnChangePreSetGroup});
  presets_.Select(ActivePlace());
}

void SkillManagementWidget::OnChangePreSetGroup(int idx) {
  if (idx == ActivePlace()) return;
  // What was pressed isn't in use until the server says so.
  const auto answered = [this](bool isDone) {
    // Puts the tab back to the set still in use. After a success nothing is done here, as the
    // changed data calls SetList.
    if (!isDone) SetPreSetToggle();
  };
  const auto failed = [this](GameSlice::eErrorCode code, const std::exception_ptr&) {
    Global::UIManager()->ShowError(code);
    SetPreSetToggle();
  };
  // Takes idx and both handlers by value, since WhenFree may run it after this method has
  // returned.
  const auto ask = [=, this] {
    Requests<SkillRequests>().RequestSkillPresetChange(idx, {this, answered}, {this, failed});
  };
  Global::NetworkManager()->WhenFree({this, ask});
}

void SkillManagementWidget::SetList() {
  const auto row =
      TBL::CharacterTable::Character::Find(Global::DataManager()->GameDataTable()->m_t_character->character_id);
  if (!row) return;
  const auto skills = SkillMangementUtility::Listed(*row, ActivePlace());
  if (skills.empty()) return;
  elements_ = Global::UIManager()->GetListElementArray(_skillListElement, static_cast<int>(skills.size()));
  // The group is compared and not the skill: if group 3 was chosen and now lists another of its
  // skills, that row is chosen again.
  std::size_t chosen = 0;
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    elements_[i]->Set(skills[i], {this, &SkillManagementWidget::OnSkillInfo});
    if (skills[i]->Skill_Group_ID == selectedGroup_) chosen = i;
  }
  // Only after the loop, because the marking compares the skill that each row was given.
  OnSkillInfo(skills[chosen]);
}

void SkillManagementWidget::OnSkillInfo(const SkillInfo::Handle& tbl_SkillInfo) {
  selectedGroup_ = tbl_SkillInfo->Skill_Group_ID;
  for (const auto& element : elements_) {
    if (element->_buttonUIModule) element->_buttonUIModule->SetChosen(element->GetSkillInfo() == tbl_SkillInfo);
  }
  if (_skillStateInformation) _skillStateInformation->Set(tbl_SkillInfo);
}
