#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

#include <string>

// Beside the animator of a thing that strikes by itself, such as a mine: it gives the animator its controller, whose
// events arm the thing.
class AnimationEventLinker : public Component {
 public:
  Ref<AttackCollider> root;
  std::string controllerPath;

  void ActivateLandMine();

  static ComponentParts Parts();
  void OnCreated() override;
};
