#pragma once
#include "engine/Component.h"

namespace Engine {

// Whose ears count. What can be heard is the same everywhere so far.
class AudioListener : public Component {};

}  // namespace Engine
