/*
 * Builds a character's AI settings from table rows. An AI row lists battle phases by id, and a
 * phase row lists patterns by id; ReadAi follows these links from the top and stores the finished
 * phases in the character's AIController. The three kinds of table share this code through
 * templates, and only the lookup of monster rows differs, as those normally come from the server.
 * Extra options are applied after the columns, so they have the last word. Background music loads
 * on its own and reaches its phase later.
 */
#include "battle/ai/AiTables.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/movement/CharacterMovement.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "core/util/Debug.h"
#include "network/requests/SingleGameRequests.h"
#include "tables/AiCharacterInfoTable.h"
#include "tables/AiCompanionInfoTable.h"
#include "tables/AiMonsterInfoTable.h"
#include "tables/MessageTable.h"
#include "tables/MonsterTable.h"

namespace CharacterInfoHelper {

using namespace AI;

namespace {

// The three tables have the same columns.
#define ROWS(Kind)                                               \
  struct Kind##Rows {                                            \
    using Ai = TBL::Ai##Kind##InfoTable::AiInfo;                 \
    using Phase = TBL::Ai##Kind##InfoTable::BattlePhaseInfo;     \
    using Pattern = TBL::Ai##Kind##InfoTable::PhasePatternInfo;  \
    using Body = TBL::Ai##Kind##InfoTable::DestructableBodyInfo; \
  }
// These structs are the Rows argument of ReadAi, MakePhase and ReadPatterns, which lets one piece
// of code read all three tables.
ROWS(Character);
ROWS(Companion);
ROWS(Monster);
#undef ROWS

// The general lookup uses the local table. The specialisations for monsters below must be declared
// before anything instantiates FindRow for their row types.
template <class Row>
typename Row::Handle FindRow(int id) {
  return Row::Find(id);
}

// Of the rows that the server sent, the first with an id counts.
template <class Row>
typename Row::Handle FindMonsterRow(int id, MonsterAi::Rows<Row> MonsterAi::* sent, std::int32_t Row::* key) {
  // The local table is used only when the setting forces it. Otherwise an id that the server
  // didn't send gives null; there is no second search in the local table.
  if (Global::GameManager()->Setting()->ForceUseLocalAITable()) return Row::Find(id);
  const MonsterAi& rows = Requests<SingleGameRequests>();
  for (const auto& row : rows.*sent) {
    if (row && (*row).*key == id) return row;
  }
  return nullptr;
}
template <>
MonsterRows::Ai::Handle FindRow<MonsterRows::Ai>(int id) {
  return FindMonsterRow(id, &MonsterAi::ListMobAiInfo, &MonsterRows::Ai::Ai_ID);
}
template <>
MonsterRows::Phase::Handle FindRow<MonsterRows::Phase>(int id) {
  return FindMonsterRow(id, &MonsterAi::ListMobBattlePhaseInfo, &MonsterRows::Phase::BattlePhase_ID);
}
template <>
MonsterRows::Pattern::Handle FindRow<MonsterRows::Pattern>(int id) {
  return FindMonsterRow(id, &MonsterAi::ListMobPhasePatternInfo, &MonsterRows::Pattern::PhasePattern_ID);
}

// An unreadable condition leaves the checker as it was; the result counts all the same.
template <class Transition, class Result>
void ReadTransition(const Ref<Character>& owner, const std::string& condition, const std::string& result,
                    Transition& transition, bool (*readResult)(std::string_view, Result&)) {
  // A transition needs both texts. If either is empty, it keeps its default checker and result.
  if (condition.empty() || result.empty()) return;
  AIConditionChecker checker;
  checker.Owner = owner;
  if (AIController::ParseStringToAIConditionChecker(condition, checker)) transition.checker = std::move(checker);
  // Starts from an empty result, so nothing from before remains where the text sets no value.
  transition.result = {};
  readResult(result, transition.result);
}

// Copies the columns of one row. The index and the transition are missing here, because they
// depend on the phase that lists the pattern; ReadPatterns adds them.
template <class Row>
std::shared_ptr<AIPattern> MakePattern(const Row& row) {
  auto pattern = std::make_shared<AIPattern>();
  pattern->id = row.PhasePattern_ID;
  pattern->name = row.name;
  pattern->SkillTypeWeights.assign(row.SkillTypeWeights.begin(), row.SkillTypeWeights.end());
  pattern->EnemyTargetArea = static_cast<AIEnemyTargetArea>(row.EnemyTargetArea);
  pattern->AllyTargetSortingRule = static_cast<AIAllyTargetSortingRule>(row.AllyTargetSortingRule);
  pattern->EnemyTargetSortingRule = static_cast<AIEnemyTargetSortingRule>(row.EnemyTargetSortingRule);
  pattern->InvAllyTargetSortingRule = row.InvAllyTargetSortingRule;
  pattern->InvEnemyTargetSortingRule = row.InvEnemyTargetSortingRule;
  pattern->TargetWeights.assign(row.TargetWeights.begin(), row.TargetWeights.end());
  pattern->TargetBodyLocationTypeWeights.assign(row.TargetBodyLocationTypeWeights.begin(),
                                                row.TargetBodyLocationTypeWeights.end());
  pattern->TargetBodyOverlapCountWeight = row.TargetBodyOverlapCountWeight;
  pattern->NoTracing = row.NoTracing;
  pattern->RotationOnly = row.RotationOnly;
  pattern->IgnoreTracingError = row.IgnoreTracingError;
  pattern->OnStartPattern = row.OnStartPattern;
  pattern->OnEndPattern = row.OnEndPattern;
  pattern->OnStartUpdate = row.OnStartUpdate;
  pattern->OnTracingError = row.OnTracingError;
  pattern->OnBeforeSkill = row.OnBeforeSkill;
  pattern->OnAfterSkill = row.OnAfterSkill;
  for (std::size_t i = 0; i < row.StartCondition_Type.size(); ++i) {
    // The condition columns are parallel arrays, read at the same index. A type of zero or less
    // marks an unused slot, so the list can be shorter than the columns.
    if (row.StartCondition_Type[i] <= 0) continue;
    pattern->StartConditions.push_back(
        {.conditionType = static_cast<AIPatternConditionType>(row.StartCondition_Type[i]),
         .collectionTime = row.StartCondition_CollectionTime[i],
         .referenceValue = row.StartCondition_ReferenceValue[i]});
  }
  return pattern;
}

// "next" and "previous" count the patterns that there are.
void ResolveNextPatterns(const std::vector<std::shared_ptr<AIPattern>>& patterns) {
  for (std::size_t i = 0; i < patterns.size(); ++i) {
    auto& result = patterns[i]->aiBattlePhasePatternTransition.result;
    const std::string name = ToLower(result.nextPatternName);
    result.nextPatternId = name == "next" && i + 1 < patterns.size()         ? patterns[i + 1]->id
                           : (name == "prev" || name == "previous") && i > 0 ? patterns[i - 1]->id
                                                                             : -1;
  }
}

// Unused and unknown ids are skipped, so a pattern's index can differ from its column. With ids
// 10, 0 and 30, pattern 30 gets index 1, but its transition still comes from column 2.
template <class Rows>
void ReadPatterns(const Ref<Character>& owner, const typename Rows::Phase& row, BattlePhase& phase) {
  for (std::size_t i = 0; i < row.PhasePatternInfo.size(); ++i) {
    const int id = row.PhasePatternInfo[i];
    const auto patternRow = id > 0 ? FindRow<typename Rows::Pattern>(id) : nullptr;
    if (!patternRow) continue;
    const auto pattern = MakePattern(*patternRow);
    // The size before the push is the position that this pattern is about to take.
    pattern->index = static_cast<int>(phase.Patterns.size());
    ReadTransition(owner, row.PhasePatternTransitionCondition[i], row.PhasePatternTransitionResult[i],
                   pattern->aiBattlePhasePatternTransition,
                   &AIController::ParseStringToAIConditionBattlePhasePatternResult);
    // Called when the columns, the index and the transition are in place, but before
    // ResolveNextPatterns has set the next pattern's id.
    pattern->BuildSeconaryInfo();
    phase.Patterns.push_back(pattern);
  }
  ResolveNextPatterns(phase.Patterns);
}

// Pairs names with weights by position and stops at the shorter list. An empty name drops its
// weight too: "A", "", "C" with 10, 20, 30 gives A with 10 and C with 30.
template <class Choice, class Names, class Weights>
void ReadChoices(std::vector<Choice>& choices, const Names& names, const Weights& weights) {
  for (std::size_t i = 0; i < std::min(names.size(), weights.size()); ++i) {
    if (!names[i].empty()) choices.push_back({names[i], weights[i]});
  }
}

// An empty name leaves the phase without this attack and the effect untouched. The attack belongs
// to the phase, but the effect is part of the character's movement, which its phases share.
void ReadStep(std::optional<PhaseAttack>& attack, FootStepEffect& effect, const std::string& triggerName) {
  if (triggerName.empty()) return;
  attack = PhaseAttack{.attackTriggerName = triggerName};
  effect.attackTriggerName = triggerName;
}

// The group's ally list becomes the phase's buffs and its enemy list the debuffs, each kept both
// as infos and as ids. Without a valid group the phase's lists stay as they are.
void ReadBuffs(const Ref<Character>& owner, int groupId, BattlePhase& phase) {
  using namespace Tolvane::NewBuff;
  const auto group = groupId > 0 ? BuffGroupHelper::Create(groupId) : nullptr;
  if (!group) return;
  BuffInfoHelper::CreateBuffInfos(owner, group->AllyBuffList, phase.phaseBuffInfos);
  BuffInfoHelper::CreateBuffInfos(owner, group->EnemyBuffList, phase.phaseDebuffInfos);
  phase.phaseBuffIds = group->AllyBuffList;
  phase.phaseDebuffIds = group->EnemyBuffList;
}

// The owner must already have its movement, as the step effects are written into it. The phase's
// own transition isn't set here, because its texts are in the AI row; ReadAi reads them.
template <class Rows>
std::shared_ptr<BattlePhase> MakePhase(const Ref<Character>& owner, const typename Rows::Phase& row) {
  auto phase = std::make_shared<BattlePhase>();
  phase->phaseName = row.PhaseName;
  phase->nextPhasePatternSelectType = row.NextPhasePatternSelectType;
  ReadPatterns<Rows>(owner, row, *phase);
  CharacterMovement& movement = *owner->Movement;
  ReadStep(phase->leftFootStepAttack, movement.leftFootStepEffect, row.LeftFootStepAttackInfo);
  ReadStep(phase->rightFootStepAttack, movement.rightFootStepEffect, row.RightFootStepAttackInfo);
  ReadStep(phase->leftHandStepAttack, movement.leftHandStepEffect, row.LeftHandStepAttackInfo);
  ReadStep(phase->rightHandStepAttack, movement.rightHandStepEffect, row.RightHandStepAttackInfo);
  ReadChoices(phase->phaseAttacks, row.PhaseAttackInfo, row.PhaseAttackChoiceWeight);
  ReadChoices(phase->phaseSkills, row.PhaseSkillInfo, row.PhaseSkillChoiceWeight);
  phase->TracingErrorTriggers = {row.TracingError_Near, row.TracingError_Far,   row.TracingError_Front,
                                 row.TracingError_Left, row.TracingError_Right, row.TracingError_Back};
  phase->phaseCutScenePath = row.phaseCutscenePath;
  phase->phaseCutSceneTotalPlayCount = row.phaseCutscenePlayCount;
  ReadBuffs(owner, row.buffGroup_ID, *phase);
  for (const std::string& name : row.weakPointBodyTypeNames) {
    if (!name.empty()) phase->weakPointBodyTypeNames.push_back(name);
  }
  phase->battleTimeColor = static_cast<BattleTimeColor>(row.battleTimeColor);
  // The message stays empty when the id is zero or less or isn't in the table.
  if (const auto message = row.messageID > 0 ? TBL::MessageTable::Message::Find(row.messageID) : nullptr) {
    phase->message = message->Text;
  }
  // Only starts the loading, so the phase is returned and can be in use before its sound is there.
  SetPhaseBgmSound(owner, phase, row.bgmSoundPath);
  phase->doNotMove = row.doNotMove;
  phase->startGroggyTime = row.startGroggyTime;
  phase->startGroggyReleaseDamageHpRatio = row.startGroggyReleaseDamageHpRatio;
  phase->startGroggyTrigger.clear();
  phase->startGroggyLevel = 0;
  phase->isTargetDisable = row.isTargetDisable;
  phase->forceMoveStartSpeed = row.forceMoveStartSpeed;
  phase->forceMoveMaxSpeed = row.forceMoveMaxSpeed;
  phase->forceMoveAccelTime = row.forceMoveAccelTime;
  phase->forceMoveTargetType = static_cast<ForceMoveTargetType>(row.forceMoveTargetType);
  // Must come after the columns, which would otherwise overwrite the options. If the row has
  // doNotMove false and the text says "Set(DoNotMove, true)", the phase ends up with true.
  SetBattlePhaseExtraOptions(*phase, row.ExtraOptions);
  return phase;
}

template <class Rows>
void ReadAi(Character& owner, int aiId) {
  const Ref<AIController> ai = owner.Host()->Get<AIController>();
  const auto row = ai ? FindRow<typename Rows::Ai>(aiId) : nullptr;
  // Without a controller or a row, it returns before anything is cleared, so the earlier settings
  // stay.
  if (!row) return;
  ai->battlePhases.clear();
  for (std::size_t i = 0; i < row->BattlePhaseInfo.size(); ++i) {
    const int id = row->BattlePhaseInfo[i];
    if (const auto phaseRow = id > 0 ? FindRow<typename Rows::Phase>(id) : nullptr) {
      const auto phase = MakePhase<Rows>(&owner, *phaseRow);
      // The transition texts are parallel to the phase ids, so they are read at the column's index
      // and not at the phase's place in the list, which is lower once a column has been skipped.
      ReadTransition(&owner, row->BattlePhaseTransitionCondition[i], row->BattlePhaseTransitionResult[i],
                     phase->aiBattlePhaseTransition, &AIController::ParseStringToAIConditionBattlePhaseResult);
      ai->battlePhases.push_back(phase);
    }
    if (ai->battlePhases.empty()) Debug::LogError(owner.Host()->Name() + " has not battle-phase.");
  }
  ai->destructableBodyInfos.clear();
  for (const int id : row->DestructableBodyInfo) {
    // Asks the table directly instead of using FindRow, so these rows are local for monsters too,
    // even when their other rows come from the server.
    const auto body = id > 0 ? Rows::Body::Find(id) : nullptr;
    if (!body) continue;
    const auto& triggers = body->disableAttackTriggerName_Info;
    ai->destructableBodyInfos.push_back({body->destructableBodyPartName,
                                         body->useDestructedTrigger,
                                         body->destructedTriggerName,
                                         {triggers.begin(), triggers.end()}});
  }
  ai->AttackDirAngleRange = row->AttackDirAngleRange;
  ai->CompanionDodgeDistance = row->CompanionDodgeDistance;
  ai->CompanionRecallDistance = row->CompanionRecallDistance;
  ai->CompanionNearAttackDistance = row->CompanionNearAttackDistance;
  ai->CompanionFarAttackDistance = row->CompanionFarAttackDistance;
  ai->CompanionDirectionAngleLimitForMelee = row->CompanionDirectionAngleLimitForMelee;
  ai->CompanionDirectionAngleLimitForRange = row->CompanionDirectionAngleLimitForRange;
  ai->recognizeDistanceIgnoreAngle = row->recognizeDistanceIgnoreAngle;
  ai->recognizeMinHeight = row->recognizeMinHeight;
  ai->recognizeMaxHeight = row->recognizeMaxHeight;
  // A fixed value; it isn't read from the row.
  ai->targetBodyColliderFindCycleTime = 1;
  // The recognition angle and maximum distance are set in this function only by the options. If
  // the text doesn't name them, the controller keeps the values that it had.
  SetAiInfoExtraOptions(*ai, row->ExtraOptions);
}

// Both parameters are taken by value because the coroutine can outlive its caller, and references
// could then dangle. The callback's copy of the pointer keeps the phase alive until the sound
// arrives, even if the controller has dropped it by then.
Task LoadPhaseBgmSound(std::shared_ptr<BattlePhase> phase, std::string path) {
  co_await Global::ResourceManager()->LoadAssetAsync<SceneObject>(
      path, {Global::Instance(), [phase](const Ref<SceneObject>& sound) { phase->phaseBgmSound = sound; }}, false);
}

}  // namespace

