#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

// A picture of a body that stays where the body was, glows and fades.
class CharacterMotionBlur : public Component {
 public:
  void SetBlurInfo(const Renderer& renderer, const Color& color, float duration);
  void Update() override;
  void OnDestroyed() override;

 private:
  float age_ = 0, duration_ = 0;
  Ref<Mesh> ownMesh_;  // none where it shows that of the body itself
  Ref<Material> material_;
};
