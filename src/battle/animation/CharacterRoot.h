#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/Task.h"
#include "engine/animation/Animator.h"

#include <string>
#include <vector>

namespace TBL::CharacterTable {
struct Character;
}

// A thing that an animation shows at a moment: a copy of a template, or an object of the model that is switched on.
struct AniEvent {
  int eventID = 0;
  bool isHitEvent = false;  // only while the character's attack hits
  Ref<SceneObject> eventObject;
  std::string eventResourcePath;   // of its template, which a battle loads
  bool isAssetEventObject = true;  // it is a template; else it hangs on the character
  bool resetWhenActivation = true;
  bool isPersistentParent = false;   // the copy hangs on
  Ref<SceneObject> parentTransform;  // this place, or on the character
  Vector3 localPosition, localRotation, localScale{1, 1, 1};
  int maxCount = 1;  // copies at once
  bool isInfluenceRootScale = false;
  static const Type type;

  std::vector<Ref<SceneObject>> EventObjects;  // the copies, the oldest first
  void ClearEventObjects();
};

// Events that lie beside a model, for tools.
class AniEventsComponent : public Component {
 public:
  std::vector<AniEvent> aniEvents;
  static ComponentParts Parts();
};

enum class CharacterKnownState : std::int32_t { Known = 0, Unknown = 1 };

// Beside a character: its two animator controllers, for battles and for screens, and the names that the present one
// knows.
class CharacterRoot : public Component {
 public:
  Ref<Character> owner;
  Ref<SceneObject> motionRootTransform;
  std::string InGameControllerPath, OutGameControllerPath;
  float ScaleFactor = 1;
  bool IsHitting = true;
  std::vector<AniEvent> aniEvents;
  Ref<AnimatorController> IngameController, OutgameController, CurrentController;
  std::vector<std::int32_t> AnimatorParamNameHashes;  // of the present one, once its animator has begun

  void InitControllerPath(const TBL::CharacterTable::Character& row);
  // Puts the controller for battles or for screens on the animator. A path that leads nowhere leaves that as it is.
  void SetAnimatorController(bool isInGame);
  void ClearAnimatorController();
  // Offline everybody is known.
  CharacterKnownState KnownState() const { return knownState_; }
  void SetKnownState(CharacterKnownState state);
  void Preload();  // what its animations show
  // By clips: shows the object of the event, and gives it.
  Ref<SceneObject> OnProcessAniEvent(int eventID);

  static ComponentParts Parts();
  void OnEnabled() override;

 private:
  Ref<SceneObject> CreateEventGameObject(AniEvent& event);
  static Ref<SceneObject> ActivateEventGameObject(const AniEvent& event);

  CharacterKnownState knownState_ = CharacterKnownState::Known;
  Task listing_;
};

// On a model below the character: hands its clips' events to the root above it.
class CharacterRootEventLinker : public Component {
 public:
  Ref<CharacterRoot> characterRoot;
  void OnProcessAniEvent(int eventID);

  static ComponentParts Parts();
  void OnStarted() override;
};
