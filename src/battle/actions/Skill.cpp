/*
 * Runs one skill of a character from its start to its end. ApplyActionTask has to come first,
 * because Reset looks up the attacks and launchers that the rest works with. ActivateSkill then
 * pays the price, starts the attack and launches; Update counts the times down and calls
 * DeactivateSkill when the skill's time is over or it can no longer be kept up. Passive, consumed
 * and conditional skills take a shorter way: ActivatePassiveSkill collects targets and applies the
 * effects, and its cooldown is all that holds it back.
 */
#include "battle/actions/Skill.h"

#include "battle/actions/Attack.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/buffs/BuffColliderLauncher.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/GuidedProjectile.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Math.h"

#include <fmt/format.h>

#include <algorithm>

void Skill::ApplyActionTask(const Ref<Character>& owner) {
  Owner = Info->Owner = owner;
  Reset();
}
void Skill::ApplyActionTask(const Ref<Character>& owner, const std::shared_ptr<SkillInfo>& info) {
  // Must be set before the other overload runs, which writes the owner into it.
  Info = info;
  ApplyActionTask(owner);
}
// Changes the owner alone: attacks, launchers and running times stay as the last Reset and later
// use left them.
void Skill::Inherit(const Ref<Character>& owner) { Owner = Info->Owner = owner; }

// Without an owner only the buffs are linked and the times cleared; attacks and launchers stay as
// they are.
void Skill::Reset() {
  if (Owner) {
    CharacterBattle& battle = *Owner->Battle;
    Attacks.clear();
    for (const AttackPowerInfo& power : Info->attackPowerInfo) {
      const auto attack = battle.FindAttack(power.Ref_AttackID);
      // An attack that is not found leaves no gap. If the second of three is missing, the third
      // has index 1, and StartAttack counts by this list.
      if (!attack) continue;
      // A weak link, since the skill holds the attack: two strong ones would keep both alive
      // forever. It needs the skill to be owned by a shared_ptr already.
      attack->Skill = weak_from_this();
      Attacks.push_back(attack);
    }
    if (Info->isSkillTrigger && Info->TriggerNameHash != 0) {
      Owner->Animation->SetAnimatorBool(Info->TriggerNameHash, false, false);
    }
    GuidedProjectileLauncher = battle.FindGuidedProjectileLauncher(Info->guidedProjectileLauncherKeyName);
    BuffColliderLauncher = battle.FindBuffColliderLauncher(Info->buffColliderLauncherKeyName);
    const auto prepare = [this](const auto& launcher) {
      if (!launcher) return;
      // The owner has to be set before Initialize runs.
      launcher->OwnerCharacter = Owner;
      launcher->Initialize();
    };
    prepare(GuidedProjectileLauncher);
    prepare(BuffColliderLauncher);
  }
  for (const auto& buff : Info->buffInfosForAlly) buff->Skill = weak_from_this();
  for (const auto& buff : Info->buffInfosForEnemy) buff->Skill = weak_from_this();
  summoningCharacterCount_ = 0;
  // Clears the cooldown too, so the skill is ready at once after a reset.
  RemainSkillTime = RemainCastingTime = RemainEndTriggerTime = RemainCoolTime = 0;
  RemainUltraSkillCount = Info->maxUltraSkillCount;
}

// The number by which other clients find this skill, so their list must have the same order. It is
// -1 when the owner's list does not hold the skill.
int Skill::NetworkIndex() const {
  const auto& skills = Owner->Battle->Skills;
  const auto found = std::ranges::find(skills, this, &std::shared_ptr<Skill>::get);
  return found == skills.end() ? -1 : static_cast<int>(found - skills.begin());
}

void Skill::Log(std::string_view event) const {
  if (!Info->useDebugLog) return;
  Global::LogManager()->AddLog(LOG_TYPE::CHARACTER, fmt::format("SkillInfo[ {} ] - {}", Info->triggerName, event));
}

// ---- Its price

