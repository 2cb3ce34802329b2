/*
 * Shows one skill on its button. SetSkillInfos sets what stays the same, such as icon and cost,
 * and Refresh follows the owner and the skill's state. Both switch the host, so isAway_ records
 * when it was Refresh that hid it.
 */
#include "screens/battle/control/SkillButtonInfo.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "screens/battle/control/SkillTimer.h"
#include "ui/UIExtension.h"

ComponentParts SkillButtonInfo::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SkillButtonInfo, _skillType, _skillTypeIndex, _buttonObj, skillIconImage, skillCoolTimeGaugeImage,
              EpCostText, _skillCoolTimeGaugeText, skillActiveImage, _skillDisableGameObject);
  return {fields, {}};
}

// Without an account there is nothing to learn.
bool SkillButtonInfo::IsValidCheck(int level) {
  const auto& player = Global::DataManager()->GameDataTable();
  return !player || !player->m_t_character || player->m_t_character->level >= level;
}

void SkillButtonInfo::SetSkillInfos(const std::shared_ptr<Skill>& skill) {
  isAway_ = false;
  if (!skill || !IsValidCheck(skill->Info->learn_CharLevel)) {
    if (!skill) skill_ = nullptr;
    return SetActive(Host(), false);
  }
  skill_ = skill;
  const SkillInfo& info = *skill->Info;
  SetActive(skillIconImage, !info.skillIcon.empty());
  UIExtension::ImageExtension::SetSprite(skillIconImage, info.skillIcon);
  // An UltraSkill is paid from another pool than the rest. The text shows a tenth of the cost, so
  // 250 reads "25", and nothing at all for 0.
  const int cost = info.skillType == SkillType::UltraSkill ? info.spCost : info.epCost;
  SetText(EpCostText, cost == 0 ? "" : std::to_string(cost / 10));
  SetActive(Host(), true);
}

void SkillButtonInfo::Refresh() {
  const Ref<Character> owner = skill_ ? skill_->Owner : nullptr;
  if (!owner || owner->IsDead()) {
    // Only a button that was showing is marked. One that was hidden for another reason, such as by
    // the tutorial, stays hidden when the owner lives again.
    isAway_ |= owner && Host()->IsActiveSelf();
    return SetActive(Host(), false);
  }
  if (std::exchange(isAway_, false)) SetActive(Host(), true);  // it lives again
  if (!Host()->IsActiveSelf()) return;
  const bool hasOtherBody = static_cast<bool>(owner->OriginalCharacter);
  // While the owner has another body, only the dodge button can be used; the others hide their
  // inner object and keep their last state.
  const bool isUsable = !hasOtherBody || _skillType == static_cast<int>(SkillType::DodgeSkill);
  SetActive(_buttonObj, isUsable);
  if (isUsable) ShowState(*skill_);
}

// The skill must be the one in skill_, which is used here as well, and its owner must exist;
// Refresh sees to both.
void SkillButtonInfo::ShowState(const Skill& skill) {
  // The action's own time isn't counted, so no dial runs for it; IsSkillActivating keeps the
  // button lit meanwhile.
  const SkillTimer timer(skill, false);
  timer.Show(skillCoolTimeGaugeImage, _skillCoolTimeGaugeText);
  IsSkillComboState = skill.IsSkillComboState();
  IsSkillEnableState = IsSkillComboState || skill.IsEnable();
  const bool isActive = IsSkillEnableState || skill.Owner->Battle->IsSkillActivating(skill_);
  SetActive(skillActiveImage, isActive);
  // The cover for a disabled skill stays off while a timer runs, as the dial already shows the
  // wait.
  SetActive(_skillDisableGameObject, !isActive && !timer.Runs());
  if (_chargeSkillGauge && skill.Info->isChargeSkill) _chargeSkillGauge->Set(skill_);
}
