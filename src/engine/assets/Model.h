#pragma once
#include "engine/SceneObject.h"
#include "engine/assets/Asset.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Engine {

// The template of a model from a binary glTF file: its bones by name, and beside them an object for each mesh, with its
// renderer. `assets` gets the meshes and materials, which must live as long as anything shows them. Throws where the
// file can't be used.
Ref<SceneObject> ReadModel(std::string_view name, std::string_view glb, std::vector<std::unique_ptr<Asset>>& assets);

}  // namespace Engine
