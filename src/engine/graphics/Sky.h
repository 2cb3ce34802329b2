#pragma once
#include "engine/graphics/Material.h"

namespace Engine {

// The sky of the present scene. One of its own stands there until it is destroyed.
Ref<Material> SkyMaterial();
void SetSkyMaterial(const Ref<Material>& sky);

// Switches a variant of all shaders that know it.
void SetKeyword(std::string_view keyword, bool on);

}  // namespace Engine
