/*
 * Runs a character's life as a component and its passage between display out of game and battle.
 * Lifecycle hooks go through TellModules to the four modules made in the constructor; Update and
 * LateUpdate then run the state machine, and Update the buffs. OnCreated supplies the status and
 * buff managers that later calls read, so it has to come before enabling or updating. The
 * Initialize and Finalize methods reset counters, look up the AI controller and build or remove
 * the UI. After OnDestroyed the module pointers are null, although modules_ still owns the
 * objects.
 */
#include "battle/character/Character.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/character/StateManager.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Time.h"

#include <fmt/format.h>

// The lambda deduces the module's class from the member pointer, puts the object into modules_ and
// leaves a plain pointer in the member. The order of the add calls is the order in which
// TellModules reaches the modules: movement, battle, animation, part.
Character::Character() : StateManager(std::make_unique<Tolvane::FSM::StateManager>()) {
  const auto add = [this]<class Module>(Module*& module) {
    auto made = std::make_unique<Module>();
    module = made.get();
    modules_.push_back(std::move(made));
  };
  add(Movement);
  add(Battle);
  add(Animation);
  add(Part);
}

Character::~Character() = default;

ComponentParts Character::Parts() {
  static constexpr Member fields[] =
      MEMBERS(Character, Movement, Battle, Animation, Part, characterTeam, characterClass, hitEffectScale, circleShadow,
              baseAttackMotionSpeed, baseMovingMotionSpeed);
  static constexpr NamedOperation operations[] = {
      OPERATION(Character, OnAnimationEvent), OPERATION(Character, OnAnimationEvent1Int),
      OPERATION(Character, OnAnimationEvent1Float), OPERATION(Character, OnAnimationEvent1String)};
  return {fields, operations};
}

void Character::LogStep(std::string_view step) const {
  if (!useDebugLog || !Global::LogManager()) return;
  Global::LogManager()->AddLog(LOG_TYPE::CHARACTER, fmt::format("Character[ {} ].{}()", Host()->Name(), step));
}

void Character::OnCreated() {
  ResetStatus();
  // Every module gets its owner before the first OnCreated hook runs, so a module can already
  // reach the others through it there.
  TellModules(&CharacterModule::SetOwner, this);
  LogStep("OnCreated");
  TellModules(&CharacterModule::OnCreated);
  ResourcePath.clear();
  StateManager->Init(*this);
}

std::shared_ptr<Tolvane::Status::StatusManager> Character::MakeStatusManager() const {
  return std::make_shared<Tolvane::Status::StatusManager>();
}

// MakeStatusManager is virtual, so this runs from OnCreated and not from the constructor, where an
// override would not be reached yet. The old managers are only let go: another body that shares
// them keeps them alive.
void Character::ResetStatus() {
  StatusManager = MakeStatusManager();
  NewBuffManager = std::make_shared<Tolvane::NewBuff::BuffManager>();
  NewBuffManager->Init(this);
}

// Mana regenerates in battles, for as long as the character is switched on.
void Character::StartMana() {
  // Stopping first keeps a repeated call from running two regenerations at once.
  mana_.Stop();
  if (Global::IsInGame() && Host()->IsActiveInScene()) mana_ = StartTask(this, Tolvane::Status::UpdateMana(this));
}

void Character::OnEnabled() {
  ResetMotionStates();
  LogStep("OnEnabled");
  TellModules(&CharacterModule::OnEnabled);
  StartMana();
}

void Character::OnStarted() {
  LogStep("OnStarted");
  TellModules(&CharacterModule::OnStarted);
  ResetMotionStates();
}

// The animator's speed is set before the timers count down. If 0.01 s of a time stop is left and
// the frame takes 0.016 s, this frame still gets speed 0; the timer then reaches 0, and the next
// Update restores the speed.
void Character::Update() {
  const float delta = Time().delta;
  TellModules(&CharacterModule::Update, delta);
  UpdateAnimatorSpeed();
  UpdateTimeStop();
  UpdateStiffenEffect();
  UpdateScaleFactor();
  StateManager->Update(delta);
  NewBuffManager->Update(delta);
}

void Character::LateUpdate() {
  const float delta = Time().delta;
  TellModules(&CharacterModule::LateUpdate, delta);
  StateManager->LateUpdate(delta);
  // Recorded after the modules and states have had their late update, so a step they make there is
  // already included.
  Movement->PrevPosition = Host()->Position();
  UpdateBoneShake();
}

