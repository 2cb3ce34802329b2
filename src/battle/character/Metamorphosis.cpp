/*
 * Swaps a character for a second body during a battle and swaps it back. StartMetamorphosis
 * decides whether a change may begin, and its task makes the body, prepares it and calls
 * InheritCharacterState, which moves status, network place, player role, targets and camera.
 * EndMetamorphosis runs the same transfer the other way round. OriginalCharacter links the second
 * body to the first, and MetamorphicCharacter links back only after the transfer, so while it is
 * null there is nothing to give back.
 */
#include "battle/actions/ActionHelpers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/buffs/BuffManager.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "engine/Event.h"
#include "protocol/Matches.h"
#include "tables/CharacterTable.h"

// A character that turns into another: the second body takes over all that makes the first one of the battle, and gives
// it back when the buff that caused it ends. The first body stays in the scene meanwhile, switched off.

void Character::StartMetamorphosis(int characterId) {
  // Being dead, moribund, knocked back or attached by a hit blocks the change only where this
  // character has authority. A change under way or an existing second body blocks it everywhere,
  // so changes never stack.
  const bool isHeld = IsDead() || Battle->IsMoribundState || Is(MotionCount::KnockBack) || Battle->IsHitAttachedState();
  if ((HasAuthority() && isHeld) || startMetamorphosis_.IsRunning() || MetamorphicCharacter) return;
  if (!Global::IsGameStart || Global::IsGameOver) return;
  // The task is kept so that EndMetamorphosis can stop it halfway.
  startMetamorphosis_ = Global::StartCoroutine(ImplStartMetamorphosis(characterId));
}

namespace {

// A body that nobody has taken over goes back when its maker is stopped.
struct SecondBody {
  // Set to null once the body is taken over; the destructor then leaves it alone.
  Ref<Character> character;
  ~SecondBody() {
    if (character && Global::CharacterManager()) Global::CharacterManager()->ReleaseCharacter(character);
  }
};

bool IsBattleOn() { return Global::IsGameStart && !Global::IsGameOver; }

// A body with a mind of its own fights from its first phase on.
Task PrepareMind(Ref<Character> body, Ref<Character> first) {
  const Ref<AI::AIController> mind = body->AiController;
  if (!mind) co_return;
  mind->Owner = body;
  mind->Initialize();
  co_await mind->SelectFirstBattlePhase(true);
  // The waiting may have outlived either body, so both are checked again. The new mind is on only
  // if that of the first body is: a character steered without its mind stays so after the change.
  if (mind) SetEnabled(mind, first && first->AiController && first->AiController->IsEnabled());
}

// Without a network scene the body gets no network object, and MoveNetworkPlace then has nothing
// to do.
void JoinNetwork(Character& body) {
  NetworkScene* scene = CurrentIngameSetting().NetworkScene;
  if (!scene) return;
  body.NetworkSceneObject = scene->AddNetworkSceneObject(body.Host());
  if (!body.NetworkSceneObject) return;
  // The body goes back through the character manager at the end, so leaving the network scene must
  // not destroy it.
  body.NetworkSceneObject->SetIsNeedToDestroyGameObjectOnRemove(false);
  body.NetworkSceneObject->InitializeState();
}

}  // namespace

