/*
 * Lists a companion's normal and passive skills and opens a description for the one that is
 * touched. InitializeWidget fills the elements, and each calls back with its skill and level,
 * which go to the description panel. open_ remembers the skill shown, so that a data change can
 * fill the panel again with the new level.
 */
#include "screens/companions/CompanionSkillManagementWidget.h"

#include "core/Global.h"
#include "protocol/CharacterTypes.h"
#include "tables/CharacterTable.h"
#include "tables/SkillLevelTable.h"
#include "ui/UIManager.h"

ComponentParts CompanionSkillStatusInfo::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionSkillStatusInfo, _skillDescText, _skillcurrSkillStat, _skillnextSkillStat);
  return {fields, {}};
}

void CompanionSkillStatusInfo::Set(int characterid, const SkillInfo::Handle& tbl_skillinfo, int level) {
  SetText(_skillDescText, tbl_skillinfo->Description);
  _skillcurrSkillStat.Show(tbl_skillinfo.get(), characterid, level);
  const bool hasNext = TBL::SkillLevelTable::Skill_Level::Find(level + 1) != nullptr;
  // At the highest level there is no next row, and the second stat gets a null skill in place of
  // one.
  _skillnextSkillStat.Show(hasNext ? tbl_skillinfo.get() : nullptr, characterid, level + 1);
  SetActive(Host(), true);
}

ComponentParts CompanionSkillManagementWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionSkillManagementWidget, _gridtransform, _companionSkillElement, _companionSkillStatusInfo,
              _close_companionSkillStatusInfo_ButtonUIModule, _hint);
  return {fields, {}};
}

void CompanionSkillManagementWidget::InitializeWidget(const Value& characterId) {
  using GameSlice::eSkillType;
  const int* const id = characterId.Get<int>();
  const auto row = id ? TBL::CharacterTable::Character::Find(*id) : nullptr;
  // Without an int that names a known companion the widget removes itself and skips the base
  // initialization.
  if (!row) return OnRemoveSelf();
  characterId_ = *id;
  // Scrolling is reset only here; a data change doesn't come through this method, so the list
  // keeps its place.
  if (_gridtransform) _gridtransform->scroll = {};
  std::vector<SkillInfo::Handle> skills;
  for (const int skill : row->Skill_Info) {
    const auto info = skill == 0 ? nullptr : SkillInfo::Find(skill);
    // Id 0 and unknown ids count as UltraSkill, which the next condition leaves out, so skills
    // never holds a null handle.
    const auto type = info ? static_cast<eSkillType>(info->SkillType) : eSkillType::UltraSkill;
    if (type == eSkillType::NormalSkill || type == eSkillType::PassiveSkill) skills.push_back(info);
  }
  elements_ = Global::UIManager()->GetListElementArray(_companionSkillElement, static_cast<int>(skills.size()));
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    elements_[i]->Set(characterId_, skills[i], {this, &CompanionSkillManagementWidget::OnCompanionSkillStatusInfo});
  }
  // Has to follow the filling of elements_, since it also clears the chosen mark on each of them.
  OnCloseCompanionSkillStatusInfo();
  if (_close_companionSkillStatusInfo_ButtonUIModule) {
    _close_companionSkillStatusInfo_ButtonUIModule->SetButtonAction(
        true, {this, &CompanionSkillManagementWidget::OnCloseCompanionSkillStatusInfo});
  }
  Widget::InitializeWidget(characterId);
}

void CompanionSkillManagementWidget::OnCompanionSkillStatusInfo(int characterid, const SkillInfo::Handle& tbl_skillinfo,
                                                                int level) {
  open_ = tbl_skillinfo;
  // Handles are compared, not skill ids, so the mark depends on open_ being the handle that the
  // element itself passed on.
  for (const auto& element : elements_) element->SetChosen(element->GetSkillInfo() == open_);
  if (_companionSkillStatusInfo) _companionSkillStatusInfo->Set(characterid, tbl_skillinfo, level);
  SetActive(_hint, false);
}

void CompanionSkillManagementWidget::OnCSChangeGameDataTable(const ChangedNames&) {
  if (!open_) return;
  // The elements refresh themselves; here the level is read again, so the panel moves on after an
  // upgrade.
  OnCompanionSkillStatusInfo(characterId_, open_, CompanionSkillElement::LevelOf(characterId_, open_->Skill_ID));
}

void CompanionSkillManagementWidget::OnCloseCompanionSkillStatusInfo() {
  // With open_ cleared, later data changes no longer open the panel.
  open_ = nullptr;
  SetActive(_companionSkillStatusInfo, false);
  SetActive(_hint, true);
  for (const auto& element : elements_) element->SetChosen(false);
}