void Character::FixedUpdate() {
  TellModules(&CharacterModule::FixedUpdate);
  StateManager->FixedUpdate(Time().fixedStep);
}

void Character::OnControllerColliderHit(const ControllerHit& hit) {
  // Movement is null once OnDestroyed has run; a contact that arrives later is dropped.
  if (Movement) Movement->OnControllerColliderHit(hit);
}

void Character::OnDisabled() {
  Animation->DiableHeadLook(false);
  Animation->DiableHeadLookMonster(false);
  LogStep("OnDisabled");
  TellModules(&CharacterModule::OnDisabled);
}

// The order matters: handlers are disconnected while the module pointers still work, and the tasks
// stop before the modules are destroyed. The pointers are cleared last, so a module's Destroy can
// still reach its siblings.
void Character::OnDestroyed() {
  CharacterBase::OnDestroyed();
  LogStep("OnDestroyed");
  DeathCutscenePlayCoroutine.Stop();
  startMetamorphosis_.Stop();
  DestroyUI();
  TellModules(&CharacterModule::Destroy);
  if (IngameManager* battle = Level::IngameManager()) battle->RemoveCharacterFromList(this);
  // The memory stays until the end of the frame, for a module whose own code has ended its character.
  Movement = nullptr;
  Battle = nullptr;
  Animation = nullptr;
  Part = nullptr;
}

// Looks the controller up again on each call and leaves it switched off, so whoever wants the AI
// to act must enable it afterwards. AiController becomes null if there is none.
void Character::FindAiController() {
  AiController = Host()->Get<AI::AIController>();
  if (AiController) SetEnabled(AiController, false);
}

void Character::InitializeForOutgame() {
  LogStep("InitializeForOutgame");
  CancelDisableCharacter();
  TellModules(&CharacterModule::InitializeForOutgame);
  DeadCullDistance = CullDistance = 0;
  HitCount = 0;
  FindAiController();
  if (AiController) AiController->Owner = this;
  if (Animation->BaseAnimator) Animation->BaseAnimator->culling = Animator::Culling::AlwaysAnimate;
  Show(true);
}

void Character::FinalizeForOutgame() {
  LogStep("FinalizeForOutgame");
  DeadCullDistance = CullDistance = 0;
  HitCount = 0;
  TellModules(&CharacterModule::FinalizeForOutgame);
  Show(true);
}

void Character::InitializeForIngame() {
  LogStep("InitializeForIngame");
  CancelDisableCharacter();
  AccumulatedSummonCount = 0;
  IsSummonedCharacter = false;
  tally = {};
  DeadCullDistance = CullDistance = 0;
  CreateUI();
  FindAiController();
  if (AiController) {
    AiController->Owner = this;
  } else {
    // A missing controller is only logged; the rest of the setup still runs.
    LogError("AI Conroller does not exist.");
  }
  HitCount = 0;
  // The animator and the parts are prepared before the modules get their InitializeForIngame, and
  // IsInitialized is set only after all of them have had it.
  Preload();
  TellModules(&CharacterModule::InitializeForIngame);
  IsInitialized = true;
  Show(true);
}

void Character::Preload() {
  const Ref<CharacterRoot> root = Animation->CharacterRoot;
  // Without a root the parts and material effectors are not set up either.
  if (!root) return;
  Animation->InitializeBaseAnimator();
  root->SetAnimatorController(Global::IsInGame());
  ResetMotionStates();  // those of a new controller don't know their character yet
  root->Preload();
  root->owner = this;
  Part->InitializeParts(0);
  Part->InitializeMaterialEffectors();
}

void Character::FinalizeForGameOver() {
  // The buffs end first, while the modules and the UI they may touch are still there.
  NewBuffManager->Destory();
  LogStep("FinalizeForGameOver");
  TellModules(&CharacterModule::FinalizeForGameOver);
  DestroyUI();
  HitCount = 0;
  SetEnabled(Host()->Get<PlayerController>(), false);
  FindAiController();
}

void Character::FinalizeForIngame() {
  LogStep("FinalizeForIngame");
  TellModules(&CharacterModule::FinalizeForIngame);
  DestroyUI();
  SetTargetCharacter(nullptr);
  ParentCharacter = nullptr;
  AccumulatedSummonCount = 0;
  HitCount = 0;
  FindAiController();
  Show(true);
}

void Character::InitAnimatorControllerPath(const TBL::CharacterTable::Character& row) {
  if (Animation->CharacterRoot) Animation->CharacterRoot->InitControllerPath(row);
}