bool Skill::IsEnoughPointCost() const {
  if (!Owner) return false;
  const CharacterBattle& battle = *Owner->Battle;
  return battle.HealthPoint() >= Info->hpCost && battle.Mana() >= Info->epCost && battle.SkillPoint() >= Info->spCost;
}
bool Skill::IsEnable() const {
  // From a const method shared_from_this gives a pointer to const, which the battle does not take.
  return Owner && Owner->Battle->IsEnableUseSkill(std::const_pointer_cast<Skill>(shared_from_this()));
}
// Checks nothing itself; ActivateSkill asks IsEnoughPointCost just before.
void Skill::PayCost() {
  CharacterBattle& battle = *Owner->Battle;
  if (Info->epCost > 0) battle.SetMana(battle.Mana() - Info->epCost);
  if (Info->spCost > 0) battle.AddToSkillPoint(static_cast<float>(-Info->spCost));
}

// ---- Its action

void Skill::ActivateSkill(bool networkActivation, int attackIndex) {
  Log("Activated!");
  if (!Owner) return;
  CharacterBattle& battle = *Owner->Battle;
  // With authority the character must be able to strike. A copy goes ahead only when told to, and
  // not because its own animation has reached this point.
  if (Owner->HasAuthority() ? !battle.CanStrike() : !networkActivation) return;
  const std::shared_ptr<Skill> self = shared_from_this();
  if (Info->coolTimeTimingType == TimingType::OnActivate) RemainCoolTime = Info->coolTime;
  const bool isPaidNow = IsOnActivate(Info->costPayTimingType);
  if (isPaidNow) {
    if (!IsEnoughPointCost()) return battle.StopSkill(self, true);
    PayCost();
  }
  if (Info->activateAttackOnSkillActivation) StartAttack(attackIndex);
  Launch();
  ConvertManaToHealth();
  DecreaseThreat();
  if (const auto sender = Owner->Sender()) sender->SendCharacterActivateSkill(NetworkIndex());
  // Copies do not summon for themselves; they get the ids of what was summoned through
  // SummonByNetworkMessage.
  if (Owner->HasAuthority()) Summon();
  // Stops the skill after this round if another one could not be paid. With 50 mana and a cost of
  // 30 it strikes, has 20 left and ends here. It comes last so that the paid round is still
  // carried out.
  if (isPaidNow && !IsEnoughPointCost()) battle.StopSkill(self, true);
}

void Skill::StartAttack(int attackIndex) {
  const bool isThere = attackIndex >= 0 && attackIndex < std::ssize(Attacks);
  // An index out of range also clears the attack of an earlier round, so DeactivateSkill does not
  // end the wrong one.
  Attack = isThere ? Attacks[static_cast<std::size_t>(attackIndex)] : nullptr;
  if (Attack) Owner->Battle->ActivateAttack(Attack->Info->Trigger.name, shared_from_this());
}

void Skill::Launch() {
  if (Info->isGuidedProjectileSkill && GuidedProjectileLauncher) {
    GuidedProjectileLauncher->CurrentSkill = shared_from_this();
    GuidedProjectileLauncher->StartLaunch();
  }
  if (Info->isBuffColliderLaunchSkill && BuffColliderLauncher) {
    BuffColliderLauncher->CurrentSkill = weak_from_this();
    BuffColliderLauncher->Launch();
  }
  if (Info->isChainSkill) ApplyChainSkillEffects();
}

void Skill::ConvertManaToHealth() const {
  if (Info->hpRegenPctPerEpConvert <= 0) return;
  CharacterBattle& battle = *Owner->Battle;
  // Each point of mana gives so many percent of the maximum health: 60 mana at 0.5 make a ratio of
  // 0.3, which heals 300 of 1000. More than the full maximum is never given, yet all the mana
  // goes. ActivateSkill pays first, so only what is left over is converted.
  const float ratio = Clamp(Info->hpRegenPctPerEpConvert * static_cast<float>(battle.Mana()) * 0.01f, 0.f, 1.f);
  if (ratio > 0) battle.Heal(Owner, ToWhole<int>(ratio * static_cast<float>(battle.MaxHealthPoint())), false);
  battle.SetMana(0);
}

