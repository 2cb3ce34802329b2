#pragma once
#include "battle/actions/SkillInfo.h"

#include "battle/buffs/BuffColliderLauncher.h"

#include <utility>

class GuidedProjectileLauncher;

// A skill that a character has: its own, one of an item that it wears, or one of a battle item. `UseSkill` of the
// battle module begins it; its animation then says when it acts (`ActivateSkill`).
class Skill : public std::enable_shared_from_this<Skill> {
 public:
  Ref<Character> Owner;
  std::shared_ptr<SkillInfo> Info = std::make_shared<SkillInfo>();
  int SkillLevel = 0;
  bool IsItemSkill = false;  // of a battle item

  // Seconds that are left.
  float RemainSkillTime = 0;  // of its action, in the time of its user's animation
  float RemainSkillComboStateThresholdTime = 0, RemainCastingTime = 0, RemainEndTriggerTime = 0, RemainCoolTime = 0;
  int RemainUltraSkillCount = 0;  // uses, if they are limited

  // Its owner's attacks that belong to it, and the one that it made last.
  std::vector<std::shared_ptr<::Attack>> Attacks;
  std::shared_ptr<::Attack> Attack;
  Ref<::GuidedProjectileLauncher> GuidedProjectileLauncher;
  Ref<Tolvane::NewBuff::BuffColliderLauncher> BuffColliderLauncher;

  // Both bind it to its owner, and reset it.
  void ApplyActionTask(const Ref<Character>& owner);
  void ApplyActionTask(const Ref<Character>& owner, const std::shared_ptr<SkillInfo>& info);
  void Inherit(const Ref<Character>& owner);  // goes on as it is, with another body
  void Update(float delta);

  bool IsSkillTimeActive() const { return RemainSkillTime > 0; }
  // A second use continues it.
  bool IsSkillComboState() const {
    return (RemainSkillTime > 0 || RemainSkillComboStateThresholdTime > 0) && !Info->extraTriggerName.empty();
  }
  bool IsCoolTimeOver() const { return RemainCoolTime <= 0; }
  bool IsEnoughPointCost() const;
  bool IsValidSkillCount() const { return Info->maxUltraSkillCount == 0 || RemainUltraSkillCount > 0; }
  bool IsEnable() const;
  void PayCost();

  // `networkActivation`: the client that decides about the owner says so.
  void ActivateSkill(bool networkActivation, int attackIndex);
  void DeactivateSkill();
  void ActivateBuff();

  // Skills of items act by themselves.
  bool ActivatePassiveSkill(bool networkActivation);  // false while it cools down
  void StartPassiveSkill();
  void ConsumeSkill();
  void OnAttack(const Ref<Character>& victim);
  void OnDamaged(const Ref<Character>& attacker);
  void OnCriticalAttack(const Ref<Character>& victim);
  void OnCriticalDamaged(const Ref<Character>& attacker);
  void OnActivateSkill(const SkillInfo& used);

  // Jumps from target to target, brings its user to his target, and calls others to fight for him.
  void ApplyChainSkillEffects();
  void Blink();
  void Summon();
  void SummonByNetworkMessage(const std::vector<int>& summonNetworkSceneIds);  // as another client did
  const std::vector<Ref<Character>>& SummonCharacters();                       // who is left of them

  // Whom it acts on, the best first.
  using Scores = std::vector<std::pair<Ref<Character>, float>>;
  Scores AllyTargetScoreMap, EnemyTargetScoreMap;
  void CollectSkillTargets();
  void CollectSkillTargetsByGuidedBuff();
  void CollectAllyTargets(AllyTargetType type);
  void CollectEnemyTargets(EnemyTargetType type);
  float GetAllyTargetScore(const Ref<Character>& character, AllyTargetType type) const;
  float GetEnemyTargetScore(const Ref<Character>& character, EnemyTargetType type) const;

  // What it does to them. The owner's client decides it for all.
  void ApplySkillEffects();
  void ApplySkillEffect(const Ref<Character>& target, bool sendToNetwork);

 private:
  struct Summoning;
  void Reset();
  int NetworkIndex() const;
  void Log(std::string_view event) const;
  void FireTrigger(std::string_view name, std::int32_t hash) const;
  void StartAttack(int attackIndex);
  void Launch();
  void ConvertManaToHealth() const;
  void DecreaseThreat() const;
  void RemoveDeactivateBuffs() const;
  void ActivateFor(const Ref<Character>& cause);
  Ref<Character> GetTargetCharacter() const;

  Ref<Character> passiveEnemyTarget_;  // who set it off, meanwhile
  std::vector<Ref<Character>> summons_;
  int summoningCharacterCount_ = 0;  // those that are being made
};
