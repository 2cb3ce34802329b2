#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"
#include "engine/Task.h"
#include "engine/animation/Animator.h"

#include <string>
#include <vector>

namespace TBL::CharacterTable {
struct Character;
}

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
  CharacterKnownState KnownState = CharacterKnownState::Known;
  Ref<AnimatorController> IngameController, OutgameController, CurrentController;
  std::vector<std::int32_t> AnimatorParamNameHashes;  // of the present one, once its animator has begun

  void InitControllerPath(const TBL::CharacterTable::Character& row);
  // Puts the controller for battles or for screens on the animator. A path that leads nowhere leaves that as it is.
  void SetAnimatorController(bool isInGame);
  void Preload() {}

  static ComponentParts Parts();

 private:
  Task listing_;
};
