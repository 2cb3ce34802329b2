/*
 * Die announces the death, empties health and mana, stops whatever the character was doing and
 * lays its body down. What takes time runs on in coroutines, which show or hide effects, play a
 * cutscene or raise ImmediatelyRelease. IsDeathState keeps a dead character from dying again.
 * LocalRevive goes the other way: it makes the character ready for battle once more and then gives
 * it health. Revive does the same and tells the other clients too.
 */
#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/RepulsiveBodyCollider.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "core/ResourceManager.h"
#include "core/util/Utility.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "tables/HuntTable.h"

#include <algorithm>

// How a character dies, what becomes of its body, and how it lives again.

void CharacterBattle::SetActivePartBodies(bool isActive) const {
  for (const Ref<BodyCollider>& body : partBodyColliders) {
    if (body) isActive ? body->EnableCollider() : body->DisableCollider();
  }
}

void CharacterBattle::Die() {
  if (IsDeathState) return;
  Character& owner = *Owner();
  IngameManager* battle = Level::IngameManager();
  SetActivePartBodies(false);
  if (owner.IsMonster() && battle) {
    battle->OnDead(owner.characterTableIDX);
    if (battle->IsTutorial) battle->RemoveCharacterFromList(&owner);
  }
  owner.InvokeDisableCharacter();
  // The other body dies with the buff that made it.
  if (owner.NewBuffManager->IsMetamorphosis) return owner.NewBuffManager->DieEvent();
  // Reached only without a metamorphosis. With one, the return above leaves IsDeathState unset,
  // sends nothing and skips the whole rest, while the steps before it have already run.
  if (const auto sender = owner.Sender()) sender->SendCharacterDeath();
  // Set before the calls below, so that if one of them leads back to Die, it returns at once.
  IsDeathState = true;
  IsMoribundState = false;
  SetHealthPoint(0);
  SetMana(0);
  StopAllActions();
  Movement()->StopMoving();
  owner.NewBuffManager->DieEvent();
  // An animator that already shows the death isn't triggered a second time, and the callback is
  // left out with it.
  if (!GetBool(Animation()->BaseAnimator, AnimatorHash::IsDeathState)) {
    Animation()->SetAnimatorTrigger(AnimatorHash::Die, true);
    Animation()->SetAnimatorBool(AnimatorHash::IsDeathState, true, false);
    Animation()->OnDeathMotionCallback();
  }
  LieDown();
  SetIsStunState(false);
  // The tasks are kept in a member because they outlast this call.
  const auto begin = [this](Task task) { dying_.push_back(Global::StartCoroutine(std::move(task))); };
  const auto& rules = CurrentIngameSetting().MonterHuntGameType;
  if (owner.characterClass == CharacterClass::Monster && rules && rules->GameMode == 1) begin(PlayDeathCutscene());
  if (deathEffect) begin(ShowLater(deathEffect, deathEffectDelayTime, true));
  if (deathHideEffect) begin(ShowLater(deathHideEffect, deathHideEffectDelayTime, false));
  // The position is read now and passed by value, since the body may have glided elsewhere by the
  // time the effect is loaded.
  if (immediatelyReleaseDeath) begin(ImmediatelyReleaseProcess(Host()->Position()));
  if (battle && Global::IsInGame()) {
    std::erase(battle->MoribundCharacterList, Ref(&owner));
    for (const Ref<Character>& other : IngameManager::Characters(battle->AllCharacters())) {
      const bool isEnemy = other && other->characterTeam != owner.characterTeam;
      // Enemies steered by an AI drop every kind of threat that they held against the dead
      // character; its own team is passed over.
      if (isEnemy && other->AiController) other->AiController->ResetThreat(&owner, AI::AIThreatType::All);
    }
    // Comes after IsDeathState is set and the moribund list is cleared of this character, so the
    // check meets the final state.
    battle->CheckIsGameOverByDeathOrMoribund();
  }
  if (KillSummonsWhenDie) KillAllSummons();
}

