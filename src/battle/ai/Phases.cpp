/*
 * Leads the fight from phase to phase. InitializeBattlePhase comes first: it numbers the phases,
 * binds their attacks and skills and resolves their successors. CheckBattlePhaseChanged only notes
 * that a change is due; UpdateBattlePhase carries it out, leaving the old phase and starting the
 * coroutine EnterPhase, which chooses the first pattern, waits for a cut-scene and then applies
 * buffs, colour and cool-down times. The pending index and result link the two steps, and
 * phaseEntry_ lets a newer entry stop an older one. Other clients follow through
 * OnPhaseChangedFromNetwork, and OnHostChanged resumes a running phase.
 */
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "core/ResourceManager.h"
#include "core/util/Debug.h"
#include "core/util/Utility.h"
#include "engine/Time.h"
#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorController.h"
#include "engine/behaviour/BehaviourTreeOwner.h"

// Which phase of its fight the character is in, and what a phase brings with it.

namespace AI {

// Needs a bound skill; BindPhase tests the pointer before it asks.
AIUseSkillType PhaseSkill::SkillAttributeType() const { return Skill->Info->AIUseSkillType(); }
bool PhaseSkill::isOneTimeSkill() const { return Skill->Info->IsOneTimeSkill(); }

// A skill that reaches this far is none for near attacks.
static constexpr float kNearAttackMaxDistance = 17;

void AIController::BindPhase(BattlePhase& phase) const {
  if (!HasFighter()) return;
  // Starts from the default on each call, so binding twice doesn't scale the distance twice.
  phase.nearAttackDistance = BattlePhase::DEFAULT_NEAR_ATTACK_DISTANCE;
  const auto bind = [this](PhaseAttack& attack) {
    // The pointer may stay null when no attack has this trigger name, so users of it test it
    // first.
    attack.Attack = Owner->Battle->FindAttack(attack.attackTriggerName);
  };
  for (auto* step :
       {&phase.leftFootStepAttack, &phase.rightFootStepAttack, &phase.leftHandStepAttack, &phase.rightHandStepAttack}) {
    if (*step) bind(**step);
  }
  std::ranges::for_each(phase.phaseAttacks, bind);
  for (PhaseSkill& skill : phase.phaseSkills) {
    skill.Skill = Owner->Battle->FindSkill(skill.skillTriggerName);
    if (!skill.Skill || skill.choiceWeight <= 0 || skill.SkillAttributeType() != AIUseSkillType::SkillNearAttack) {
      continue;
    }
    const float reach = skill.Skill->Info->validMaxDistance;
    if (reach >= kNearAttackMaxDistance) continue;
    // The longest reach counts, plus the character's own radius. With a reach of 4, a radius of 1
    // and a scale of 2 the result is 10, provided the default is below 5. The scale applies to the
    // default too.
    phase.nearAttackDistance = std::max(phase.nearAttackDistance, reach + Owner->Movement->Radius());
  }
  phase.nearAttackDistance *= Owner->ScaleFactor();
}

// Leaves no phase current; SelectFirstBattlePhase begins the first one. The index must equal the
// position in battlePhases, since UpdateBattlePhase and the network use it to find the phase.
void AIController::InitializeBattlePhase() {
  CurrentBattlePhase = nullptr;
  for (std::size_t i = 0; i < battlePhases.size(); ++i) {
    BattlePhase& phase = *battlePhases[i];
    phase.index = static_cast<int>(i);
    phase.phaseCutScenePlayCount = 0;
    BindPhase(phase);
    // NextPhase is locked before use, so it doesn't own its phase and two phases that name each
    // other don't keep each other alive.
    auto& result = phase.aiBattlePhaseTransition.result;
    const std::string name = ToLower(result.nextPhaseName);
    if (name == "next") {
      // "next" in the last phase and "previous" in the first set nothing. Without a successor
      // UpdateBattlePhase logs an error and goes to the first phase.
      if (i + 1 < battlePhases.size()) result.NextPhase = battlePhases[i + 1];
    } else if (name == "previous" || name == "prev") {
      if (i > 0) result.NextPhase = battlePhases[i - 1];
    } else {
      // The given name is used here, not the lowered one, since FindBattlePhase compares the case
      // too.
      result.NextPhase = FindBattlePhase(result.nextPhaseName);
    }
  }
}

std::shared_ptr<BattlePhase> AIController::FindBattlePhase(std::string_view phaseName) const {
  // Of several phases with the same name the first is found.
  const auto found = std::ranges::find(battlePhases, phaseName, [](const auto& phase) { return phase->phaseName; });
  return found == battlePhases.end() ? nullptr : *found;
}

Ref<SceneObject> AIController::FindBattleConditionAnchorTransform(std::string_view basisAnchorName) const {
  for (const auto& info : battleConditionBasisAnchorInfos) {
    if (info.basisAnchorName == basisAnchorName) return info.basisAnchorTransform;
  }
  return nullptr;
}

Task AIController::SelectFirstBattlePhase(bool playPhaseCutscene) {
  if (battlePhases.empty()) co_return;
  // Set before the entry, because AnalyzePattern chooses from the current phase.
  CurrentBattlePhase = battlePhases.front();
  co_await EnterPhase(CurrentBattlePhase, false, playPhaseCutscene);
}

// The tree carries the change out when it comes by.
void AIController::CheckBattlePhaseChanged() {
  // -1 means that no change is pending. The update count is 0 right after a pattern was applied,
  // so a phase isn't left before its pattern has been analysed once more, nor while event commands
  // are waiting.
  if (!CurrentBattlePhase || nextPhaseIndex_ != -1 || !IsPatternEventCommandsFinished() ||
      CurrentPatternUpdateCount == 0 || !CurrentBattlePhase->aiBattlePhaseTransition.checker.Check()) {
    return;
  }
  // A copy, because UpdateBattlePhase drops the current phase before it reads the result.
  phaseResult_ = CurrentBattlePhase->aiBattlePhaseTransition.result;
  const auto next = phaseResult_->NextPhase.lock();
  // The 0 only marks a change as pending when there is no successor; the copied result decides
  // where it leads.
  nextPhaseIndex_ = next ? next->index : 0;
  HasEndPatternEvent = true;
  ReevaluateUpdate();
}

// Returns whether a change was carried out. The old phase is left before the new one is chosen, so
// its buffs are gone before new ones are added.
bool AIController::UpdateBattlePhase() {
  if (nextPhaseIndex_ == -1) return false;
  if (CurrentBattlePhase) CurrentBattlePhase->OnExit(Owner.Get());
  CurrentBattlePhase = nullptr;
  std::shared_ptr<BattlePhase> next;
  if (phaseResult_) {
    next = phaseResult_->NextPhase.lock();
    if (!next) {
      const std::string& name = phaseResult_->nextPhaseName;
      Debug::LogError(name.empty() ? "NextPhaseName is not assigned." : name + " does not exist.");
    } else if (HasFighter() && !phaseResult_->transitionTriggerName.empty()) {
      Owner->Animation->SetAnimatorTrigger(phaseResult_->transitionTriggerNameHash, true);
    }
  } else if (static_cast<std::size_t>(nextPhaseIndex_) < battlePhases.size()) {
    next = battlePhases[static_cast<std::size_t>(nextPhaseIndex_)];
  }
  if (!next && !battlePhases.empty()) next = battlePhases.front();
  // Cleared before the entry, so that the new phase starts with no change or finish request
  // pending.
  nextPhaseIndex_ = -1;
  phaseResult_.reset();
  requestCurrentBattlePhaseFinished = false;

  if (!Owner || !Owner->NetworkSceneObject) {
    Enter(next, false);
  } else if (!IsReporting()) {
    // A controller that doesn't report only notes the phase: no pattern, cut-scene or buffs are
    // started from here.
    CurrentBattlePhase = next;
  } else {
    // SendAIPhaseChanged isn't given the phase, so the new one has to be current before the call.
    CurrentBattlePhase = next;
    if (const auto network = Owner->NetworkSceneObject->NetworkSceneCharacter()) network->SendAIPhaseChanged();
    Enter(next, false);
  }
  return true;
}

// On the root object: the entry goes on while the controller is off.
void AIController::Enter(const std::shared_ptr<BattlePhase>& phase, bool fromNetwork) {
  // Without a phase, the current one is cleared and no entry is started.
  CurrentBattlePhase = phase;
  if (phase) Global::StartCoroutine(EnterPhase(phase, fromNetwork, true));
}

// Takes effect at once instead of waiting for the tree. An index of -1 changes nothing.
void AIController::ForceChangePhase(int index) {
  nextPhaseIndex_ = index;
  UpdateBattlePhase();
}

// Nobody tells of the end of a phase: what it gave its character is taken off this client's copy here.
void AIController::OnPhaseChangedFromNetwork() {
  // Whoever has the authority decides the phases itself, and only monsters and bots follow them at
  // all.
  if (!Owner || Owner->HasAuthority() || (Owner->characterClass != CharacterClass::Monster && !Owner->isBot)) return;
  const auto index = static_cast<std::size_t>(NetworkPhaseIndex);
  // An index of -1 becomes huge in the cast and is turned away here as well.
  if (index >= battlePhases.size()) return;
  if (CurrentBattlePhase) CurrentBattlePhase->OnExit(Owner.Get());
  Enter(battlePhases[index], true);
}

static bool PlaysRun(const Animator& animator) {
  const Ref<AnimatorController> controller = animator.Controller();
  if (!controller) return false;
  // The playing state is found by its path, and one clip named "run" in any case is enough.
  const auto node = std::ranges::find(controller->nodes, animator.CurrentState().path, &AnimatorController::Node::path);
  return node != controller->nodes.end() &&
         std::ranges::any_of(node->clips, [](const auto& blended) { return ToLower(blended.clip->name) == "run"; });
}

// Takes over a phase that is already running. It isn't entered again, so the cut-scene, message
// and buffs don't come a second time, and its age continues from the network value.
void AIController::OnHostChanged() {
  if (!HasFighter() || !Owner->HasAuthority() || (Owner->characterClass != CharacterClass::Monster && !Owner->isBot)) {
    return;
  }
  if (const Ref<Animator>& animator = Owner->Animation->BaseAnimator) {
    if (PlaysRun(*animator)) Owner->Animation->SetAnimatorTrigger(NameHash("SkillEnd"), true);
    constexpr std::int32_t kGroggyLoop = NameHash("IsGroggyLoopState");
    const bool isGroggy = Owner->Battle->IsGroggyLoopState();
    // Brings the animator in line with the fighter's actual state, and only where they differ.
    if (animator->GetBool(kGroggyLoop) != isGroggy) Owner->Animation->SetAnimatorBool(kGroggyLoop, isGroggy, false);
  }
  // If no phase has been reported yet, the first one is taken.
  if (NetworkPhaseIndex == -1) NetworkPhaseIndex = 0;
  const auto index = static_cast<std::size_t>(NetworkPhaseIndex);
  if (index >= battlePhases.size()) return;
  CurrentBattlePhase = battlePhases[index];
  CurrentBattlePhase->ElapsedTime = NetworkPhaseAge;
  const auto& patterns = CurrentBattlePhase->Patterns;
  // An unknown pattern falls back to the phase's first; in a phase without patterns it stays null.
  auto pattern = NetworkPatternId == -1 ? nullptr : GetPattern(NetworkPatternId);
  if (!pattern && !patterns.empty()) pattern = patterns.front();
  ApplyPatternFromNetwork(pattern);
  for (PhaseAttack& attack : CurrentBattlePhase->phaseAttacks) {
    // Remaining cool-down times aren't taken over: attacks and skills are ready at once.
    if (attack.Attack) attack.Attack->RemainCoolTime = 0;
  }
  for (PhaseSkill& skill : CurrentBattlePhase->phaseSkills) {
    if (skill.Skill) skill.Skill->RemainCoolTime = 0;
  }
}

Color BattlePhase::GetBattleTimeColor(BattleTimeColor battleTimeColor) {
  static constexpr Color colors[] = {
      {1, 1, 1, 1}, {1, 0.64f, 0, 1}, {1, 0, 0, 1}, {1, 1, 0, 1},          {1, 0.92156863f, 0.015686275f, 1},
      {0, 1, 0, 1}, {0, 1, 1, 1},     {1, 0, 1, 1}, {0.5f, 0.5f, 0.5f, 1}, {0, 0, 0, 1}};
  const auto place = static_cast<std::size_t>(battleTimeColor);
  // A value outside the table gives the first colour, white.
  return colors[place < std::size(colors) ? place : 0];
}

static void ColorBattleTime(BattleTimeColor color) {
  const Ref<BattlePage>& page = CurrentIngameSetting().IngameBattlePage;
  if (Global::IsInGame() && page) page->SetBattleTimeColor(BattlePhase::GetBattleTimeColor(color));
}

// Hands RemoveBuff the same infos that ApplyEntryEffects adds, even if the entry added none
// because no cut-scene was due. The colour is reset without an owner too, but only by a phase that
// set one.
void BattlePhase::OnExit(Character* owner) const {
  if (owner && owner->NewBuffManager) {
    for (const auto* infos : {&phaseBuffInfos, &phaseDebuffInfos}) {
      for (const auto& info : *infos) owner->NewBuffManager->RemoveBuff(info);
    }
  }
  if (battleTimeColor != BattleTimeColor::None) ColorBattleTime(BattleTimeColor::Default);
}

static void TellWarning(Character& owner, const std::string& message) {
  if (message.empty()) return;
  const Ref<NetworkSceneObject>& network = owner.NetworkSceneObject;
  // Only the side with authority sends the message on; the notice itself is added on each side
  // that gets here.
  if (network && network->HasAuthority() && network->NetworkSceneCharacter()) {
    network->NetworkSceneCharacter()->SendCharacterWarningMessage(message, true);
  }
  owner.AddNoticeMessageText(message);
}

// Its steps strike as the phase says, and its skills have to cool down first.
static void ApplyAttacks(BattlePhase& phase, Character& owner) {
  CharacterMovement& movement = *owner.Movement;
  const std::pair<std::optional<PhaseAttack>*, FootStepEffect*> steps[] = {
      {&phase.leftFootStepAttack, &movement.leftFootStepEffect},
      {&phase.rightFootStepAttack, &movement.rightFootStepEffect},
      {&phase.leftHandStepAttack, &movement.leftHandStepEffect},
      {&phase.rightHandStepAttack, &movement.rightHandStepEffect}};
  for (const auto& [attack, effect] : steps) {
    // An attack that wasn't found leaves the movement's present trigger in place.
    if (*attack && (*attack)->Attack) effect->attackTriggerName = (*attack)->attackTriggerName;
  }
  for (PhaseSkill& skill : phase.phaseSkills) {
    // A skill without a cool-down time keeps whatever remains of it.
    if (skill.Skill && skill.Skill->Info->coolTime > 0) skill.Skill->RemainCoolTime = skill.Skill->Info->coolTime;
  }
}

static void PlayCutScene(BattlePhase& phase, const Ref<SceneObject>& phaseCutscene) {
  if (!phaseCutscene) return;
  Utility::InitLocalTransform(phaseCutscene);
  if (const auto cutscene = phaseCutscene->Get<BattleCutscene>()) {
    cutscene->Play(false);
    // Only a scene that was really played counts towards the phase's total, so a failed load
    // leaves the phase due for its next entry.
    ++phase.phaseCutScenePlayCount;
  }
}

// What a phase brings with it when its cut-scene is due. Other phases have neither message nor buffs.
void AIController::ApplyEntryEffects(const BattlePhase& phase) {
  Owner->Movement->FindForceMoveTarget();
  TellWarning(*Owner, phase.message);
  for (const auto* infos : {&phase.phaseBuffInfos, &phase.phaseDebuffInfos}) {
    for (const auto& info : *infos) {
      // The caster has to be known before AddBuff gets the info.
      info->caster = Owner;
      if (Owner->NewBuffManager) Owner->NewBuffManager->AddBuff(info);
    }
  }
}

// Begins a phase that has just become the current one. It may wait for its cut-scene; whoever begins another phase
// meanwhile ends this.
Task AIController::EnterPhase(std::shared_ptr<BattlePhase> phase, bool fromNetwork, bool playPhaseCutscene) {
  // Each wait below is followed by a comparison with this number: if another entry has begun
  // meanwhile, this one ends without touching the character.
  const int entry = ++phaseEntry_;
  // Before the first wait, so the phase has a pattern even while its cut-scene loads. The network
  // values below also need the new pattern's id.
  AnalyzePattern(true);
  if (fromNetwork) {
    NetworkPhaseAge = NetworkPatternAge = 0;
    NetworkPatternId = currentPattern_ ? currentPattern_->id : -1;
    NetworkPatternSkillCount = NetworkPatternUpdateCount = 0;
  }
  phase->ElapsedTime = 0;
  if (phase->phaseBgmSound) Global::RecycleManager()->GetInstance(phase->phaseBgmSound);

  // A path that is set but empty still makes the cut-scene due: nothing is played, yet the message
  // and buffs come. With a total of 1, a phase whose scene was played once brings neither on its
  // second entry.
  const bool isCutsceneDue = playPhaseCutscene && phase->phaseCutScenePath &&
                             phase->phaseCutScenePlayCount < phase->phaseCutSceneTotalPlayCount;
  if (isCutsceneDue) {
    const std::string path = *phase->phaseCutScenePath;
    if (!path.empty() && Level::IngameManager() && Level::IngameManager()->NeedCutScene()) {
      const Ref<SceneObject> loaded = co_await Load<SceneObject>(path, this);
      if (entry != phaseEntry_) co_return;
      if (loaded) {
        PlayCutScene(*phase, Global::RecycleManager()->GetInstance(loaded, Owner ? Owner->Host() : nullptr));
        co_await EndOfFrame();
      }
    }
    // Also reached when nothing was loaded. Without a fighter the entry ends here, because
    // ApplyEntryEffects uses Owner unchecked.
    if (entry != phaseEntry_ || !HasFighter()) co_return;
    ApplyEntryEffects(*phase);
  }
  if (phase->battleTimeColor != BattleTimeColor::None) ColorBattleTime(phase->battleTimeColor);
  // Done whether or not a cut-scene was due, and after it, so the skills start cooling down when
  // the scene's waits are over.
  if (HasFighter()) ApplyAttacks(*phase, *Owner);
}

}  // namespace AI