// The type selects the set of tables in which the id is looked up. For any other type nothing
// happens.
void SetAiInfosFromDataTable(Character& owner, int aiId, AiTableType type) {
  if (type == AiTableType::Character) ReadAi<CharacterRows>(owner, aiId);
  if (type == AiTableType::Companion) ReadAi<CompanionRows>(owner, aiId);
  if (type == AiTableType::Monster) ReadAi<MonsterRows>(owner, aiId);
}

void SetPhaseBgmSound(const Ref<Character>& owner, const std::shared_ptr<BattlePhase>& battlePhase,
                      const std::string& bgmSoundPath) {
  // Minions, and summoned characters that have a parent, bring no music of their own. A summoned
  // character without a parent still does, and so does a call without an owner.
  const bool belongsToOther = owner && ((owner->IsSummonedCharacter && owner->ParentCharacter) || owner->isMinion);
  if (belongsToOther || !battlePhase || bgmSoundPath.empty()) return;
  Global::StartCoroutine(LoadPhaseBgmSound(battlePhase, bgmSoundPath));
}

// Requests the monsters that the character's skills can summon ahead of their use. It needs the
// battle part with its skills in place and does nothing outside the game.
void PreloadSummonMonsters(Character& owner) {
  if (!Global::IsInGame() || !owner.Battle) return;
  for (const auto& skill : owner.Battle->Skills) {
    const SkillInfo& info = *skill->Info;
    // Skips skills that summon nothing and ids that the monster table doesn't know.
    if (!info.isSummonSkill || info.summonCharacterId <= 0 ||
        !TBL::MonsterTable::Monster::Find(info.summonCharacterId)) {
      continue;
    }
    // One request for each monster that a single use summons: a count of 3 asks three times for
    // the same id and level, and a count of 0 asks for none.
    for (int i = 0; i < info.summonOneTimeCount; ++i) {
      Global::CharacterManager()->PreloadCharacter(info.summonCharacterId, info.summonCharacterLevel);
    }
  }
}

}  // namespace CharacterInfoHelper
