/*
 * Copies the built-in "Particle" material on creation and destroys what `sharedMaterials` holds
 * together with the component.
 */
#include "engine/graphics/ParticleRenderer.h"

namespace Engine {

void ParticleRenderer::OnCreated() { sharedMaterials = {CopyMaterial(BuiltInMaterial("Particle"))}; }

void ParticleRenderer::OnDestroyed() {
  for (const Ref<Material>& material : sharedMaterials) Destroy(Ref<Asset>(material));
}

}  // namespace Engine
