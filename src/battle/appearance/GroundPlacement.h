#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

// Keeps a flat effect on the ground of the battle. Without one it stays where it is.
class SetEffectHeight : public Component {
 public:
  void OnStarted() override { LateUpdate(); }
  void LateUpdate() override { PutOnGround(*Host()); }

 protected:
  void PutOnGround(const SceneObject& below) const;  // what moves above it
};

// The same below a moving parent.
class GroundProjectionEffect : public SetEffectHeight {
 public:
  void LateUpdate() override;
};

// The round shadow of a character: below its foot, and paler the higher that is.
class SetShadowPosition : public Component {
 public:
  Ref<SceneObject> foot;
  float height = 0;  // of the ground where there is no battle
  float heightScale = 1;

  static ComponentParts Parts();
  void OnStarted() override { Update(); }
  void Update() override;
};

// Slides to the middle of its parent, and stays there.
class GoLocalCenterWhenStart : public Component {
 public:
  float durationTime = 1;

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;

 private:
  float remaining_ = 0;
  Vector3 start_;
};
