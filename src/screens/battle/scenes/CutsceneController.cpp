/*
 * Plays and stops the cutscene below its object and tells the battle about it; the clip at the end
 * hides characters meanwhile. Play and Stop start coroutines that reach PlayImmediate and
 * StopImmediate at the end of the frame. The cutscene's own messages come back through
 * OnGlobalMessageSend, which counts it in the battle and out again. Both ways share _isPlaying, so
 * a repeated start or stop does nothing.
 */
#include "screens/battle/scenes/CutsceneController.h"

#include "battle/animation/AnimatorHash.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "engine/Input.h"

#include <algorithm>

ComponentParts CutsceneController::Parts() {
  using Controller = CutsceneController;
  static constexpr Member fields[] = MEMBERS(Controller, isEnableSkip, isIntroCutscene, isDeathCutscene,
                                             doNotPlayForNetworkGameExceptPlayer, syncPlayerCameraTargetViewOnStop);
  static constexpr NamedOperation operations[] = {OPERATION(Controller, Skip), OPERATION(Controller, SkipAll)};
  return {fields, operations};
}

void CutsceneController::OnStarted() { FindCutscene(); }

bool CutsceneController::FindCutscene() {
  // Once found, it returns here, so the message handler is added a single time although
  // PlayImmediate calls this at each start.
  if (_cutscene) return true;
  _cutscene = Host()->GetBelow<Cutscene>();
  if (!_cutscene) return false;
  _cutscene->onMessage.Add({this, &CutsceneController::OnGlobalMessageSend});
  _recycleObject = Host()->Get<RecycleObject>();
  if (_recycleObject) _recycleObject->lifeTime = _cutscene->length;
  return true;
}

// They run on the root object: a stop also goes on while this object rests in its pool.
void CutsceneController::Play(bool isHoldType) {
  _stopCoroutine.Stop();
  _playCoroutine.Stop();
  _playCoroutine = Global::StartCoroutine(PlayDelayed(isHoldType));
}
void CutsceneController::Stop() {
  _playCoroutine.Stop();
  // A stop that is already waiting is left to finish. If nothing plays yet, cancelling the waiting
  // start above is enough.
  if (_isPlaying && !_stopCoroutine.IsRunning()) _stopCoroutine = Global::StartCoroutine(StopDelayed());
}
Task CutsceneController::PlayDelayed(bool isHoldType) {
  co_await EndOfFrame();
  PlayImmediate(isHoldType);
}
Task CutsceneController::StopDelayed() {
  co_await EndOfFrame();
  StopImmediate();
}

// Cancels a waiting stop but not the waiting start, since it may itself be running inside that
// coroutine.
void CutsceneController::PlayImmediate(bool isHoldType) {
  const IngameManager* const battle = Level::IngameManager();
  // A death cutscene asked for during the battle is dropped, not put off.
  if (isDeathCutscene && battle && battle->IsInBattle()) return;
  _stopCoroutine.Stop();
  const Ref<Character> whose = Host()->GetAbove<Character>();
  const bool isOthers = battle && CurrentIngameSetting().IsMultiPlayerGame() && whose != battle->PlayerCharacter;
  // In a multiplayer game the flag keeps other players' cutscenes from being played here, and the
  // object is given back at once. Intros are exempt. An object without a character above it counts
  // as another's while there is a player character.
  if (doNotPlayForNetworkGameExceptPlayer && !isIntroCutscene && isOthers) return GiveBack(Host());
  if (std::exchange(_isPlaying, true)) return;
  // Clears the same animator parameter that a skip by touch sets in Update.
  if (whose) whose->Animation->SetAnimatorBool(AnimatorHash::SkipCutScene, false, false);
  if (FindCutscene()) _cutscene->Play(isHoldType);
}

void CutsceneController::StopImmediate() {
  _playCoroutine.Stop();
  // The flag falls before anything else, so if giving the object back disables it, the Stop in
  // OnDisabled finds nothing playing and starts no new coroutine.
  if (!std::exchange(_isPlaying, false)) return;
  if (_cutscene) {
    _cutscene->Stop();
    _cutscene->Rewind();
  }
  if (_recycleObject) _recycleObject->Destroy();
}

