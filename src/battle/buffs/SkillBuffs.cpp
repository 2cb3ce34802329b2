/*
 * Changes a character's skills for as long as a buff lasts, and tells buffs the level of their
 * skill. Both classes find the skill by its trigger hash at the start, remember what they changed
 * and restore it on withdrawal. Several buffs can touch one skill, so each first looks for another
 * in the manager's list, and then leaves the change in place or hands the original on.
 */
#include "battle/actions/ActionHelpers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/buffs/OwnBuffs.h"
#include "battle/character/Character.h"

#include <algorithm>

namespace Tolvane::NewBuff {

// One that was made by its id has no level of its own.
int SkillLevelOf(const BuffInfo& info) {
  const auto skill = info.Skill.lock();
  // Zero stands for no skill at all, so a skill at level 0 counts as level 1.
  return skill ? std::max(1, skill->SkillLevel) : 0;
}

static SkillCosts CostsOf(const SkillInfo& info) { return {info.spCost, info.epCost, info.hpCost, info.coolTime}; }
static void SetCosts(SkillInfo& info, const SkillCosts& costs) {
  info.spCost = costs.sp;
  info.epCost = costs.ep;
  info.hpCost = costs.hp;
  info.coolTime = costs.coolTime;
}

static auto FindSkill(std::vector<std::shared_ptr<Skill>>& skills, std::int32_t triggerHash) {
  return std::ranges::find_if(skills, [&](const std::shared_ptr<Skill>& skill) {
    // A hash of zero finds nothing, not even a skill whose own hash is zero.
    return triggerHash != 0 && skill->Info && skill->Info->TriggerNameHash == triggerHash;
  });
}

// Another buff of the same class that is still there and that the test accepts.
template <class T, class Test>
static T* FindOther(const T& self, Test test) {
  for (const auto& buff : self.manager->BuffList()) {
    auto* const other = dynamic_cast<T*>(buff.get());
    if (other && other != &self && test(*other)) return other;
  }
  return nullptr;
}

UseLimitlessSkillBuff* UseLimitlessSkillBuff::OtherOfSkill() const {
  return FindOther(*this,
                   [&](const auto& other) { return targetSkillInfo_ && other.targetSkillInfo_ == targetSkillInfo_; });
}

void UseLimitlessSkillBuff::OnStart() {
  auto& skills = Owner()->Battle->Skills;
  const auto skill = FindSkill(skills, Info->CustomMotionTriggerHash);
  if (skill == skills.end()) return;
  // Must be set before OtherOfSkill, which compares it.
  targetSkillInfo_ = (*skill)->Info;
  const UseLimitlessSkillBuff* const other = OtherOfSkill();
  // If another buff already holds this skill, its costs are zero by now. Saving those would leave
  // the skill free for good, so the other's saved costs are taken.
  origin_ = other ? other->origin_ : CostsOf(*targetSkillInfo_);
  SetCosts(*targetSkillInfo_, {});
  (*skill)->RemainCoolTime = 0;
}
void UseLimitlessSkillBuff::OnActivateSkill(const SkillInfo& info) {
  if (targetSkillInfo_ && info.TriggerNameHash == targetSkillInfo_->TriggerNameHash) CountUse();
}
void UseLimitlessSkillBuff::OnWithdraw() {
  // Only the last buff on the skill restores the costs.
  if (targetSkillInfo_ && !OtherOfSkill()) SetCosts(*targetSkillInfo_, origin_);
  targetSkillInfo_ = nullptr;
}

void ReplaceSkillBuff::OnStart() {
  auto& skills = Owner()->Battle->Skills;
  const auto origin = FindSkill(skills, Info->CustomMotionTriggerHash);
  if (origin == skills.end() || Info->iParams[0] < 1) return;
  const auto info = SkillInfoHelper::Create(Owner(), Info->iParams[0]);
  if (!info) return;
  replaceSkill_ = std::make_shared<Skill>();
  replaceSkill_->ApplyActionTask(Owner(), info);
  // Set only after all the early returns, so that a null here tells OnWithdraw that nothing was
  // replaced. The pointer is copied before the erase makes the iterator invalid.
  originSkill_ = *origin;
  skills.erase(origin);
  skills.push_back(replaceSkill_);
}
void ReplaceSkillBuff::OnWithdraw() {
  if (!originSkill_) return;
  const auto isMine = [&](const ReplaceSkillBuff& other) { return other.originSkill_ == replaceSkill_; };
  // Say A was replaced by B, and B by C. If the first buff goes first, B is no longer in the list;
  // the later buff gets A as its original and swaps C for A when it ends.
  if (ReplaceSkillBuff* const later = FindOther(*this, isMine)) {
    later->originSkill_ = originSkill_;  // which has replaced the replacement
  } else {
    auto& skills = Owner()->Battle->Skills;
    std::erase(skills, replaceSkill_);
    skills.push_back(originSkill_);
  }
  originSkill_ = replaceSkill_ = nullptr;
}

}  // namespace Tolvane::NewBuff
