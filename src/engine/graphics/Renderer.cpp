/*
 * Lists enabled renderers in the render state and answers which mesh they show, how large their
 * box is and whether a camera sees it. Visibility and the choice of the coarse mesh both rest on
 * `WorldBounds`, which the subclasses derive from their mesh's bounds, so a box too small would
 * count as unseen while parts are in view.
 */
#include "engine/graphics/Renderer.h"

#include "engine/World.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Mesh.h"

#include <algorithm>
#include <cmath>

namespace Engine {

ComponentParts Renderer::Parts() {
  static constexpr Member fields[] = MEMBERS(Renderer, sharedMaterials, castsShadows, receivesShadows, coarseMesh);
  return {fields, {}};
}
ComponentParts MeshRenderer::Parts() {
  static constexpr Member fields[] = MEMBERS(MeshRenderer, mesh);
  return {fields, {}};
}
ComponentParts SkinnedRenderer::Parts() {
  static constexpr Member fields[] = MEMBERS(SkinnedRenderer, mesh, bones);
  return {fields, {}};
}

void Renderer::OnEnabled() { RenderState().renderers.push_back(this); }
void Renderer::OnDisabled() { std::erase(RenderState().renderers, Ref<Renderer>(this)); }

bool Renderer::IsVisible() const {
  if (!IsActiveAndEnabled()) return false;
  // The mask keeps the shift within 32 bits.
  const std::uint32_t layer = 1u << (Host()->Layer() & 31);
  const Bounds bounds = WorldBounds();
  return std::ranges::any_of(RenderState().cameras, [&](const Ref<Camera>& camera) {
    return camera && (camera->layers & layer) && camera->Sees(bounds, Host()->Layer());
  });
}

Ref<Mesh> Renderer::MeshFor(const Camera& camera) const {
  constexpr float kSmall = 0.2f;  // of the screen's height: there nobody sees a difference
  if (!coarseMesh) return ShownMesh();
  const Bounds bounds = WorldBounds();
  const float away = Distance(bounds.Center(), camera.Host()->Position());
  const float seen =
      2 * away * std::tan(glm::radians(camera.fieldOfView) / 2);  // metres from the screen's bottom to its top
  // At 60 degrees and 10 metres, `seen` is about 11.5 metres; on a viewport of height 1 anything
  // lower than 2.3 metres is shown coarse.
  return isAlwaysCoarse || bounds.Size().y * camera.viewport.height < kSmall * seen ? coarseMesh : ShownMesh();
}

Ref<Material> Renderer::OwnMaterial(std::size_t index) {
  // The flag is set by the first call, so later calls return the same copies instead of making new
  // ones.
  if (!std::exchange(ownsMaterials_, true)) {
    for (Ref<Material>& material : sharedMaterials) material = CopyMaterial(material);
  }
  return index < sharedMaterials.size() ? sharedMaterials[index] : nullptr;
}

// The box around a box that was turned.
static Bounds Placed(const Bounds& bounds, const SceneObject& object, float grown) {
  const Vector3 middle = object.ToWorld(bounds.Center());
  // Half the scaled diagonal reaches every corner however the object is turned: a cube of side 2
  // gets a reach of 1.73.
  const float reach = Length(Multiply(bounds.Size(), object.Scale())) * 0.5f * grown;
  return {middle - Vector3{reach, reach, reach}, middle + Vector3{reach, reach, reach}};
}

Bounds MeshRenderer::WorldBounds() const { return mesh ? Placed(mesh->bounds, *Host(), 1) : Bounds(); }

// Movements lead out of the box at rest: arms are raised, heads bow.
Bounds SkinnedRenderer::WorldBounds() const {
  if (!mesh) return {};
  Bounds bounds = Placed(mesh->bounds, *Host(), 1.2f);
  if (!bones.empty() && bones.front()) {  // the root may have been moved away from its object
    // Shifts the box by the root bone's distance from the object, keeping its size.
    const Vector3 way = bones.front()->Position() - Host()->Position();
    bounds.min += way, bounds.max += way;
  }
  return bounds;
}

}  // namespace Engine
