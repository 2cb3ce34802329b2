#pragma once
#include "engine/graphics/Renderer.h"

namespace Engine {

// How the particles beside it look that fill a space, such as rain: by the "_MainColor" of a material of their own.
class ParticleRenderer : public Renderer {
 public:
  Ref<Mesh> ShownMesh() const override { return nullptr; }
  Bounds WorldBounds() const override { return {}; }
  void OnCreated() override;
  void OnDestroyed() override;
};

}  // namespace Engine
