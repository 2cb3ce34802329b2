#pragma once

namespace Engine {

// Registers the component types of this folder.
void RegisterEngineTypes();

}  // namespace Engine
