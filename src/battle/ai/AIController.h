#pragma once
#include "battle/Forward.h"
#include "battle/ai/AICommand.h"
#include "battle/ai/AIHateList.h"
#include "battle/ai/AINavigation.h"
#include "battle/ai/AISkillDiceTable.h"
#include "battle/ai/BattlePhase.h"
#include "battle/character/CharacterTypes.h"
#include "engine/ComponentType.h"
#include "engine/Task.h"

#include <array>
#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace Engine {
class BehaviourTreeOwner;
}
class RepulsiveBodyCollider;

namespace AI {

void RegisterTasks();                          // those that trees are made of
Vector3 MiddleOf(const Character& character);  // of its capsule

// The AI of one character. The behaviour tree beside it decides when it does what; this is what it can do and knows.
// It is off until the battle runs, and for the player's character until auto battle. Files by subject:
//   AIController.cpp     its life and frame, run loops     Phases.cpp, Patterns.cpp   what it is up to
//   Conditions.cpp, BattleConditions.cpp, Statistics.cpp   what it measures            SkillChoice.cpp, Targets.cpp
//   Tracing.cpp, Following.cpp                             where it goes              Threat.cpp
class AIController : public Component {
 public:
  static constexpr std::array<std::string_view, 6> ComparisonToken{"==", "<=", "!=", ">=", "<", ">"};

  enum class AIPatternEventType : std::int32_t {
    StartPattern = 0,
    EndPattern = 1,
    StartUpdate = 2,
    TracingError = 3,
    BeforeSkill = 4,
    AfterSkill = 5,
    Count = 6
  };

  Ref<Character> Owner;
  bool useDebugLog = false;
  bool IsInitialized = false;
  std::vector<BattleConditionBasisAnchorInfo> battleConditionBasisAnchorInfos;
  Ref<RepulsiveBodyCollider> RepulsiveBodyColliderForTracing;  // keeps friends off while it walks

  // From the AI tables.
  std::vector<std::shared_ptr<BattlePhase>> battlePhases;
  std::vector<DestructableBodyInfo> destructableBodyInfos;
  float recognizeMaxDistance = 999, recognizeDistanceIgnoreAngle = 2, recognizeAngle = 360;
  float recognizeMinHeight = 0, recognizeMaxHeight = 3;
  float targetBodyColliderFindCycleTime = 1;
  float AttackDirAngleRange = 10;
  float CompanionDodgeDistance = 2, CompanionRecallDistance = 4;
  float CompanionNearAttackDistance = 8, CompanionFarAttackDistance = 50;
  float CompanionDirectionAngleLimitForMelee = 360, CompanionDirectionAngleLimitForRange = 180;
  float CeremonyProbability = 0.3f;
  float BaseUpdateInterval() const { return baseUpdateInterval_; }
  void SetBaseUpdateInterval(float seconds);

  AI::CompanionMode CompanionMode = AI::CompanionMode::Attack;  // of those who follow this one
  float AutoReviveTimeLimit = 50;
  bool IsEnableBossFollow = false;
  float enemyChaseElapsedTime = 0;
  static constexpr float EnemyChaseDetectTime = 10;
  bool RequestAIAbort = false;  // ends the skill that goes on

  // For a battle: `Owner` is set and the tables have been applied. Then the first phase is chosen.
  void Initialize();
  void StartBehavior();
  void StopBehavior();
  const Ref<BehaviourTreeOwner>& BehaviourTree() const { return behaviourTreeOwner_; }
  void ReevaluateUpdate();  // the tree begins again, once the pattern has been looked at

  bool IsBoss() const;
  CharacterTeam characterTeam() const;
  Ref<SceneObject> CenterTransform() const;
  Ref<Character> ParentCharacter() const;
  Ref<Character> LeaderCharacter() const { return ParentCharacter(); }
  void SetParentCharacter(const Ref<Character>& parent);
  bool IsIdle() const;
  bool IsSkillExecuting() const;  // in the motion of a skill or an attack
  bool IsRunLoopExecuting() const { return isRunLoopExecuting_; }
  void StartIdle();
  void SetSelfControlTime(float seconds);
  float SelfControlTime() const { return selfControlTimeTerm_; }
  float SelfControlPeriodTime() const { return selfControlPeriodTime_; }

