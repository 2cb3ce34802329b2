#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/Object.h"

#include <cstdint>
#include <initializer_list>
#include <vector>

// What other clients have decided and told (`NetworkSceneCharacter`), done to this one's copies. Nothing here is sent
// on. The values come from outside: whatever makes no sense changes nothing. Attackers, healers and casters may be
// none; a skill goes by its place in its owner's list.
namespace RemoteActions {
using Characters = std::vector<Ref<Character>>;

// Places, speeds, times and damage that a battle can have. Sums of greater ones would soon be no numbers any more.
bool AreSound(std::initializer_list<float> values);

void Damage(const Ref<Character>& target, const Ref<Character>& attacker, int damage, int elementalDamage,
            const Vector3& hitPosition, bool isCritical, bool useHitMotion);
void Heal(const Ref<Character>& target, const Ref<Character>& healer, int heal, int hp);
void PartBodySelfDamage(const Ref<Character>& target, int partBodyColliderIndex, float damage);
void Death(const Ref<Character>& target);
void Revive(const Ref<Character>& target, int hp, int maxHp = 0);  // a maximum of 0 keeps that which it had
void MaxHp(const Ref<Character>& target, int maxHp);
void Reaction(const Ref<Character>& target, std::uint8_t knockBackMotionType, const Vector3& knockBackVelocity,
              float knockBackPowerTimeRemain, float knockBackDamping, float downTime);

void UseSkill(const Ref<Character>& owner, int skillInfoIndex);
void ActivateSkill(const Ref<Character>& owner, int skillInfoIndex);
void DeactivateSkill(const Ref<Character>& owner, int skillInfoIndex);
void SkillSummon(const Ref<Character>& owner, int skillInfoIndex, const std::vector<int>& summonNetworkSceneIds);
void UseItem(const Ref<Character>& owner, int itemId, int itemCount);  // so many are left

// The skill's own buffs; without a skill those of these ids.
void ApplySkillEffect(const Ref<Character>& caster, int skillInfoIndex, const Ref<Character>& target,
                      const std::vector<int>& buffIds);
void ApplySkillEffects(const Ref<Character>& caster, int skillInfoIndex, const Characters& targets);
void RemoveSkillBuffs(const Ref<Character>& caster, int skillInfoIndex, const Characters& allies,
                      const Characters& enemies);
void AddStun(const Ref<Character>& caster, const Ref<Character>& target, int buffId);
void RemoveStun(const Ref<Character>& target);
void EndMetamorphosis(const Ref<Character>& target);
}  // namespace RemoteActions
