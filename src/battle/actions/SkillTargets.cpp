/*
 * Ranks characters as targets for a skill and applies its effects to the best of them. Collecting
 * fills two score lists, one for allies and one for enemies, where a higher score is better and
 * the dead and the dying lose points. ApplySkillEffects then walks both lists from the front, up
 * to the skill's counts, and tells the other clients whom it reached. The lists are shared by all
 * ways of collecting, so the last collection before the effects decides who gets them.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "engine/Math.h"

#include <algorithm>
#include <limits>

namespace {

// Empty outside a game or without a battle, so that collectors simply find nobody.
std::vector<Ref<Character>> BattleCharacters() {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  return battle ? battle->AllCharacters() : std::vector<Ref<Character>>();
}

// Who can't act comes behind those who can.
float Handicap(const Character& character) {
  // Death is asked first, so a character with both flags loses 200, not 100. Against ranks made of
  // ratios this outweighs everything: a dying ally with 5% health scores -100.05 for MinHpAlly,
  // behind a healthy one with -1.
  if (character.Battle->IsDeathState) return 200;
  return character.Battle->IsMoribundState ? 100 : 0;
}
float StateScore(const Character& character) {
  // Gives 1 to those who can act, -100 to the dying and -200 to the dead.
  const float handicap = Handicap(character);
  return handicap > 0 ? -handicap : 1;
}

// A maximum below 1 gives 0 instead of a division by zero. 30 of 120 is 0.25.
float Ratio(int value, int whole) { return whole < 1 ? 0 : static_cast<float>(value) / static_cast<float>(whole); }

// What allies and enemies are ranked by alike; both enumerations count it alike.
float Rank(const Character& owner, const Character& other, AllyTargetType type) {
  // A better match has to return a higher number, so kinds that look for the least return a
  // negated value: with 30 of 120 health, MinHpAlly gives -0.25 and beats the -1 of full health.
  const CharacterBattle& battle = *other.Battle;
  const Vector3 way = other.Host()->Position() - owner.Host()->Position();
  const auto isOf = [&](CharacterClass wanted) { return other.characterClass == wanted ? 1.f : 0.f; };
  switch (type) {
    case AllyTargetType::TankerAlly:
      return isOf(CharacterClass::Tanker);
    case AllyTargetType::MeleeAlly:
      return isOf(CharacterClass::Melee);
    case AllyTargetType::RangeAlly:
      return isOf(CharacterClass::Range);
    case AllyTargetType::SupporterAlly:
      return isOf(CharacterClass::Supporter);
    case AllyTargetType::MonsterAlly:
      return isOf(CharacterClass::Monster);
    case AllyTargetType::NearAlly:
      // The square orders distances just as the distance itself would, without a root: 3 metres
      // give -9 and come before 5 metres with -25.
      return -SquaredLength(way);
    case AllyTargetType::FarAlly:
      return SquaredLength(way);
    case AllyTargetType::FrontAlly:
      // The cosine of the angle to the owner's view: near 1 straight ahead, 0 at the side, -1
      // behind.
      return Dot(Normalize(way), owner.Host()->Forward());
    case AllyTargetType::BackAlly:
      return -Dot(Normalize(way), owner.Host()->Forward());
    case AllyTargetType::MinHpAlly:
      return -Ratio(battle.HealthPoint(), battle.MaxHealthPoint());
    case AllyTargetType::MaxHpAlly:
      return Ratio(battle.HealthPoint(), battle.MaxHealthPoint());
    case AllyTargetType::MinEpAlly:
      return -Ratio(battle.Mana(), battle.MaxMana());
    case AllyTargetType::MaxEpAlly:
      return Ratio(battle.Mana(), battle.MaxMana());
    case AllyTargetType::MinSpAlly:
      return -Ratio(battle.SkillPoint(), battle.MaxSkillPoint());
    case AllyTargetType::MaxSpAlly:
      return Ratio(battle.SkillPoint(), battle.MaxSkillPoint());
    default:
      // Kinds without a rank of their own. The callers put in their own score for the boss and for
      // threat.
      return 0;
  }
}

void Sort(Skill::Scores& scores) {
  // Highest score first, equal scores by the order of the character classes, and the rest as the
  // battle lists them. It reads through each entry's character, so null ones must be left out
  // beforehand.
  std::ranges::stable_sort(scores, [](const auto& a, const auto& b) {
    return a.second != b.second ? a.second > b.second : a.first->characterClass < b.first->characterClass;
  });
}

}  // namespace

float Skill::GetAllyTargetScore(const Ref<Character>& character, AllyTargetType type) const {
  float score = Rank(*Owner, *character, type);
  // Other allies are not dropped, they just score 0 and come behind the parent.
  if (type == AllyTargetType::OnlyBoss) score = character == Owner->ParentCharacter ? 1 : 0;
  // At distance 0 the owner would win as its own nearest ally, so it is put last.
  if (type == AllyTargetType::NearAlly && character == Owner) score = std::numeric_limits<float>::lowest();
  return score - Handicap(*character);
}

float Skill::GetEnemyTargetScore(const Ref<Character>& character, EnemyTargetType type) const {
  // The cast works because shared kinds have equal numbers in both enumerations, such as 11 for
  // the nearest and 15 for the least health. A change to one has to be made in the other too.
  float score = Rank(*Owner, *character, static_cast<AllyTargetType>(type));
  const bool isLeastHated = type == EnemyTargetType::MinAggroEnemy;
  if (isLeastHated || type == EnemyTargetType::MaxAggroEnemy) {
    // Without an AI there is no threat to compare, and all start from 0. For the least hated the
    // sign is turned: threats of 40 and 10 become -40 and -10, and the second leads.
    score = Owner->AiController ? Owner->AiController->GetThreateOfTarget(character) : 0;
    if (isLeastHated) score = -score;
  }
  return score - Handicap(*character);
}

Ref<Character> Skill::GetTargetCharacter() const {
  // Whoever set off a passive skill goes before the target that the owner has chosen.
  return passiveEnemyTarget_ ? passiveEnemyTarget_ : Owner->TargetCharacter();
}

void Skill::CollectAllyTargets(AllyTargetType type) {
  AllyTargetScoreMap.clear();
  if (!Owner || type == AllyTargetType::None) return;
  // Needs no list of the battle, so it also works outside one.
  if (type == AllyTargetType::SelfCharacter) {
    AllyTargetScoreMap.emplace_back(Owner, StateScore(*Owner));
    return;
  }
  for (const Ref<Character>& ally : BattleCharacters()) {
    if (!ally || ally->characterTeam != Owner->characterTeam) continue;
    if (type == AllyTargetType::OnlyPlayer && !ally->IsPlayer()) continue;
    const bool isUnranked = type == AllyTargetType::AllAllies || type == AllyTargetType::OnlyPlayer;
    AllyTargetScoreMap.emplace_back(ally, isUnranked ? StateScore(*ally) : GetAllyTargetScore(ally, type));
  }
  Sort(AllyTargetScoreMap);
}

void Skill::CollectEnemyTargets(EnemyTargetType type) {
  EnemyTargetScoreMap.clear();
  if (!Owner || type == EnemyTargetType::None) return;
  // Takes the current target without comparing teams; ApplySkillEffect decides later whether it is
  // treated as ally or enemy. A null test accepts any kind of character.
  const auto takeTarget = [this](bool (Character::*isOfKind)() const) {
    const Ref<Character> target = GetTargetCharacter();
    if (!target || (isOfKind && !(target.Get()->*isOfKind)())) return;
    EnemyTargetScoreMap.emplace_back(target, StateScore(*target));
  };
  switch (type) {
    case EnemyTargetType::TargetCharacter:
      return takeTarget(nullptr);
    case EnemyTargetType::TargetPlayer:
      return takeTarget(&Character::IsPlayer);
    case EnemyTargetType::TargetMonster:
      return takeTarget(&Character::IsMonster);
    case EnemyTargetType::TargetBossMonster:
      return takeTarget(&Character::IsBoss);
    case EnemyTargetType::TargetRaidBossMonster:
      return takeTarget(&Character::IsRaidBoss);
    default:
      break;
  }
  for (const Ref<Character>& enemy : BattleCharacters()) {
    if (!enemy || enemy->characterTeam == Owner->characterTeam) continue;
    const bool isUnranked = type == EnemyTargetType::AllEnemis;
    EnemyTargetScoreMap.emplace_back(enemy, isUnranked ? StateScore(*enemy) : GetEnemyTargetScore(enemy, type));
  }
  Sort(EnemyTargetScoreMap);
}

void Skill::CollectSkillTargets() {
  CollectAllyTargets(Info->allyTargetType);
  CollectEnemyTargets(Info->enemyTargetType);
}
// Uses the same two lists and replaces what CollectSkillTargets put there.
void Skill::CollectSkillTargetsByGuidedBuff() {
  CollectAllyTargets(Info->guidedProjectileAllyTargetType);
  CollectEnemyTargets(Info->guidedProjectileEnemyTargetType);
}

void Skill::ApplySkillEffects() {
  if (!Owner || !Owner->HasAuthority()) return;
  // The others hear only of those that it has reached.
  const auto apply = [this](const Scores& targets, int count) {
    std::vector<int> ids;
    // Walks a copy, so that a new collection set off by an effect cannot disturb the loop.
    for (const auto& [target, score] : Scores(targets)) {
      if (!target) continue;
      // Not sent one by one, because a single message below names them all.
      ApplySkillEffect(target, false);
      // Tested again, since the effect may have removed the target.
      if (target && target->NetworkSceneObject) ids.push_back(target->NetworkSceneObject->NetworkSceneId());
      // A count of 2 stops after the second target. A count of 0 becomes -1 at once and does not
      // meet 0 again, so all are taken. Empty entries are skipped before this and use up nothing.
      if (--count == 0) break;
    }
    return ids;
  };
  const std::vector<int> allies = apply(AllyTargetScoreMap, Info->allyTargetCount);
  const std::vector<int> enemies = apply(EnemyTargetScoreMap, Info->enemyTargetCount);
  const auto sender = Owner->Sender();
  if (sender && (!allies.empty() || !enemies.empty())) sender->SendApplySkillEffects(NetworkIndex(), allies, enemies);
}

void Skill::ApplySkillEffect(const Ref<Character>& target, bool sendToNetwork) {
  if (!Owner || !target) return;
  const bool isAlly = target->characterTeam == Owner->characterTeam;
  if (!isAlly && Info->provokeTime > 0) target->Battle->Provoke(Owner, Info->provokeTime);
  for (const auto& buff : isAlly ? Info->buffInfosForAlly : Info->buffInfosForEnemy) {
    // A weak reference, so a buff does not keep the skill alive. The same buff objects go to each
    // target, so only what holds for all of them is written here.
    buff->Skill = weak_from_this();
    buff->caster = Owner;
    target->NewBuffManager->AddBuff(buff);
  }
  const auto sender = sendToNetwork ? Owner->Sender() : nullptr;
  // The message names the buffs by the ids of their group, so without a group there is nothing to
  // send.
  if (!sender || !target->NetworkSceneObject || !Info->BuffGroupInfo) return;
  const auto& ids = isAlly ? Info->BuffGroupInfo->AllyBuffList : Info->BuffGroupInfo->EnemyBuffList;
  sender->SendApplySkillEffect(NetworkIndex(), target->NetworkSceneObject->NetworkSceneId(), ids);
}