  // Phases. Other clients follow that which decides about the character.
  std::shared_ptr<BattlePhase> CurrentBattlePhase;
  bool requestCurrentBattlePhaseFinished = false;
  int NetworkPhaseIndex = 0, NetworkPatternId = -1, NetworkPatternSkillCount = 0, NetworkPatternUpdateCount = 0;
  float NetworkPhaseAge = 0, NetworkPatternAge = 0;
  std::shared_ptr<BattlePhase> FindBattlePhase(std::string_view phaseName) const;
  Ref<SceneObject> FindBattleConditionAnchorTransform(std::string_view basisAnchorName) const;
  Task SelectFirstBattlePhase(bool playPhaseCutscene);
  void CheckBattlePhaseChanged();
  bool UpdateBattlePhase();  // what is due; true when the phase has changed
  void ForceChangePhase(int index);
  void OnPhaseChangedFromNetwork();
  void OnHostChanged();

  // Patterns, and the commands of their events.
  const std::shared_ptr<AIPattern>& CurrentPattern() const { return currentPattern_; }
  const std::shared_ptr<AIPattern>& PrevPattern() const { return prevPattern_; }
  float CurrentPatternAge() const { return currentPatternAge_; }
  int CurrentPatternUpdateCount = 0, PatternSkillCount = 0;
  int PatternIdToBeChanged = -1;
  int NavigationTargetId = -1;
  bool HasStartPatternEvent = false, HasEndPatternEvent = false;
  bool AnalyzePattern(bool selectFirstPattern);  // false when the pattern wants the phase to end
  void ApplyPattern(const std::shared_ptr<AIPattern>& pattern);
  std::shared_ptr<AIPattern> GetPattern(int patternId) const;
  std::string GetPatternName(int patternId) const;
  void BuildPatternEventCommands(AIPatternEventType eventType);
  void UpdatePatternEventCommands();
  void ClearPatternEventCommands() { commands_.clear(); }
  bool IsPatternEventCommandsFinished() const { return commands_.empty(); }

  // Conditions: their texts, and what they measure.
  static bool checkSyntax(std::string_view commandLine);
  static bool ParseStringToAIConditionChecker(std::string_view commandLine, AIConditionChecker& checker);
  static bool ParseStringToAICondition(std::string_view commandLine, AICondition& condition);
  static bool ParseStringToAICheckConditionType(std::string_view command, AIConditionChecker& checker);
  static void changeConditionTypeToRatioType(AICondition& condition);
  static bool ParseStringToAIConditionBattlePhaseResult(std::string_view commandLine,
                                                        AIConditionBattlePhaseResult& result);
  static bool ParseStringToAIConditionBattlePhasePatternResult(std::string_view commandLine,
                                                               AIConditionBattlePhasePatternResult& result);
  bool CheckCondition(const AICondition& condition) const;
  static bool CheckConditionType(float value1, float value2, AIConditionCompareType compareType);
  bool IsTrueBattleConditions(const std::vector<BattleCondition>& battleConditions) const;
  bool IsTrueCondition(const BattleCondition& condition) const;
  static bool Compare(BattleConditionCompareType type, float value1, float value2);

  // What it has suffered, and where from.
  void NotifyTakenDamage(const Ref<Character>& attacker, float damage);
  bool IsInArea(const Ref<Character>& target, AIEnemyTargetArea area) const;
  void ResetBuffers(std::uint32_t clearFlags);
  float TakenDamage(float seconds) const { return takenDamageBuffer_->GetLastTotalValue(seconds); }
  float TakenDamage(AIDamageArea area, float seconds) const;
  float TracingTime(float seconds) const { return tracingTimeBuffer_->GetLastTotalValue(seconds); }

  // Its target, measured from surface to surface. Without an owner there is none.
  Ref<Character> TargetCharacter() const;
  void SetTargetCharacter(const Ref<Character>& target);
  void SetCameraTargetCharacter(const Ref<Character>& target);
  Ref<BodyCollider> TargetBodyCollider() const;
  Vector3 TargetDirection() const;
  float TargetDistance() const;
  float TargetAngle() const;  // positive to the right
  float TargetRadius() const;
  bool FindTarget(bool ignoreCurrent);
  void FindTargetBodyCollider(float maxDistance, float maxAngle, float distanceIgnoreAngle, float minHeight,
                              float maxHeight);
  void UpdateTargetCollider();
  void UpdateTargetInfo(const Ref<PlayerControlInfo>& playerControlInfo, bool checkNavigationTarget);
  void SetTargetDistance();
  bool IsTargetCharacterForward() const;
  bool CheckTargetReferencesAreAllTheSame() const;
  Ref<Character> GetCurrentAttackTarget() const;

