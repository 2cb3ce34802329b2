/*
 * Makes this client's copies of characters follow what was decided on another one. A call first
 * checks the characters, indices and numbers it was given, then hands them to the battle, skill or
 * buff manager of the character concerned, mostly to a Local method that does not decide anew.
 * IsThere, AreSound and SkillOf carry most of these checks. No state is kept here between calls.
 */
#include "battle/actions/RemoteActions.h"

#include "base/Entries.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/actions/UseItem.h"
#include "battle/buffs/Buff.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "battle/stats/StatusManager.h"

#include <algorithm>
#include <cmath>

using Tolvane::NewBuff::BuffInfo;
using Tolvane::NewBuff::BuffInfoHelper;
using Tolvane::NewBuff::BuffType;

namespace {

// A character without a Battle counts as absent, since nearly everything below reaches through it.
bool IsThere(const Ref<Character>& character) { return character && character->Battle; }
bool IsSound(const Vector3& vector) { return RemoteActions::AreSound({vector.x, vector.y, vector.z}); }

// Null when the owner is absent, so callers need test only the result.
std::shared_ptr<Skill> SkillOf(const Ref<Character>& owner, int index) {
  return IsThere(owner) ? At(owner->Battle->Skills, index) : nullptr;
}

// Decided elsewhere, so nothing here may refuse it.
void AddBuff(const Ref<Character>& caster, const Ref<Character>& target, const std::shared_ptr<BuffInfo>& info) {
  // Does not test the target; callers must have done so with IsThere.
  if (!info) return;
  info->caster = caster;
  target->NewBuffManager->LocalAddBuff(info);
}

// Goes by type because the callers are given only the target and not which buff has ended.
void EndBuffs(const Ref<Character>& target, BuffType type) {
  if (!IsThere(target)) return;
  for (const auto& buff : target->NewBuffManager->BuffList()) {
    if (buff->Info->buffType == type) target->NewBuffManager->RemoveBuff(buff->Info);
  }
}

}  // namespace

bool RemoteActions::AreSound(std::initializer_list<float> values) {
  constexpr float kMost = 1e5f;
  // Any comparison with a NaN is false, so it fails here, as infinity does. Asking instead whether
  // some value is greater than the limit would let a NaN through. Exactly 100000 still passes, and
  // the sign does not matter.
  return std::ranges::all_of(values, [](float value) { return std::abs(value) <= kMost; });
}

// ---- Health. Everybody takes the same damage off; only a heal brings the others in line.

void RemoteActions::Damage(const Ref<Character>& target, const Ref<Character>& attacker, int damage,
                           int elementalDamage, const Vector3& hitPosition, bool isCritical, bool useHitMotion) {
  // Zero damage is allowed; a negative amount is refused, as it would work the wrong way round.
  if (!IsThere(target) || damage < 0 || elementalDamage < 0 || !IsSound(hitPosition)) return;
  target->Battle->LocalDamage(attacker, damage, elementalDamage, hitPosition, isCritical, useHitMotion);
}

void RemoteActions::Heal(const Ref<Character>& target, const Ref<Character>& healer, int heal, int hp) {
  if (!IsThere(target) || heal < 0 || hp < 0) return;
  target->Battle->LocalHeal(healer, heal);
  // The told total has the last word over the amount healed. A copy at 40 that is healed by 25 but
  // told 70 ends at 70, which removes earlier differences. A dead character's health is left
  // alone, so that a late heal does not fill it.
  if (!target->Battle->IsDeathState) target->Battle->SetHealthPoint(hp);
}

// The first part is never told.
void RemoteActions::PartBodySelfDamage(const Ref<Character>& target, int partBodyColliderIndex, float damage) {
  // The test for sound values is needed beside the test of the sign: a NaN is not less than 0 and
  // would pass that one.
  if (!IsThere(target) || partBodyColliderIndex < 1 || !AreSound({damage}) || damage < 0) return;
  if (const Ref<BodyCollider> body = At(target->Battle->partBodyColliders, partBodyColliderIndex)) {
    body->LocalSelfDamage(damage);
  }
}

void RemoteActions::Death(const Ref<Character>& target) {
  if (IsThere(target)) target->Battle->Die();
}
void RemoteActions::Revive(const Ref<Character>& target, int hp, int maxHp) {
  if (IsThere(target) && hp > 0) target->Battle->LocalRevive(hp, maxHp);
}
void RemoteActions::MaxHp(const Ref<Character>& target, int maxHp) {
  if (IsThere(target) && maxHp > 0) target->StatusManager->SetWholeMaxHP(maxHp);
}