Task Character::ImplStartMetamorphosis(int characterId) {
  if (!TBL::CharacterTable::Character::Find(characterId)) co_return;
  const IngameManager* battle = Level::IngameManager();
  const bool isPlayers = battle && battle->PlayerCharacter == Ref<Character>(this);
  // Shared between this task and the callback. If the task is stopped before the body arrives, the
  // callback still holds the keeper, and the body is released when the callback goes.
  const auto made = std::make_shared<SecondBody>();
  CharacterRequest request;
  request.id = characterId;
  request.level = Level;
  request.isPlayerOwnedCharacter = isPlayers;
  request.isInitItem = false;
  co_await Global::CharacterManager()->GetCharacterObject(
      request, {this, [made](const Ref<Character>& body) { made->character = body; }});
  // The change may have lost its reason while the body was made.
  const Ref<Character> body = made->character;
  // Leaving here or at the later check drops the keeper, which gives the body back.
  if (!body || IsDead() || !IsBattleOn()) co_return;

  body->characterTableIDX = characterId;
  body->characterTeam = characterTeam;
  SetActive(body, true);
  // The place is set before InitializeForIngame, so its hooks find the body where it will fight.
  // During a hit attachment the parent is not taken over.
  body->Host()->SetParent(Battle->IsHitAttachedState() ? nullptr : Host()->Parent());
  body->Host()->SetPosition(Host()->Position());
  body->Host()->SetRotation(Host()->Rotation());
  body->IsCheckingGroundBound = true;
  body->InitializeForIngame();
  body->OriginalCharacter = this;
  if (body->Animation->BaseAnimator) SetEnabled(body->Animation->BaseAnimator, true);
  co_await PrepareMind(body, this);
  if (!body || IsDead() || !IsBattleOn()) co_return;

  // Must come before the transfer, which moves authority and id only if both bodies have a network
  // object.
  if (NetworkSceneObject) JoinNetwork(*body);
  InheritCharacterState(*body);
  // From here on the body belongs to this character, and EndMetamorphosis releases it.
  made->character = nullptr;
  body->ShowHpGaugeUI(true);
  MetamorphicCharacter = body;
  SetActive(Ref<Component>(this), false);
  ShowHpGaugeUI(false);
  // Both bodies hold the same buff manager since the transfer, and its owner is already the second
  // body.
  NewBuffManager->StartMetamorphosisEvent();
}