  // Threat: what enemies have earned with this AI, and its character with others.
  AIHateList* HateList() { return hateList_ ? &*hateList_ : nullptr; }
  Ref<Character> AggroTarget() const { return hateList_ ? hateList_->AggroTarget() : nullptr; }
  void SetAggroTarget(const Ref<Character>& target);
  static float GetDistanceFromAggroTarget(const AIController& controller);
  void AddTargetThreatToMe(const Ref<Character>& target, float value, float threatRatio, float additionalThreat,
                           AIThreatType type);
  void AddTargetBuffThreat(const Ref<Character>& target, float value);
  void RestoreAddTargetBuffThreat(const Ref<Character>& target);
  void AddMyThreatToEnemyOfTarget(const Ref<Character>& target, float value, float threatRatio, float additionalThreat,
                                  AIThreatType type);
  void ShareMyThreatToEnemyOfTarget(const Ref<Character>& target, float value, float threatRatio,
                                    float additionalThreat, AIThreatType type);
  void MultiplyThreat(const Ref<Character>& target, float ratio, AIThreatType type);
  void CopyThreat(const Ref<Character>& source, const Ref<Character>& target);
  void ResetThreat(AIThreatType threatType);
  void ResetThreat(const Ref<Character>& character, AIThreatType threatType);
  void ClearAggroTargetThreat();
  bool ContainsThreatTarget(const Ref<Character>& target) const;
  float GetThreateOfTarget(const Ref<Character>& target) const;
  void OnTaunted(const Ref<Character>& taunter, float threatCopyRatio, float minTauntTime);
  bool IsTaunted() const { return remainTauntedTime_ > 0; }

  // Attacks and skills.
  AISkillDiceTable* SkillDiceTable() { return skillDiceTable_ ? &*skillDiceTable_ : nullptr; }
  const std::string& LastTriggerExecuted() const { return lastTriggerExecuted_; }
  int EnergyPointsUsed() const { return energyPointsUsed_; }
  std::vector<PhaseSkill*> GetAvailablePhaseSkills(AISkillTypeBitFlag validSkillTypeBitFlags) const;
  std::vector<PhaseAttack*> GetAvailablePhaseAttacks() const;
  AISkillTypeBitFlag ApplySkillTypeCondition(AISkillTypeBitFlag validSkillTypeBitFlags) const;
  bool IsAnyCurrentPhaseSkillReadyToUse() const;
  void SelectSkill();
  bool ExecuteSkill();
  std::string ExecuteNextSkill() { return "None"; }  // nothing is chained
  void OnSkillStart(bool isCeremonyNeeded);
  void OnSkillEnd(bool isCeremonyNeeded);
  void UpdateComboAttack();
  void StopAllAttacks();

  // Tracing: the way to where the chosen attack works. The character's logical states call the steps each frame.
  AI::TracingError TracingError() const { return tracingError_; }
  bool IsTracing() const;
  bool IsForceMoveToLeader = false;  // called back
  void OnTraceStart();
  void OnTraceEnd();
  bool UpdateTraceState();  // true when it is over
  bool CalculateTracingRangeInfo();
  AI::TracingError CheckTargetDistance();
  Vector3 getReteatMoveDirection();
  float CalculateAnimationRotaitonAngleThreshold(const Ref<Character>& target) const;
  void JumpToTarget();
  void Move(const Vector3& direction, float angleThreshold);
  void StopMoving();
  void OnStartDefaultTracingError();
  void OnControllerCollision(const Ref<SceneObject>& hitObject);

  // Companions and their leader.
  float CompanionCombat_Distance() const;
  float Compainon_Recall_Distance() const;
  void SetMoveToLeader();
  bool CheckNeedRecallFromTeamLeader() const;
  bool UpdateFollowState();  // both steps: true when there is nothing to do
  bool UpdateDodgeBoss();
  bool CheckDogeBoss() const;
  bool CheckInValidDodge() const;
  float GetCompanionFollowDistance(CharacterClass companionCharacterClass) const;
  float CompanionDirectionAngleLimit() const;

  // Ways around bodies.
  const std::shared_ptr<AINavigationAgent>& NavigationAgent() const { return navigationAgent_; }
  void SetNavigationTarget();
  void ForceSetNavigationTarget();
  void SetNavigationTargetToLeader();
  void BTStartNavigation(const std::shared_ptr<AINavigationAgent>& targetAgent, const Ref<SceneObject>& targetTM,
                         float wayPointDist, float checkingRadius);
  void BTStopNavigation();

