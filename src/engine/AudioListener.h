#pragma once
#include "engine/Component.h"

namespace Engine {

// Sounds that have a place are heard from here. Only one is to be enabled at a time.
class AudioListener : public Component {};

}  // namespace Engine