// Enemies forget a part of their anger, or all of it and whom they fought.
void Skill::DecreaseThreat() const {
  const IngameManager* battle = Level::IngameManager();
  if (Info->aggroDecreaseRatio <= 0 || !battle || !battle->IsInBattle()) return;
  // A decrease of 0.3 leaves 0.7 of the threat. From 1 upwards nothing is left, and only then does
  // the enemy drop its target.
  const float left = Clamp(1 - Info->aggroDecreaseRatio, 0.f, 1.f);
  // Walks a copy, so the battle's list may change during the loop.
  for (const Ref<Character>& enemy : std::vector(battle->AllCharacters())) {
    if (!enemy || enemy->characterTeam == Owner->characterTeam || !enemy->AiController) continue;
    enemy->AiController->MultiplyThreat(Owner, left, AI::AIThreatType::All);
    if (left == 0 && enemy->TargetCharacter() == Owner) enemy->SetTargetCharacter(nullptr);
  }
}

// For the body and, where the skill moves it, the weapon.
void Skill::FireTrigger(std::string_view name, std::int32_t hash) const {
  // An empty name means that the skill has no such trigger, whatever the hash is.
  if (!Owner || name.empty()) return;
  Owner->Animation->SetAnimatorTrigger(hash, true);
  const Ref<AttackCollider> weapon = Info->isNeedWeaponMotion && Attack ? Attack->GetAttackCollider() : nullptr;
  if (weapon) weapon->SetAnimatorTrigger(hash);
}

void Skill::DeactivateSkill() {
  Log("Deactivated!");
  if (Info->stopOnReleaseButton || Info->stopOnExtraTrigger || Info->isToggleSkill) {
    // The extra trigger is fired before the end trigger when a skill has both.
    if (Info->stopOnExtraTrigger) FireTrigger(Info->extraTriggerName, Info->ExtraTriggerNameHash);
    if (Owner && !Info->endTriggerName.empty()) {
      if (Info->isChargeSkill) Owner->Battle->EndCharge();
      FireTrigger(Info->endTriggerName, Info->EndTriggerNameHash);
    }
    RemoveDeactivateBuffs();
  }
  // A timed skill switches off only the attack's collider, while an untimed one ends the attack it
  // started. The time is set to 0 so that Update does not end a skill stopped from outside once
  // more.
  if (Info->skillTime > 0) {
    RemainSkillTime = 0;
    const Ref<AttackCollider> collider = Attack ? Attack->GetAttackCollider() : nullptr;
    if (collider) collider->Deactivate();
  } else if (Info->activateAttackOnSkillActivation && Attack) {
    Attack->Deactivate();
  }
  if (const auto sender = Owner ? Owner->Sender() : nullptr) sender->SendCharacterDeactivateSkill(NetworkIndex());
}

void Skill::RemoveDeactivateBuffs() const {
  const IngameManager* battle = Level::IngameManager();
  if (!Owner || !battle) return;
  for (const Ref<Character>& character : std::vector(battle->AllCharacters())) {
    if (!character) continue;
    // Goes through all characters of the battle, not just those that were hit, and picks the buff
    // list by their team relative to the owner.
    const bool isAlly = character->characterTeam == Owner->characterTeam;
    for (const auto& buff : isAlly ? Info->buffInfosForAlly : Info->buffInfosForEnemy) {
      if (buff->deactiveSkillOnDestroy) character->NewBuffManager->RemoveBuff(buff);
    }
  }
}

void Skill::ActivateBuff() {
  if (!Owner || !Owner->HasAuthority()) return;
  // With any other timing the targets collected earlier are used as they stand.
  if (IsOnActivate(Info->targetCheckTimingType)) CollectSkillTargets();
  ApplySkillEffects();
}

// ---- Each frame

// Counts down; whether the time has ended now.
static bool Tick(float& remaining, float delta) {
  // A timer at 0 is idle and gives false, so the end is reported just once: 0.05 in steps of 0.02
  // goes to 0.03, 0.01 and 0 with true, then false.
  if (remaining <= 0) return false;
  remaining = std::max(0.f, remaining - delta);
  return remaining == 0;
}