void CutsceneController::Rewind() {
  if (_cutscene) _cutscene->Rewind();
}

void CutsceneController::OnDestroyed() {
  if (_isPlaying && _cutscene) _cutscene->Stop();
}

void CutsceneController::Skip() {
  if (_isPlaying && _cutscene) _cutscene->Skip();
}
void CutsceneController::SkipAll() {
  if (_isPlaying && _cutscene) _cutscene->SkipAll();
}

void CutsceneController::Update() {
  const IngameManager* const battle = Level::IngameManager();
  const bool isTouched = std::ranges::count(Inputs().touches, Touch::Phase::Down, &Touch::phase) > 0;
  if (!isTouched || !_isPlaying || !isEnableSkip || !_cutscene || !_cutscene->IsActive()) return;
  if (battle && battle->IsTutorial) return;
  SkipAll();
  if (const auto whose = Host()->GetAbove<Character>()) {
    whose->Animation->SetAnimatorTrigger(AnimatorHash::SkipCutScene, true);
  }
}

// ---- What the battle knows of it

void CutsceneController::OnGlobalMessageSend(const std::string& message) {
  if (message == "OnCutsceneStarted") OnCutsceneStarted();
  if (message == "OnCutsceneStopped") OnCutsceneStopped();
}

void CutsceneController::OnCutsceneStarted() {
  _isPlaying = true;
  IngameManager* const battle = Level::IngameManager();
  if (!battle) return;
  // The flag pairs this with the decrement in OnCutsceneStopped: a start message that comes twice
  // counts once, and a stop without a counted start takes nothing away.
  if (!std::exchange(_hasAddedCutsceneCount, true)) ++battle->PlayingCutsceneCount;
  battle->OnCutsceneStarted({this, this});
}

void CutsceneController::OnCutsceneStopped() {
  _isPlaying = false;
  // Cleared before the battle is looked up, so that a count made in a battle that has gone isn't
  // taken from the next one.
  const bool isCounted = std::exchange(_hasAddedCutsceneCount, false);
  IngameManager* const battle = Level::IngameManager();
  if (!battle) return;
  if (isCounted) --battle->PlayingCutsceneCount;
  battle->OnCutsceneEnded({this, this});
  if ((isIntroCutscene || syncPlayerCameraTargetViewOnStop) && battle->PlayerCamera) {
    battle->PlayerCamera->SynchronizePlayerCameraTargetView();
  }
}

// ---- Who isn't shown

ComponentParts DirectorHideGameCharacters::Parts() {
  using Clip = DirectorHideGameCharacters;
  static constexpr Member fields[] = MEMBERS(Clip, hideEnemyBoss, hideEnemyCompanions, hideEnemySummons, hidePlayer,
                                             hideAllyCompanions, hideAllySummons);
  return {fields, {}};
}

void DirectorHideGameCharacters::OnEnter() {
  const IngameManager* const battle = Level::IngameManager();
  if (!battle) return;
  const auto hide = [this](bool isAsked, const std::vector<Ref<Character>>& group) {
    for (const Ref<Character>& character : group) {
      if (!isAsked || !character) continue;
      character->Part->SetVisible(false);
      // Remembered one by one, because the battle's lists may hold other characters by the time of
      // the rewind.
      hidden_.push_back(character);
    }
  };
  hide(hideEnemyBoss, {battle->EnemyBossCharacter()});
  hide(hideEnemyCompanions, battle->EnemyCompanions);
  hide(hideEnemySummons, battle->EnemySummons);
  hide(hidePlayer, {battle->PlayerCharacter});
  hide(hideAllyCompanions, battle->AllyCompanions);
  hide(hideAllySummons, battle->AllySummons);
}

void DirectorHideGameCharacters::OnRewind() {
  // Taking the list out empties it, so a second rewind shows nobody again.
  for (const Ref<Character>& character : std::exchange(hidden_, {})) {
    if (character) character->Part->SetVisible(true);
  }
}