void RemoteActions::Reaction(const Ref<Character>& target, std::uint8_t knockBackMotionType,
                             const Vector3& knockBackVelocity, float knockBackPowerTimeRemain, float knockBackDamping,
                             float downTime) {
  // Checked as a plain number before the cast, because Throw uses the motion as an index into its
  // table of triggers.
  const bool isKnown = knockBackMotionType <= static_cast<std::uint8_t>(KnockBackMotionType::KnockDown);
  const bool isSound = IsSound(knockBackVelocity) && AreSound({knockBackPowerTimeRemain, knockBackDamping, downTime});
  if (!IsThere(target) || !isKnown || !isSound || knockBackDamping < 0) return;
  // The speed already contains the victim's mass and buffs, hence LocalKnockBack and not
  // KnockBack.
  target->Battle->LocalKnockBack(knockBackVelocity, knockBackPowerTimeRemain, knockBackDamping,
                                 static_cast<KnockBackMotionType>(knockBackMotionType), downTime);
}

// ---- Skills and items

void RemoteActions::UseSkill(const Ref<Character>& owner, int skillInfoIndex) {
  if (const auto skill = SkillOf(owner, skillInfoIndex)) {
    // No direction comes with the call, so the copy uses the skill the way it is facing.
    owner->Battle->UseSkill(skill, owner->Host()->Forward(), false);
  }
}
void RemoteActions::ActivateSkill(const Ref<Character>& owner, int skillInfoIndex) {
  // The true marks the activation as told from outside; without it a copy lacking authority would
  // return at once. The 0 picks the skill's first attack.
  if (const auto skill = SkillOf(owner, skillInfoIndex)) skill->ActivateSkill(true, 0);
}
void RemoteActions::DeactivateSkill(const Ref<Character>& owner, int skillInfoIndex) {
  if (const auto skill = SkillOf(owner, skillInfoIndex)) skill->DeactivateSkill();
}
void RemoteActions::SkillSummon(const Ref<Character>& owner, int skillInfoIndex,
                                const std::vector<int>& summonNetworkSceneIds) {
  if (const auto skill = SkillOf(owner, skillInfoIndex)) skill->SummonByNetworkMessage(summonNetworkSceneIds);
}

void RemoteActions::UseItem(const Ref<Character>& owner, int itemId, int itemCount) {
  // A count of 0 is valid: the last one has just been used.
  if (!IsThere(owner) || itemCount < 0) return;
  const auto& items = owner->Battle->useItems;
  // LocalUseItemSkill wants a place in the list, not an id. If an id occurs twice, the first place
  // is taken; an unknown id does nothing.
  const auto found = std::ranges::find(items, itemId, [](const auto& item) { return item->itemId; });
  if (found != items.end()) owner->Battle->LocalUseItemSkill(static_cast<int>(found - items.begin()), itemCount);
}

// ---- Buffs

void RemoteActions::ApplySkillEffect(const Ref<Character>& caster, int skillInfoIndex, const Ref<Character>& target,
                                     const std::vector<int>& buffIds) {
  if (!IsThere(caster) || !IsThere(target)) return;
  // Once the skill is found, the ids are not looked at.
  if (const auto skill = SkillOf(caster, skillInfoIndex)) return skill->ApplySkillEffect(target, false);
  for (const int id : buffIds) {
    const auto info = BuffInfoHelper::Create(target, id);
    if (info && info->buffType != BuffType::Stun) AddBuff(caster, target, info);  // those are told by themselves
  }
}

void RemoteActions::ApplySkillEffects(const Ref<Character>& caster, int skillInfoIndex, const Characters& targets) {
  const auto skill = SkillOf(caster, skillInfoIndex);
  for (const Ref<Character>& target : targets) {
    // Absent targets are passed over one by one, and the rest still get the effect. Without the
    // skill nothing happens, as there are no ids to fall back on.
    if (skill && IsThere(target)) skill->ApplySkillEffect(target, false);
  }
}

void RemoteActions::RemoveSkillBuffs(const Ref<Character>& caster, int skillInfoIndex, const Characters& allies,
                                     const Characters& enemies) {
  const auto skill = SkillOf(caster, skillInfoIndex);
  if (!skill) return;
  const auto remove = [](const Characters& targets, const Tolvane::NewBuff::BuffInfos& buffs) {
    for (const Ref<Character>& target : targets) {
      for (const auto& buff : buffs) {
        // Asked again before each removal, so a target that is gone is skipped for the remaining
        // buffs too.
        if (IsThere(target)) target->NewBuffManager->RemoveBuff(buff);
      }
    }
  };
  remove(allies, skill->Info->buffInfosForAlly);
  remove(enemies, skill->Info->buffInfosForEnemy);
}

void RemoteActions::AddStun(const Ref<Character>& caster, const Ref<Character>& target, int buffId) {
  const auto info = IsThere(target) ? BuffInfoHelper::Create(target, buffId) : nullptr;
  // Takes only the type that ApplySkillEffect leaves out, so an id given to both is not added
  // twice.
  if (info && info->buffType == BuffType::Stun) AddBuff(caster, target, info);
}
void RemoteActions::RemoveStun(const Ref<Character>& target) { EndBuffs(target, BuffType::Stun); }
void RemoteActions::EndMetamorphosis(const Ref<Character>& target) { EndBuffs(target, BuffType::MorphCharacter); }
