/*
 * Shows what a chosen skill does, its values at this level and the next, and buttons for the
 * skills of its group. Set fills the buttons and then selects the given skill; a touched button
 * goes straight to OnSelectSubSkillInfo, so looking at another skill changes nothing in the
 * player's set. Only the change button sends a request. It is judged anew at each selection from
 * the set, the player's level and the skill in use.
 */
#include "screens/skills/SkillStateInformation.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/SkillRequests.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "protocol/Skills.h"
#include "tables/SkillLevelTable.h"
#include "tables/TableIndex.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::SkillInfoTable::SkillInfo;
using UIExtension::TextExtension;

namespace {

// Looks the character up at each call, so no reference to an older one is kept in the members
// here.
const Database::game::t_character& Player() { return *Global::DataManager()->GameDataTable()->m_t_character; }

// The choice of the player's set for the skill's group: none where the set has no place for it.
std::optional<int> ChosenOf(const SkillInfo& skill) {
  const auto preset = SkillMangementUtility::ActivePreset();
  if (!preset) return std::nullopt;
  const auto& chosen = preset->skill_preset_list;
  // An entry pairs a group with the skill used for it. With the entry main 20, sub 203, a skill of
  // group 20 gets 203, whichever skill of the group it is.
  const auto place =
      std::ranges::find(chosen, skill.Skill_Group_ID, &Database::game::t_skill_preset_item::main_skill_id);
  return place == chosen.end() ? std::nullopt : std::optional((*place)->sub_skill_id);
}

}  // namespace

ComponentParts SubSkillButton::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SubSkillButton, _skillIcon, _lockMark, _buttonUIModule, _skillNameObject, _skillNameText, _equippedFx);
  return {fields, {}};
}

bool SubSkillButton::IsRelease(const SkillInfo& tbl_skillinfo) {
  // The required level itself is enough: a skill for level 15 is open at 15 and locked at 14.
  return Player().level >= tbl_skillinfo.Learn_CharLevel;
}

void SubSkillButton::Set(const SkillInfo::Handle& tbl_skillinfo, Callback<const SkillInfo::Handle&> action) {
  tbl_skillinfo_ = tbl_skillinfo;
  // A null skill hides the whole button, which is how Set below clears places that the group
  // doesn't fill.
  SetActive(Host(), tbl_skillinfo != nullptr);
  if (!tbl_skillinfo) return;
  if (_skillIcon) _skillIcon->Set(Player().character_id, tbl_skillinfo);
  SetText(_skillNameText, tbl_skillinfo->Desc);
  SetActive(_lockMark, !IsRelease(*tbl_skillinfo));
  // An empty optional is never equal to an ID, so without a choice no button has the effect.
  SetActive(_equippedFx, ChosenOf(*tbl_skillinfo) == tbl_skillinfo->Skill_ID);
  const auto choose = [tbl_skillinfo, action = std::move(action)] { action(tbl_skillinfo); };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, choose});
}

ComponentParts SkillStateInformation::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SkillStateInformation, _skillLevelText, _subSkillButtonArray, _skillDescText, _skillcurrSkillStat,
              _skillnextSkillStat, _skillChangeButtonUIModule);
  return {fields, {}};
}

void SkillStateInformation::Set(const SkillInfo::Handle& tbl_SkillInfo) {
  // A skill not learned yet, at level 0, is shown as it would be at level 1.
  const int level = std::max(1, SkillMangementUtility::LevelOf(Player(), *tbl_SkillInfo));
  SetText(_skillLevelText, StringUtil::Format("{0:n0}", level));
  const auto group = TableIndex<&SkillInfo::Skill_Group_ID>::Find(tbl_SkillInfo->Skill_Group_ID);
  for (std::size_t i = 0; i < _subSkillButtonArray.size(); ++i) {
    if (!_subSkillButtonArray[i]) continue;
    // With five buttons and a group of three, the last two get null and hide. The index's row is
    // looked up again by its ID to get the handle that the button keeps.
    _subSkillButtonArray[i]->Set(i < group.size() ? SkillInfo::Find(group[i]->Skill_ID) : nullptr,
                                 {this, &SkillStateInformation::OnSelectSubSkillInfo});
  }
  // Must follow the loop: it marks the button whose skill is the selected one, and they have only
  // now been given theirs.
  OnSelectSubSkillInfo(tbl_SkillInfo);
  SetActive(Host(), true);
}

void SkillStateInformation::OnSelectSubSkillInfo(const SkillInfo::Handle& tbl_SkillInfo) {
  // Set first, since the marks, the values and the change button below are all worked out from it.
  selected_ = tbl_SkillInfo;
  for (const Ref<SubSkillButton>& button : _subSkillButtonArray) {
    if (button && button->_buttonUIModule) button->_buttonUIModule->SetChosen(button->GetSkillInfo() == selected_);
  }
  SetText(_skillDescText, tbl_SkillInfo->Description);
  const int character = Player().character_id,
            level = std::max(1, SkillMangementUtility::LevelOf(Player(), *selected_));
  // The next level exists only if the table has a row for it. If the rows end at 10, a skill at
  // level 10 passes null for the next values.
  const bool hasNext = TBL::SkillLevelTable::Skill_Level::Find(level + 1) != nullptr;
  _skillcurrSkillStat.Show(selected_.get(), character, level);
  _skillnextSkillStat.Show(hasNext ? selected_.get() : nullptr, character, level + 1);
  SetSkillChangeButtonUIModule();
}

void SkillStateInformation::SetSkillChangeButtonUIModule() {
  constexpr int kNoPlace = 11000209, kOpensAtLevel = 11000205, kInUse = 130070;
  if (!_skillChangeButtonUIModule) return;
  const std::optional<int> chosen = ChosenOf(*selected_);
  // ChosenOf is empty both without a set and when the set has no place for the group; only the
  // second locks the button here. Without a set the level test below still applies.
  if (SkillMangementUtility::ActivePreset() && !chosen) {
    _skillChangeButtonUIModule->Lock(TextExtension::GetMessageText(kNoPlace));
  } else if (!SubSkillButton::IsRelease(*selected_)) {
    _skillChangeButtonUIModule->Lock(
        StringUtil::Format(TextExtension::GetMessageText(kOpensAtLevel), selected_->Learn_CharLevel));
  } else if (chosen == selected_->Skill_ID) {
    _skillChangeButtonUIModule->Lock(TextExtension::GetText(kInUse));
  } else {
    _skillChangeButtonUIModule->SetButtonAction(true, {this, &SkillStateInformation::RequestCharacterSkillChange});
  }
}

void SkillStateInformation::RequestCharacterSkillChange() {
  // The group tells which place of the active set to change, and the skill what to put there. The
  // success callback is empty: the button is judged again when the skill is next shown.
  Requests<SkillRequests>().RequestSkillChange(static_cast<std::int16_t>(Player().selected_skill_group_uid),
                                               selected_->Skill_Group_ID, selected_->Skill_ID, {}, ShowFailure());
}