void Skill::Update(float delta) {
  if (Tick(RemainCoolTime, delta)) Log("CoolTime is Over!");
  // Casting holds back the skill's time, which begins to run on the update after casting has
  // ended.
  if (RemainCastingTime > 0) {
    if (Tick(RemainCastingTime, delta)) {
      Log("CastingTime is Over!");
      FireTrigger(Info->castingEndTriggerName, Info->CastingEndTriggerNameHash);
    }
  } else if (RemainSkillTime > 0) {
    // Runs at the animator's pace: at half speed the skill lasts twice as long, and at speed 0 its
    // time stands still.
    const bool isOver = Tick(RemainSkillTime, delta * (Owner ? Owner->AnimatorSpeed() : 1));
    if (isOver || (Owner && !Owner->Battle->IsEnableKeepingSkill(shared_from_this()))) {
      Log("SkillTime is Over!");
      // When the skill is cut short there is time left, which would end it again on the next
      // update.
      RemainSkillTime = 0;
      DeactivateSkill();
    }
  }
  Tick(RemainSkillComboStateThresholdTime, delta);
  if (Tick(RemainEndTriggerTime, delta)) {
    Log("EndTriggerTime is Over!");
    FireTrigger(Info->endTriggerName, Info->EndTriggerNameHash);
  }
}

// ---- Skills of items

bool Skill::ActivatePassiveSkill(bool networkActivation) {
  Log("Activated!");
  // A copy that may not act answers true; false is kept for a cooldown that is still running.
  if (!Owner || (!Owner->HasAuthority() && !networkActivation)) return true;
  if (!IsCoolTimeOver()) return false;
  // Started before the effects, so that if applying them leads back here, the running cooldown
  // stops it.
  RemainCoolTime = Info->coolTime;
  CollectSkillTargets();
  ApplySkillEffects();
  return true;
}
void Skill::StartPassiveSkill() {
  if (Info->skillType == SkillType::PassiveSkill) ActivatePassiveSkill(false);
}
void Skill::ConsumeSkill() {
  if (Info->skillType == SkillType::ConsumeSkill) ActivatePassiveSkill(false);
}

void Skill::ActivateFor(const Ref<Character>& cause) {
  // Set only for the length of the call, so that a later activation without a cause does not meet
  // an old one.
  passiveEnemyTarget_ = cause;
  ActivatePassiveSkill(false);
  passiveEnemyTarget_ = nullptr;
}

// In whole percent.
static bool HasHealthLeft(const Ref<Character>& character, int atMost) {
  const int whole = character ? character->StatusManager->MaxHP() : 0;
  // The wider type is needed because health above 21474836 times 100 no longer fits an int. The
  // division rounds down: 309 of 1000 counts as 30 and meets a limit of 30. No health at all meets
  // any limit from 0 up, while a missing character or a maximum of 0 never does.
  return whole != 0 && static_cast<std::int64_t>(character->StatusManager->HP()) * 100 / whole <= atMost;
}

static bool Waits(const SkillInfo& info, ConditionType condition) {
  return info.skillType == SkillType::ConditionSkill && info.skillConditionType == condition;
}

void Skill::OnAttack(const Ref<Character>& victim) {
  // Looks at the victim's health, whereas OnDamaged looks at the owner's own.
  const bool isDue = Waits(*Info, ConditionType::RemainEnemyHp) && HasHealthLeft(victim, Info->conditioniParam);
  if (isDue) ActivateFor(victim);
}
void Skill::OnDamaged(const Ref<Character>& attacker) {
  const bool isDue = Waits(*Info, ConditionType::RemainMyHp) && HasHealthLeft(Owner, Info->conditioniParam);
  if (isDue) ActivateFor(attacker);
}
void Skill::OnCriticalAttack(const Ref<Character>& victim) {
  if (Waits(*Info, ConditionType::CriticalAttack)) ActivateFor(victim);
}
void Skill::OnCriticalDamaged(const Ref<Character>& attacker) {
  if (Waits(*Info, ConditionType::CriticalDamaged)) ActivateFor(attacker);
}
void Skill::OnActivateSkill(const SkillInfo& used) {
  // A parameter of 0 waits for no skill, not even for one whose id is 0.
  const bool isDue = Info->conditioniParam != 0 && Info->conditioniParam == used.skill_Id;
  if (isDue && Waits(*Info, ConditionType::UsingSkill)) ActivateFor(nullptr);
}
