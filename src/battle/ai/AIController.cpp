/*
 * Carries an AI character through its life and its frames: it sets up time windows for damage and
 * tracing, switches the behaviour tree on and off with the component, and advances timers, run
 * loops, phases and pattern commands. Update works only during a battle, while FixedUpdate feeds
 * the windows at the physics step and needs those that OnCreated makes. A run loop begins in
 * BeginRunLoop and ends through EndRunLoop, reached from the check in each Update or from a
 * collision.
 */
#include "battle/ai/AIController.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/character/StateManager.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "battle/movement/RepulsiveBodyCollider.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/behaviour/BehaviourTreeOwner.h"
#include "engine/physics/Layers.h"

// Its life, its frame, and run loops.

namespace AI {

static constexpr float kRunLoopDistanceRatio = 1.2f, kRunLoopTimeThreshold = 10;
static constexpr float kReportInterval = 3;  // seconds between two reports to the other clients
static constexpr std::int32_t kSkillEnd = NameHash("SkillEnd"), kRun = NameHash("Run");

static constexpr Member anchorMembers[] =
    MEMBERS(BattleConditionBasisAnchorInfo, basisAnchorName, basisAnchorTransform);
constinit const ::Type BattleConditionBasisAnchorInfo::type = StructType<BattleConditionBasisAnchorInfo>(anchorMembers);

// The trees look fields up by the names listed here, so renaming such a member breaks the trees
// that read it.
ComponentParts AIController::Parts() {
  static constexpr Member fields[] = {
      MEMBER(AIController, useDebugLog),
      MEMBER(AIController, battleConditionBasisAnchorInfos),
      MEMBER(AIController, RepulsiveBodyColliderForTracing),
      // for trees, which read these by name
      MEMBER(AIController, IsInitialized),
      MEMBER(AIController, IsForceMoveToLeader),
      MEMBER(AIController, HasStartPatternEvent),
      MEMBER(AIController, HasEndPatternEvent),
      MEMBER(AIController, requestCurrentBattlePhaseFinished),
      MEMBER(AIController, targetBodyColliderFindCycleTime),
      MEMBER(AIController, recognizeMaxDistance),
      MEMBER(AIController, recognizeDistanceIgnoreAngle),
      MEMBER(AIController, recognizeAngle),
      MEMBER(AIController, recognizeMinHeight),
      MEMBER(AIController, recognizeMaxHeight),
      MEMBER(AIController, NetworkPhaseIndex),
      MEMBER(AIController, NetworkPhaseAge),
      MEMBER(AIController, NetworkPatternId),
      MEMBER(AIController, NetworkPatternSkillCount),
      MEMBER(AIController, NetworkPatternUpdateCount),
      MEMBER(AIController, NetworkPatternAge),
  };
  return {fields};
}

void AIController::OnCreated() {
  constexpr float kWindow = 30;  // seconds
  tracingTimeBuffer_.emplace(kWindow);
  takenDamageBuffer_.emplace(kWindow);
  // One window for each damage area, beside the single one above that takes the sum of all areas.
  takenDamageBuffers_.assign(kDamageAreas, CircularBufferDuringInterval(kWindow));
  SetTracingLayer("Enemy");
  behaviourTreeOwner_ = Host()->Get<BehaviourTreeOwner>();
  if (!behaviourTreeOwner_) throw std::logic_error("AIController needs a BehaviorTree component");
  SetEnabled(behaviourTreeOwner_, false);  // until the controller is on
}

void AIController::OnEnabled() {
  MakeNavigationAgent();
  Log("OnEnable");
  StartBehavior();
}

void AIController::OnDisabled() {
  isNavigationMode_ = false;
  Log("OnDisable");
  StopMoving();
  if (HasFighter()) {
    // Has to come before the run loop flag is cleared; otherwise a run whose motion hasn't started
    // yet would get no SkillEnd.
    if (IsSkillExecuting() || isRunLoopExecuting_) Owner->Animation->SetAnimatorTrigger(kSkillEnd, true);
    isRunLoopExecuting_ = false;
    StopAllAttacks();
  }
  StopBehavior();
}

void AIController::StartBehavior() { SetEnabled(behaviourTreeOwner_, true); }
void AIController::StopBehavior() {
  SetEnabled(behaviourTreeOwner_, false);
  if (Owner && Owner->StateManager) Owner->StateManager->Transition(Tolvane::FSM::StateType::Idle);
}

// Can be called again: phase, patterns and statistics start over, while the hate list and the dice
// table are made only at the first call and keep the owner they were given then.
void AIController::Initialize() {
  CompanionMode = AI::CompanionMode::Attack;
  ResetThreat(AIThreatType::All);
  ResetBuffers(ClearStatisticsFlag::All);
  if (!hateList_) hateList_.emplace(Owner);
  if (!skillDiceTable_) skillDiceTable_.emplace(Owner);
  SetBaseUpdateInterval(baseUpdateInterval_);
  if (Owner && Owner->Battle) Owner->Battle->SetCenterTransform(FindBattleConditionAnchorTransform("Center"));
  CurrentBattlePhase = nullptr;
  prevPattern_ = currentPattern_ = nullptr;
  // A controller that is off gets its agent in OnEnabled instead.
  if (IsActiveAndEnabled()) MakeNavigationAgent();
  // Follows the clearing of phase and patterns above, so that the setup starts from none.
  // IsInitialized is set last, for readers that wait for a finished setup.
  InitializeBattlePhase();
  IsInitialized = true;
}

void AIController::SetBaseUpdateInterval(float seconds) {
  // Kept in a field as well, so that Initialize can hand the same interval to the tree again.
  baseUpdateInterval_ = seconds;
  if (behaviourTreeOwner_) behaviourTreeOwner_->updateInterval = seconds;
}

void AIController::ReevaluateUpdate() {
  // The tree is told to reset only if the current pattern has been updated before; the tracing
  // error is cleared in either case.
  if (CurrentPatternUpdateCount != 0 && behaviourTreeOwner_) behaviourTreeOwner_->Set("NeedResetUpdate", true);
  tracingError_ = AI::TracingError::None;
}

bool AIController::HasFighter() const { return Owner && Owner->Battle && Owner->Movement && Owner->Animation; }
bool AIController::IsBoss() const { return Owner && Owner->IsBoss(); }
// Without an owner it counts as blue, which also decides the layer that OnControllerCollision
// looks for.
CharacterTeam AIController::characterTeam() const { return Owner ? Owner->characterTeam : CharacterTeam::BlueTeam; }
Ref<Character> AIController::ParentCharacter() const { return Owner ? Owner->ParentCharacter : nullptr; }
void AIController::SetParentCharacter(const Ref<Character>& parent) {
  if (Owner) Owner->ParentCharacter = parent;
}
Ref<SceneObject> AIController::CenterTransform() const {
  return Owner && Owner->Battle ? Owner->Battle->CenterTransform() : Host();
}

bool AIController::IsIdle() const { return Owner && Owner->Is(MotionCount::Idle); }
bool AIController::IsSkillExecuting() const {
  // An ordinary attack counts too, so commands and run loops that ask here wait for both motions.
  return Owner && (Owner->Is(MotionCount::Skill) || Owner->Is(MotionCount::Attack));
}
void AIController::StartIdle() {
  if (Owner && Owner->Battle) Owner->Battle->StartIdle();
}

void AIController::Update() {
  const IngameManager* battle = Level::IngameManager();
  if (!Global::IsInGame() || !battle || !battle->IsInBattle()) return;
  remainTauntedTime_ = std::max(0.0f, remainTauntedTime_ - Time().delta);
  CheckSelfControl();
  CheckRunLoopEnd();
  if (CurrentBattlePhase) {
    // Advanced before the check for a phase change, so that the check sees this frame's time
    // included.
    CurrentBattlePhase->ElapsedTime += Time().delta;
    ReportState();
    CheckBattlePhaseChanged();
  }
  currentPatternAge_ += Time().delta;
  UpdatePatternEventCommands();
  UpdateBattle();
}

void AIController::UpdateBattle() {
  // Only the side with authority drives attacks. Past the checks below, a character with a target
  // goes on with its combo, and one that has lost its target breaks off an attack in progress.
  if (!HasFighter() || !Owner->HasAuthority() || Owner->IsReleasedCharacter) return;
  const CharacterBattle& state = *Owner->Battle;
  if (state.IsDeathState || state.IsMoribundState || state.IsAutoReviveState || Owner->Is(MotionCount::Groggy) ||
      Owner->Is(MotionCount::KnockBack)) {
    return;
  }
  if (TargetCharacter()) {
    UpdateComboAttack();
  } else if (Owner->Is(MotionCount::Attack)) {
    StopAllAttacks();
  }
}

void AIController::FixedUpdate() {
  if (!Owner) return;
  float sum = 0;
  for (std::size_t area = 0; area < kDamageAreas; ++area) {
    takenDamageBuffers_[area].Push(takenDamages_[area]);
    sum += takenDamages_[area];
  }
  takenDamageBuffer_->Push(sum);
  // A step adds its own length while tracing and 0 otherwise, so the window is fed with seconds
  // spent tracing.
  tracingTimeBuffer_->Push(IsTracing() ? Time().fixedStep : 0);
}

bool AIController::IsReporting() const {
  return Owner && Owner->NetworkSceneObject && Owner->NetworkSceneObject->HasAuthority() &&
         (Owner->characterClass == CharacterClass::Monster || Owner->isBot);
}

void AIController::ReportState() {
  sinceReport_ += Time().delta;
  // The timer runs on while this side isn't reporting, so one that gains authority after more than
  // three seconds reports at the next call.
  if (sinceReport_ <= kReportInterval || !IsReporting()) return;
  if (const auto network = Owner->NetworkSceneObject->NetworkSceneCharacter()) network->SendAIPhasePhtternInfo();
  // Reset even if there was no network character to send through; the next attempt is then a full
  // interval away.
  sinceReport_ = 0;
}

// Run loops: the character runs until it has passed its target's old place, or into something.

void AIController::BeginRunLoop() {
  const Ref<Character> target = TargetCharacter();
  if (!HasFighter() || !target) return;
  Owner->Animation->SetAnimatorBool(kRun, true, true);
  isRunLoopExecuting_ = true;
  prevRunPos_ = Flat(Owner->Host()->Position());
  // Fixed at the start, from flattened positions: a target 10 away gives a threshold of 12, so the
  // run carries on past its old place. Later moves of the target don't change it.
  runLoopDistanceThreshold_ = Distance(prevRunPos_, Flat(target->Host()->Position())) * kRunLoopDistanceRatio;
  runLoopTime_ = runLoopDistance_ = 0;
}

void AIController::CheckRunLoopEnd() {
  if (!isRunLoopExecuting_ || !HasFighter()) return;
  const Vector3 position = Flat(Owner->Host()->Position());
  runLoopTime_ += Time().delta;
  // Sums the path covered frame by frame, not the straight line from the start, so a detour uses
  // up the threshold sooner.
  runLoopDistance_ += Distance(prevRunPos_, position);
  prevRunPos_ = position;
  // Its motion takes the order, and may be broken off by a blow.
  const bool isOver = !Owner->Animation->GetAnimatorBool(kRun) && !IsSkillExecuting();
  // The time and distance limits end a run whose motion doesn't finish by itself, for example one
  // that is stuck and covers no ground.
  if (isOver || runLoopTime_ > kRunLoopTimeThreshold || runLoopDistance_ > runLoopDistanceThreshold_) EndRunLoop();
}

void AIController::EndRunLoop() {
  // There is no check here: the caller must make sure that the owner and its animation exist, as
  // CheckRunLoopEnd does with HasFighter.
  Owner->Animation->SetAnimatorBool(kSkillEnd, true, true);
  isRunLoopExecuting_ = false;
}

void AIController::OnControllerCollision(const Ref<SceneObject>& hitObject) {
  // Hits count only once the run's motion is playing; one between the order and the motion is
  // ignored.
  if (!isRunLoopExecuting_ || !IsSkillExecuting() || !hitObject) return;
  const bool isBlue = characterTeam() == CharacterTeam::BlueTeam;
  const std::string_view layer = LayerName(hitObject->Layer());
  if (layer == (isBlue ? "EnemyBody" : "FriendBody")) {
    // A body of the other side ends the run only if it belongs to the current target, so the
    // character runs on past bystanders. A fracture or a wall ends it in any case.
    if (hitObject->GetAbove<Character>() != TargetCharacter()) return;
  } else if (layer != "Fracture" && layer != "Wall") {
    return;
  }
  EndRunLoop();
}

void AIController::SetSelfControlTime(float seconds) {
  selfControlTimeTerm_ = selfControlTime_ = seconds;
  selfControlPeriodTime_ = 0;
}

void AIController::CheckSelfControl() {
  selfControlTime_ -= Time().delta;
  // Adding the term instead of restarting from it keeps the overshoot: with a term of 5, 0.1 left
  // and a frame of 0.3, the timer goes to -0.2 and then to 4.8.
  if (selfControlTime_ <= 0) selfControlTime_ += selfControlTimeTerm_;
  // Unlike the timer above this one doesn't start over with each term; it counts on until
  // SetSelfControlTime is called.
  selfControlPeriodTime_ += Time().delta;
}

void AIController::Log(std::string_view event) const {
  if (!useDebugLog || !Global::LogManager()) return;
  const IngameManager* battle = Level::IngameManager();
  // The time is put in front only during a battle, so a line reads "CharacterAI[Name] [12.50]
  // OnEnable" there and has no time elsewhere.
  const std::string time =
      battle && battle->IsInBattle() ? fmt::format("[{:.2f}] ", battle->BattleElapsedTime) : std::string();
  Global::LogManager()->AddLog(LOG_TYPE::AI, fmt::format("CharacterAI[{}] {}{}", Host()->Name(), time, event));
}

}  // namespace AI