// The body glides to the ground below it, and is in nobody's way.
void CharacterBattle::LieDown() {
  CharacterMovement& movement = *Movement();
  const Vector3 place = Host()->Position();
  // The ray starts one unit above the body, so ground level with its feet is still found. A body
  // at height 5 over ground at 2 casts from 6 and gets 2 as its target; without a hit within 100
  // units it keeps 5.
  const auto ground = RayCast(place + Vector3{0, 1, 0}, {0, -1, 0}, 100, LayerMask({"Ground"}));
  movement.TargetDeathPosition = {place.x, ground ? ground->point.y : place.y, place.z};
  DeathElapsedTime = DeathFallElapsedTime = 0;
  Part()->SetTrailMufflersDeathMode(true);
  // The controller stays on only for a body that neither glides to its place nor fades out.
  if (InterpolateTargetDeathPosition || deathFadeOutTime > 0) movement.EnableCharacterController(false);
  for (const auto& body : bodyColliderInfos) {
    if (body) body->FinalizeForIngame();
  }
  for (const auto& body : Host()->GetAllBelow<RepulsiveBodyCollider>(Visit::All)) body->FinalizeForIngame();
}

Task CharacterBattle::ShowLater(Ref<SceneObject> effect, float delayTime, bool isShown) {
  // The effect is a copy of the reference, because the caller has long moved on when the wait
  // ends.
  co_await Seconds(delayTime);
  SetActive(effect, isShown);
}

// One of them, by its weight.
static std::string DrawCutscene(const std::vector<CutsceneInfo>& cutscenes) {
  float sum = 0;
  for (const CutsceneInfo& cutscene : cutscenes) sum += cutscene.choiceWeight;
  // With weights 1 and 3 the sum is 4. A draw of 2.5 is 1.5 after the first cutscene and -1.5
  // after the second, which is chosen.
  float draw = SharedRandom().Between(0.f, sum);
  for (const CutsceneInfo& cutscene : cutscenes) {
    if ((draw -= cutscene.choiceWeight) <= 0) return cutscene.cutscenePath;
  }
  // Reached with an empty list, or when rounding leaves a trace of the draw after the last weight.
  // PlayDeathCutscene takes the empty path as no cutscene.
  return {};
}

Task CharacterBattle::PlayDeathCutscene() {
  const std::string path = DrawCutscene(Owner()->deathCutscenes);
  if (path.empty()) co_return;
  const Ref<SceneObject> loaded = co_await Load<SceneObject>(path, TaskOwner());
  const Ref<SceneObject> scene = Global::RecycleManager()->GetInstance(loaded, Host());
  if (!scene) co_return;
  Utility::InitLocalTransform(scene);
  if (const auto cutscene = scene->Get<BattleCutscene>()) cutscene->Play(false);
}

Task CharacterBattle::ImmediatelyReleaseProcess(Vector3 position) {
  if (!immediatelyDeathEffectPath.empty()) {
    const Ref<SceneObject> loaded = co_await Load<SceneObject>(immediatelyDeathEffectPath, TaskOwner());
    if (const Ref<SceneObject> effect = loaded ? Instantiate(loaded) : nullptr) effect->SetPosition(position);
  }
  // Raised only after the effect has been placed, or without any wait when there is no path. A
  // load that yields nothing doesn't hold it back.
  ImmediatelyRelease = true;
}

void CharacterBattle::KillAllSummons() {
  // Both lists are walked as copies, so a summon's death can't upset the loops if it changes them.
  // A summon with KillSummonsWhenDie takes its own summons along in turn.
  for (const auto& skill : std::vector(Skills)) {
    for (const Ref<Character>& summon : std::vector(skill->SummonCharacters())) {
      if (summon) summon->Battle->Die();
    }
  }
}

// ---- Revival

void CharacterBattle::Revive(int HP) {
  if (const auto sender = Owner()->Sender()) sender->SendCharacterRevive(HP);
  LocalRevive(HP, 0);
}

void CharacterBattle::LocalRevive(int HP, int MaxHP) {
  Owner()->InitializeForIngame();
  if (MaxHP > 0) Owner()->StatusManager->SetWholeMaxHP(MaxHP);
  // Health is set last, so that nothing in the initialization or the change of the maximum can
  // overwrite it.
  SetHealthPoint(HP);
  if (reviveEffect) Utility::ResetActiveSelfDelay(reviveEffect);
  IngameManager* battle = Level::IngameManager();
  if (!battle || !Global::IsInGame()) return;
  battle->SetActiveCharacterAIs(true);
  battle->SetActiveIngameControl(true);
}
