#pragma once
#include "battle/buffs/Buff.h"

// What some types of buffs do of their own. Each is named by its row in BuffKinds.cpp.
namespace Tolvane::NewBuff {

// Whether the attacker strikes in the way that the buff asks for.
bool FitsAttackType(const BuffInfo& info, const Ref<Character>& attacker);

// Amounts.
float ThreatOf(const Buff& buff);  // from the caster's attack
float TickOf(const Buff& buff);    // of damage or healing over time, from the carrier's attack

// How buffs change a hit that their carrier deals or takes; each gives the damage that is left.
float HitWeakPoint(Buff& buff, float damage, const Hit& hit);
float AbsorbDamage(Buff& buff, float damage, const Hit& hit);   // the caster takes it instead
float ReflectDamage(Buff& buff, float damage, const Hit& hit);  // the attacker gets a part of it back
float ChangeTakenDamage(Buff& buff, float damage, const Hit& hit);
float ChangeDealtDamage(Buff& buff, float damage, const Hit& hit);  // where the hit fits the buff's conditions
float DamageByHealth(Buff& buff, float damage, const Hit& hit);     // a share of the victim's health instead

// ---- Numbers that others keep.

class MaxHpBuff : public Buff {
  void OnAmountChanged(float before) override;
};

// Threat of the caster with the carrier's AI.
class ProvokeBuff : public Buff {
 protected:
  void OnAmountChanged(float before) override;
};
class AggroVariationBuff : public ProvokeBuff {  // it stays when the buff ends
  void OnAmountChanged(float before) override;
};

class DamageAggroRatioBuff : public Buff {
  void OnUpdate() override;
  void OnWithdraw() override { manager->damageAggroRatio = 0; }
};

// ---- Control.

// Whoever stuns tells the other players.
class StunBuff : public Buff {
  void OnStart() override;
  void OnEnd() override;
  NetworkSceneCharacter* CasterToTell() const;
};

// The carrier aims at what the caster aims at.
class TargetSupportBuff : public Buff {
  void OnUpdate() override;
  void OnWithdraw() override { manager->overwriteTargetCharacter = nullptr; }
};

// Another body for a while. Its effects appear on that body.
class MorphCharacterBuff : public Buff {
  void OnStart() override;
  void OnStartMetamorphosis() override;
  void ShowStartEffects() override;
  void OnWithdraw() override { manager->IsMetamorphosis = false; }
  void OnEnd() override;
};

class SniperModeBuff : public Buff {
  void OnStart() override { SetSniperMode(true); }
  void OnWithdraw() override { SetSniperMode(false); }
  void OnEnd() override;
  void SetSniperMode(bool on) const;
};

// ---- Skills.

struct SkillCosts {
  int sp = 0, ep = 0, hp = 0;
  float coolTime = 0;
};

// One skill costs nothing and is always ready.
class UseLimitlessSkillBuff : public Buff {
  void OnStart() override;
  void OnActivateSkill(const SkillInfo& info) override;
  void OnWithdraw() override;
  UseLimitlessSkillBuff* OtherOfSkill() const;

  std::shared_ptr<SkillInfo> targetSkillInfo_;
  SkillCosts origin_;
};

// One skill takes another's place. The order of the skills is their address between players: both go to the end.
class ReplaceSkillBuff : public Buff {
  void OnStart() override;
  void OnWithdraw() override;

  std::shared_ptr<Skill> originSkill_, replaceSkill_;
};

// ---- Damage, healing, life.

class DamageBuff : public Buff {
  void OnStart() override { DoCycleAction(); }
  void DoCycleAction() override;
};
class HealBuff : public Buff {
  void OnStart() override { DoCycleAction(); }
  void DoCycleAction() override;
};

class ReviveBuff : public Buff {
  void OnStart() override;
  void OnDie() override {}
};
// One hit point that nobody can take or add to, and death at the end.
class TemporaryReviveBuff : public Buff {
  void OnStart() override;
  void OnDie() override {}
  void OnEnd() override;
};

class CureBuff : public Buff {
  void OnStart() override;
};

class BloodsuckingBuff : public Buff {
  void OnAttack(const Ref<Character>& victim, float damage) override;
};

// ---- Hits.

// Counts hits on one victim; a hit on another begins anew.
struct HitCounter {
  int needed = 0;
  bool onlyAttacks = true;  // not those of skills
  int count = 0;
  Ref<Character> target{};

  // Whether this hit was the last that was needed.
  bool Count(const Character& attacker, const Ref<Character>& victim);
};

// After so many hits somebody gets another buff.
class AddingBuff : public Buff {
  void OnStart() override;
  void OnAttack(const Ref<Character>& victim, float damage) override;
  HitCounter hits_;
};

// The last of so many hits does twice the damage.
class InjuryBuff : public Buff {
  void OnStart() override;
  void OnAttack(const Ref<Character>& victim, float damage) override;
  float CalcDamage(float damage, const Hit& hit) override;
  HitCounter hits_;
  bool isArmed_ = false;
};

// The next hit that the carrier takes does one point more.
class CounterBuff : public Buff {
  void OnDamage(const Ref<Character>& attacker, float damage) override;
  float CalcDamage(float damage, const Hit& hit) override;
  bool isArmed_ = false;
};

}  // namespace Tolvane::NewBuff