  static ComponentParts Parts();
  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroyed() override { navigationAgent_ = nullptr; }
  void Update() override;
  void FixedUpdate() override;

 private:
  struct Seen;  // how somebody stands to this character

  void Log(std::string_view event) const;
  bool HasFighter() const;  // an owner with all that a fight needs
  void EndRunLoop();
  void BeginRunLoop();
  void CheckRunLoopEnd();
  void CheckSelfControl();
  void ReportState();
  bool IsReporting() const;
  void UpdateBattle();

  void InitializeBattlePhase();
  void BindPhase(BattlePhase& phase) const;
  void Enter(const std::shared_ptr<BattlePhase>& phase, bool fromNetwork);
  Task EnterPhase(std::shared_ptr<BattlePhase> phase, bool fromNetwork, bool playPhaseCutscene);
  void ApplyEntryEffects(const BattlePhase& phase);
  void ApplyPatternFromNetwork(const std::shared_ptr<AIPattern>& pattern);
  std::shared_ptr<AIPattern> ChooseNextPattern() const;
  std::shared_ptr<AIPattern> getNextBattlePhasePatternBySelectType() const;

  Seen Look(const Ref<Character>& other) const;
  std::optional<float> Measure(const BattleCondition& condition) const;

  bool IsInPlaceToStrike() const;

  void MakeNavigationAgent();
  void OnStartNavigation();
  void OnEndNavigation() { isNavigationMode_ = false; }
  void OnWayPointStackUpdated();
  void EndNavigation();
  void SetTracingLayer(std::string_view layer);

  // The band in which the chosen attack works. After an error it is narrower on that side, so that nobody dithers.
  struct Band {
    float min, max;
    bool isEmpty() const { return min >= max; }
  };
  Band ValidBand() const;
  bool FollowWayPoints(const Band& band, bool rotationOnly, float minAngle, float maxAngle);
  bool NormalTrace(bool skipDistanceCheck, const Band& band, float minAngle, float maxAngle);
  Vector3 AroundTarget() const;
  Vector3 AwayFromTarget();
  bool MoveToLeader();
  Vector3 ToLeader() const;

  Ref<BehaviourTreeOwner> behaviourTreeOwner_;
  float baseUpdateInterval_ = 0;

  int nextPhaseIndex_ = -1;  // -1: none is due
  int phaseEntry_ = 0;       // counts them
  std::optional<AIConditionBattlePhaseResult> phaseResult_;
  float sinceReport_ = 0;

  std::shared_ptr<AIPattern> currentPattern_, prevPattern_;
  float currentPatternAge_ = 0;
  std::deque<std::shared_ptr<AICommand>> commands_;

  std::optional<AIHateList> hateList_;
  std::optional<AISkillDiceTable> skillDiceTable_;
  std::string lastTriggerExecuted_;
  int energyPointsUsed_ = 0;
  float remainTauntedTime_ = 0;

  std::array<float, kDamageAreas> takenDamages_{};  // the last hit from each area
  std::optional<CircularBufferDuringInterval> tracingTimeBuffer_, takenDamageBuffer_;
  std::vector<CircularBufferDuringInterval> takenDamageBuffers_;

  float sinceBodySearch_ = 0;

  bool isRunLoopExecuting_ = false;
  float runLoopDistanceThreshold_ = 0, runLoopDistance_ = 0, runLoopTime_ = 0;
  Vector3 prevRunPos_;
  float selfControlTimeTerm_ = 3, selfControlTime_ = 0, selfControlPeriodTime_ = 0;

  std::shared_ptr<AINavigationAgent> navigationAgent_;
  bool isNavigationMode_ = false;       // it follows way points
  bool isNavigationForAttack_ = false;  // to its target, not to a place
  Vector3 prevNavigationPosition_;
  float repulsePower_ = 10;  // of the body for tracing, while a walk's end has taken it away

  AI::TracingError tracingError_ = AI::TracingError::None;
  float tracingTimeLimit_ = 0, tracingTime_ = 0;
  float tracingValidMinDistance_ = 0, tracingValidMaxDistance_ = 0, tracingAttackDirAngle_ = 0;
  Vector3 retreatDirection_;
  float retreatElapsedTime_ = -1;
};

}  // namespace AI
