#pragma once
#include "battle/Forward.h"
#include "battle/buffs/BuffInfo.h"
#include "engine/Math.h"

#include <memory>
#include <optional>
#include <vector>

namespace Tolvane::NewBuff {

class Buff;

enum class Result : std::int32_t { Sucess, Overlap, Block_DebuffImmune, Fail };

// One hit, as buffs see it.
struct Hit {
  Ref<Character> attacker, victim;
  Vector3 hitPoint;
  bool isWeakState = false;          // it meets a body in its weak state
  bool isRangeAttackBullet = false;  // or something that is thrown: it is neither reflected nor countered
};

// The buffs of one character, and what they forbid and change there. It sends nothing: whoever gives buffs to others
// tells the other clients. A buff that is taken away ends at the next update.
class BuffManager {
 public:
  BuffManager();
  BuffManager(const BuffManager&) = delete;
  ~BuffManager();

  void Init(const Ref<Character>& owner) { owner_ = owner; }
  const Ref<Character>& Owner() const { return owner_; }
  // Another body carries the buffs from now on.
  void SetOwner(const Ref<Character>& owner) { owner_ = owner; }
  // Each frame, with the scaled time. While a level is torn down (Global::DestroyRecycleObjectImmediately) it ends all
  // buffs, and only undoes what they have changed.
  void Update(float deltaTime);

  // Gives the buff, unless the character can't have it. `Overlap`: it has it already, and now for longer or stronger.
  // Nobody gets a buff after the end of the battle.
  Result AddBuff(const std::shared_ptr<BuffInfo>& buffInfo);
  Result CanAddBuff(const BuffInfo& buffInfo) const;
  // For what another client has decided: asks only whether there is a buff of this very record.
  bool LocalAddBuff(const std::shared_ptr<BuffInfo>& buffInfo);
  // At the next update; until then a buff of the same record only prolongs what is about to end.
  void RemoveBuff(const std::shared_ptr<BuffInfo>& buffInfo);
  bool RemoveAllDebuff();
  bool RemoveDebuffByType(int buffType);
  bool HasBuff(int buffType) const;
  // In their order, with those that are about to end.
  std::vector<std::shared_ptr<Buff>> BuffList() const;

  // All buffs leave the character at once, and what they have changed with them. It doesn't hear of their ends: nobody
  // dies of one.
  void Reset();
  void Destory();  // the same, and takes no more buffs until it is reset

  // What they forbid.
  bool IsImmune() const { return immuneCount > 0; }
  bool IsBind() const { return bindCount > 0; }
  bool IsReactionImmune() const { return reactionImmuneCount > 0 || IsImmune(); }
  bool IsDamageImmune() const { return damageImmuneCount > 0 || IsImmune(); }
  bool IsDebuffImmune() const { return debuffImmuneCount > 0 || IsImmune(); }
  bool IsBlockHeal() const { return blockHealCount > 0; }
  float GetRangeAttackDistanceRatio() const { return rangeAttackDistanceRatio > 0 ? rangeAttackDistanceRatio : 0.1f; }
  float GetdamageAggroRatio() const { return std::max(damageAggroRatio, 0.0f); }

  // What they change. Only buffs write these.
  int immuneCount = 0, bindCount = 0, reactionImmuneCount = 0, damageImmuneCount = 0, debuffImmuneCount = 0,
      blockHealCount = 0;
  float rangeAttackDistanceRatio = 1;
  float damageAggroRatio = 1;  // joins an attack's threat; 0 once a buff has changed it
  float knockBackResist = 0;
  float knockBackPower = 1;   // factor of the force that throws the character back
  float rootMotionScale = 1;  // factor of its animations' movement
  Ref<Character> overwriteTargetCharacter;
  bool IsMetamorphosis = false;

  // What happens to the character, told to its buffs. A hit is told first to the victim, then to the attacker; then its
  // damage passes through the attacker's buffs and through the victim's.
  void DamageEvent(const Ref<Character>& attacker, float damage);
  void AttackEvent(const Ref<Character>& victim, float damage);
  float CalcDamage(float damage, const Hit& hit);
  void DieEvent();
  void ActivateSkillEvent(const SkillInfo& info);
  void StartMetamorphosisEvent();
  void EndMetamorphosisEvent() {}  // no buff minds it
  void DamageImmuneEvent();        // damage, or a reaction to a hit, was refused
  void ReactionImmuneEvent();
  void ActiveAnimationEventBuffEffect();

 private:
  friend class Buff;

  template <class Call>
  void ForEach(Call call);
  bool RemoveDebuffs(std::optional<int> buffType);
  std::shared_ptr<Buff> FindOverlap(const BuffInfo& buffInfo) const;
  void EndRemoved();
  void Recount();

  Ref<Character> owner_;
  bool isEnabled_ = true;
  // Buffs act in the order of their places. A new one takes the place that became free last.
  std::vector<std::shared_ptr<Buff>> places_;
  std::vector<std::size_t> freePlaces_;
  std::uint64_t lastNumber_ = 0;
  std::vector<std::shared_ptr<Buff>> removed_;  // to end with the next update
};

}  // namespace Tolvane::NewBuff
