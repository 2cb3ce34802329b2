#pragma once
#include "engine/ComponentType.h"
#include "engine/graphics/Material.h"

namespace Engine {

class Camera;
class Mesh;

// Shows a mesh. It can be asked whether somebody sees it, also where nothing is drawn.
class Renderer : public Component {
 public:
  std::vector<Ref<Material>> sharedMaterials;  // the mesh is drawn once with each
  ShaderValues values;                         // of this renderer alone
  bool castsShadows = true, receivesShadows = true;
  int maximumDetail = -1;  // of its shaders, below 300 without outlines; -1 for as much as the device can show

  Ref<Mesh> coarseMesh;  // of fewer triangles, for shadows and from afar; none where that saves nothing
  bool isAlwaysCoarse = false;

  virtual Ref<Mesh> ShownMesh() const = 0;
  virtual Bounds WorldBounds() const = 0;
  // The coarse one where it is small on that camera's screen.
  Ref<Mesh> MeshFor(const Camera& camera) const;
  // By an enabled camera, as it stands now.
  bool IsVisible() const;
  // Gives this renderer materials of its own, and the one of that index.
  Ref<Material> OwnMaterial(std::size_t index = 0);

  void OnEnabled() override;
  void OnDisabled() override;
  static ComponentParts Parts();

 private:
  bool ownsMaterials_ = false;
};

class MeshRenderer : public Renderer {
 public:
  Ref<Mesh> mesh;
  Ref<Mesh> ShownMesh() const override { return mesh; }
  Bounds WorldBounds() const override;
  static ComponentParts Parts();
};

// Its mesh follows bones.
class SkinnedRenderer : public Renderer {
 public:
  Ref<Mesh> mesh;
  std::vector<Ref<SceneObject>> bones;  // in the mesh's order
  Ref<Mesh> ShownMesh() const override { return mesh; }
  Bounds WorldBounds() const override;
  static ComponentParts Parts();
};

}  // namespace Engine