namespace {

// What running buffs have set on the battle module goes with them.
void MoveBuffFlags(CharacterBattle& from, CharacterBattle& to) {
  // The exchange clears each flag on the old body as it is read. Stun and weak point have setters,
  // so they are copied first and cleared afterwards.
  for (bool CharacterBattle::* flag :
       {&CharacterBattle::IsSilentState, &CharacterBattle::IsBlindState, &CharacterBattle::IsBerserkState}) {
    to.*flag = std::exchange(from.*flag, false);
  }
  to.SetIsStunState(from.IsStunState());
  to.SetIsWeakPointState(from.IsWeakPointState());
  from.SetIsStunState(false);
  from.SetIsWeakPointState(false);
}

void MoveStatus(Character& from, Character& to) {
  to.displayName = from.displayName;
  CharacterBattle &source = *from.Battle, &target = *to.Battle;
  // The maximum goes first, so the points are set against the right limit.
  target.SetMaxSkillPoint(source.MaxSkillPoint());
  target.SetSkillPoint(source.SkillPoint());
  target.spRegen = source.spRegen;
  target.epRegen = source.epRegen;
  target.isKnockBackImmune = source.isKnockBackImmune;
  target.reviveDistance = source.reviveDistance;
  target.reviveCastingTime = source.reviveCastingTime;
  target.aggroGainAmount = source.aggroGainAmount;
  target.aggroGainCycleTime = source.aggroGainCycleTime;
  to.SetTimeStop(from.RemainTimeStopTime());

  // Both bodies then refer to the same items and skills. The lists must be in place before
  // InheritActions is given the target.
  target.useItems = source.useItems;
  target.Skills = source.Skills;
  InheritActions(target, &to);
  to.tally = from.tally;

  // The managers are shared and not copied: buffs and stats run on without a break, but a change
  // through one body shows in the other until ResetStatus parts them.
  to.NewBuffManager = from.NewBuffManager;
  to.NewBuffManager->SetOwner(&to);
  to.StatusManager = from.StatusManager;
  MoveBuffFlags(source, target);
}

void MoveNetworkPlace(Character& from, Character& to) {
  const Ref<NetworkSceneObject> source = from.NetworkSceneObject, target = to.NetworkSceneObject;
  if (!source || !target) return;
  // Both bodies share their weapons and summons, so the old one lets go of them first.
  const bool hasAuthority = source->HasAuthority();
  source->SetHasAuthority(false);
  target->SetHasAuthority(hasAuthority);
  target->InitializeState();
  if (NetworkScene* scene = CurrentIngameSetting().NetworkScene) {
    // The target takes the scene id of the source, so the scene finds the new body under the id it
    // already knows.
    scene->ReplaceNetworkSceneObject(source->NetworkSceneId(), target);
  }
}

void MovePlayerRole(IngameManager& battle, Character& from, Character& to) {
  if (battle.PlayerCharacter != Ref<Character>(&from)) return;
  battle.PlayerCharacter = &to;
  // Read before the controller is replaced, so that the player's choice of auto battle survives
  // the change.
  const bool isAutoBattleMode = battle.PlayerController && battle.PlayerController->IsAutoBattleMode;
  if (const auto page = CurrentIngameSetting().IngameBattlePage) page->UpdateIngameControlWidget(true);
  if (battle.PlayerController) SetEnabled(battle.PlayerController, false);
  // When a change ends, the first body usually still has its controller and gets it back; a body
  // without one is given one.
  battle.PlayerController = to.Host()->Get<PlayerController>();
  if (!battle.PlayerController) battle.PlayerController = GivePlayerController(to);
  SetEnabled(battle.PlayerController, true);
  battle.PlayerController->IsAutoBattleMode = isAutoBattleMode;
}

// The new body lies, kneels or stands as the old one did.
void ShowLifeState(const IngameManager& battle, Character& from, Character& to) {
  CharacterAnimation& animation = *to.Animation;
  // The idle and victory triggers go straight to the animator, so they need one that is
  // initialized.
  const bool isReady = animation.BaseAnimator && animation.BaseAnimator->IsInitialized();
  if (from.IsDead()) {
    to.Battle->Die();
    animation.SetAnimatorTrigger(AnimatorHash::Die, true);
    animation.SetAnimatorBool(AnimatorHash::IsDeathState, true, false);
  } else if (from.Battle->IsMoribundState) {
    to.Battle->Moribund();
    animation.SetAnimatorTrigger(AnimatorHash::Moribund, true);
    animation.SetAnimatorBool(AnimatorHash::IsMoribundState, true, false);
  } else if (isReady) {
    animation.BaseAnimator->SetTrigger(AnimatorHash::BattleIdle);
    const bool hasWon = CurrentIngameSetting().GameResult == GameSlice::eGameResult::GameResult_Win;
    // Equal values mean that the side of this body has won. A win with BlueTeam compares true with
    // true and plays Victory; a win with RedTeam compares true with false and does not.
    if (!battle.IsInBattle() && hasWon == (to.characterTeam == CharacterTeam::BlueTeam)) {
      animation.BaseAnimator->SetTrigger(AnimatorHash::Victory);
    }
  }
}

void MovePlaceInBattle(IngameManager& battle, Character& from, Character& to) {
  const Ref<Character> source(&from), target(&to);
  for (IngameManager::Characters* list : {&battle.AllyCompanions, &battle.EnemyCompanions}) {
    // Replacing in place keeps the order of the companions, so the new body has the position of
    // the old one.
    std::replace(list->begin(), list->end(), source, target);
  }
  if (battle.EnemyBossCharacter() == source) battle.SetEnemyBossCharacter(target);
  // The old body is only taken out here. If it was moribund, ShowLifeState has already called
  // Moribund on the new one.
  std::erase(battle.MoribundCharacterList, source);
}

// Whoever fights or follows the old body turns to the new one.
void TurnOthers(const IngameManager& battle, Character& from, Character& to) {
  const Ref<Character> source(&from), target(&to);
  // A copy is walked, so the calls below may change the list of characters.
  for (const Ref<Character>& other : IngameManager::Characters(battle.AllCharacters())) {
    if (!other || other == source || other == target) continue;
    // Members of the same team only follow, so just their parent changes. The others may have the
    // old body as target, camera target or aggro target, and each is checked by itself.
    if (other->characterTeam == from.characterTeam) {
      if (other->ParentCharacter == source) other->ParentCharacter = target;
      continue;
    }
    if (other->TargetCharacter() == source) other->SetTargetCharacter(target);
    if (other->CameraTargetCharacter() == source) other->SetCameraTargetCharacter(target);
    if (other->AggroTarget() == source) other->SetAggroTarget(target);
    if (!other->AiController) continue;
    // Copy before reset, or there would be no threat left to hand over.
    other->AiController->CopyThreat(source, target);
    other->AiController->ResetThreat(source, AI::AIThreatType::All);
  }
}

// One that plays would end with the body on which it lies.
void MoveCutscenes(const Character& from, const Character& to) {
  for (const Ref<SceneObject>& child : from.Host()->Children()) {
    if (!child->Get<BattleCutscene>()) continue;
    child->SetParent(to.Host());
    child->SetLocalPosition({});
    child->SetLocalRotation({});
  }
}

void MoveCamera(IngameManager& battle, Character& from, Character& to) {
  const Ref<PlayerCamera> camera = battle.PlayerCamera;
  if (!camera) return;
  const Ref<SceneObject> source = from.Host(), target = to.Host();
  if (camera->Host()->Parent() == source) camera->Host()->SetParent(target);
  if (camera->anchorTransform == source) battle.SetPlayerCameraAnchor(target, 0);

  // Read once, so the three comparisons below use the old view target even after one of them has
  // changed it.
  const Ref<SceneObject> view = camera->viewTargetTransform;
  if (!view) return;
  const auto take = [&](const Ref<SceneObject>& old, const Ref<SceneObject>& replacement) {
    // If the new body lacks the matching transform, the camera looks at its host instead of at
    // nothing.
    if (view == old) battle.SetPlayerCameraViewTarget(replacement ? replacement : target, 0);
  };
  take(source, target);
  take(from.Battle->transformForViewTarget, to.Battle->transformForViewTarget);
  take(from.Battle->transformForAim, to.Battle->transformForAim);
}

}  // namespace

