#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"
#include "engine/Task.h"

#include <string>

namespace Engine {
class Mesh;
class MeshRenderer;
class Renderer;
class Rigidbody;
class SkinnedRenderer;
}  // namespace Engine
class DestructedBody;

// A piece of a character that one sees break off: a horn, a plate. It follows the part of the body with its key: it
// glows the more the part is hurt, falls off when that breaks, and grows back with it.
class DestructableBody : public Component {
 public:
  std::string linkedPartBodyColliderKeyName;
  Ref<BodyCollider> linkedPartBodyCollider;
  std::string destructedBodyResourcePath;  // what falls to the ground
  float restoreSpeed = 2;                  // of its size, in a second

  const Ref<Character>& OwnerCharacter() const { return owner_; }
  // After the character's bodies were made ready for a battle.
  void SetOwnerCharacter(const Ref<Character>& owner);
  void DestroyBody();
  void RestoreBody();
  void UpdateRimPower();

  static ComponentParts Parts();
  void LateUpdate() override;

 private:
  Task DropDebris();
  void Show(bool show);

  Ref<Character> owner_;
  Ref<SceneObject> debrisResource_;
  bool isRestoreState_ = false;
  float destructedScale_ = 1;
};

// What has broken off. It comes to rest, sinks into the ground and goes back to its pool.
class DestructedBody : public Component {
 public:
  float fallingFadeOutTime = 1;  // seconds to sink; 0 leaves it there
  float fallingLength = 10;      // metres

  // Takes the shape that the piece has at this moment.
  void Initialize(const Ref<SkinnedRenderer>& renderer);

  static ComponentParts Parts();
  void LateUpdate() override;

 private:
  Ref<Mesh> mesh_;
  bool isFallingFadeOut_ = false;
  float fallingTime_ = 0;
  Vector3 fallingStartPosition_;
  Quaternion fallingStartRotation_;
};