// In a raid a dead body soon disappears from afar.
void Character::InvokeDisableCharacter() {
  if (!Global::IsInGame() || !CurrentIngameSetting().IsRaid()) return;
  disabling_.Stop();
  // The character is a parameter and not a capture: a coroutine copies its parameters into its
  // frame, while the captures would die with this temporary lambda. After ten seconds the Ref is
  // tested, since the character may be gone by then.
  disabling_ = StartTask(this, [](Ref<Character> self) -> Task {
    co_await Seconds(10);
    if (self) self->DeadCullDistance = 10;
  }(this));
}

// A character without a network object is decided about locally.
bool Character::HasAuthority() const { return !NetworkSceneObject || NetworkSceneObject->HasAuthority(); }
Ref<NetworkSceneCharacter> Character::Sender() const {
  return NetworkSceneObject && HasAuthority() ? NetworkSceneObject->NetworkSceneCharacter() : nullptr;
}
// Health below 1 counts as dead even while IsDeathState is not set. Without a battle module, as
// after OnDestroyed, the answer is false.
bool Character::IsDead() const { return Battle && (Battle->IsDeathState || Battle->HealthPoint() < 1); }

bool Character::IsAbleTargetting() const {
  if (IsDead() || (Battle && (Battle->IsMoribundState || Battle->IsTargetDisableState()))) return false;
  return !isWaveMonster || isWaveMonsterInitOk;
}

static bool IsReplicated(const Character& character) {
  return character.NetworkSceneObject && character.NetworkSceneObject->NetworkSceneCharacter();
}

// The status manager is asked only on a client that decides about a replicated attacker or about
// this replicated character. On other clients, and where neither is replicated, the result is
// false.
bool Character::IsResistStun(const Ref<Character>& attacker) const {
  const bool attackerIsOurs = attacker && IsReplicated(*attacker) && attacker->HasAuthority();
  return (attackerIsOurs || (IsReplicated(*this) && HasAuthority())) && StatusManager->IsResistStun();
}

// A radius of 0.5 at scale factor 2 gives 1. Without a movement module the radius counts as 1.
float Character::Boundary() const { return (Movement ? Movement->Radius() : 1) * scaleFactor_; }

// Follows the chain of original bodies to its first one. The reference points into that character,
// so it must not outlive it.
const std::string& Character::OriginalDisplayName() const {
  return OriginalCharacter ? OriginalCharacter->OriginalDisplayName() : displayName;
}

void Character::SetTargetCharacter(const Ref<Character>& target) {
  // While the target is held, a request is dropped and not queued; that includes clearing the
  // target with null.
  if (target == targetCharacter_ || Battle->RemainTargetFixTime > 0) return;
  if (useDebugLog && Global::LogManager()) {
    const auto nameOf = [](const Ref<Character>& who) { return who ? who->Host()->Name() : "null"; };
    Global::LogManager()->AddLog(LOG_TYPE::CHARACTER,
                                 fmt::format("Character[ {} ].TargetCharacter: {} -> {}", Host()->Name(),
                                             nameOf(targetCharacter_), nameOf(target)));
  }
  // Stored before the send, because SendCharacterTarget is given no target of its own.
  targetCharacter_ = target;
  if (IsReplicated(*this) && HasAuthority()) NetworkSceneObject->NetworkSceneCharacter()->SendCharacterTarget();
  SetCameraTargetCharacter(target);
}

void Character::SetCameraTargetCharacter(const Ref<Character>& target) {
  if (target == cameraTargetCharacter_) return;
  cameraTargetCharacter_ = target;
  IngameManager* battle = Level::IngameManager();
  // Only the local player's character affects the camera; others just remember their target.
  if (battle && battle->IsInBattle() && battle->PlayerCharacter == Ref<Character>(this)) {
    battle->SetPlayerCameraViewTarget(nullptr, 0);
  }
}

Ref<Character> Character::AggroTarget() const { return AiController ? AiController->AggroTarget() : nullptr; }
void Character::SetAggroTarget(const Ref<Character>& target) {
  if (AiController) AiController->SetAggroTarget(target);
}

void Character::Show(bool show) {
  // Renderers are touched only on a real change, so one added later keeps its own state until the
  // next change.
  if (show == isShow) return;
  isShow = show;
  for (const Ref<Component>& renderer : Renderers) SetActive(renderer, show);
}
