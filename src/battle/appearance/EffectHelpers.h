#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Camera.h"

// Small helpers that effects carry.

// What strikes from one place to another, such as lightning: whoever shows the effect tells it where it ends.
class LightningInterface {
 public:
  virtual ~LightningInterface() = default;
  virtual void SetCamera(const Ref<Camera>& camera) = 0;
  virtual bool IsStaticPath() const = 0;
  virtual void SetEndPathPoint(const Ref<SceneObject>& end) = 0;
};

// Goes with its target along the axes that are set; along the others it keeps to its offset in the world.
class fxBone : public Component {
 public:
  Ref<SceneObject> target;
  Vector3 offset;
  bool X = true, Y = false, Z = true;

  static ComponentParts Parts();
  void LateUpdate() override;
};

// Particles begin as their object is turned.
class ParticleSystemController : public Component {
 public:
  bool syncStartRotation3D = true;

  static ComponentParts Parts();
  void Update() override;
};

// Lights up a battle for a moment, in real time.
class lightningEffect : public Component {
 public:
  float duration = 0.1f, lightningSpeed = 10, lightningIntensity = 100;

  static ComponentParts Parts();
  void OnEnabled() override;
  void OnDisabled() override;
  void Update() override;

 private:
  void UpdateLightning(float intensity);

  float elapsed_ = 0, intensity_ = 0;
};