// Moves everything from this body to the target, in either direction of a change. Status and
// network place come first and don't need a battle; the roles and lists below are moved only while
// there is an IngameManager.
void Character::InheritCharacterState(Character& target) {
  if (target.AiController) target.AiController->SetTargetCharacter(targetCharacter_);
  target.SetAggroTarget(AggroTarget());
  target.Host()->SetParent(Battle->IsHitAttachedState() ? nullptr : Host()->Parent());
  // Set again even for a body just made, since the first one may have moved while the mind was
  // prepared.
  target.Host()->SetPosition(Host()->Position());
  target.Host()->SetRotation(Host()->Rotation());
  if (target.NetworkSceneObject) target.NetworkSceneObject->InitializeState();
  MoveStatus(*this, target);
  MoveNetworkPlace(*this, target);

  if (IngameManager* battle = ::Level::IngameManager()) {
    MovePlayerRole(*battle, *this, target);
    ShowLifeState(*battle, *this, target);
    if (const auto page = CurrentIngameSetting().IngameBattlePage) page->ReplaceGaugeTarget(this, &target);
    MovePlaceInBattle(*battle, *this, target);
    TurnOthers(*battle, *this, target);
    MoveCamera(*battle, *this, target);
    MoveCutscenes(*this, target);
    // The switch is copied late, after the others have turned and their threat has moved to the
    // target.
    if (AiController && target.AiController) SetEnabled(target.AiController, AiController->IsEnabled());
    // Comes after the companion lists and the boss have changed, so the update sees the new body
    // in them.
    battle->UpdateAllCharacters();
  }
  target.StartMana();  // that of its former stats would go on for nobody
  target.Part->ResetTrailMufflers();
}

void Character::EndMetamorphosis() {
  // Stops a change that is still being made; its keeper then releases the unfinished body. The
  // steps after the block run even if there was no second body.
  startMetamorphosis_.Stop();
  const Ref<Character> body = MetamorphicCharacter;
  if (body) {
    // The body has the authority and the id since the change began, so the end is its to tell.
    if (body->NetworkSceneObject && body->HasAuthority() && body->NetworkSceneObject->NetworkSceneCharacter()) {
      body->NetworkSceneObject->NetworkSceneCharacter()->SendEndCharacterMetamorphosis();
    }
    // The first body must be on before the transfer, as the second one was at the start, because
    // it gets its animation and controller state there.
    SetActive(Ref<Component>(this), true);
    body->InheritCharacterState(*this);
    body->OriginalCharacter = nullptr;
    MetamorphicCharacter = nullptr;
    // From now on it has nothing in common with this one: its next user would change the stats of a living character.
    body->ResetStatus();
    body->ShowHpGaugeUI(false);
    // The body leaves the lists before it is released, so the battle doesn't hold one that may
    // soon serve somebody else.
    if (IngameManager* battle = ::Level::IngameManager()) battle->RemoveCharacterFromList(body);
    Global::CharacterManager()->ReleaseCharacter(body);
  }
  ShowHpGaugeUI(true);
  if (Battle->reviveEffect) {
    // Switching it off and on again makes the effect start anew.
    SetActive(Battle->reviveEffect, false);
    SetActive(Battle->reviveEffect, true);
  }
  NewBuffManager->EndMetamorphosisEvent();
  // Checked last, so the health with which the second body ended decides: below 1, the first body
  // dies at once.
  if (Battle->HealthPoint() < 1) Battle->Die();
}
