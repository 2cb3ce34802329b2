#pragma once
#include "engine/Component.h"

namespace Engine {

// Marks the object whose bones are animated. So far it plays nothing.
class Animator : public Component {};

}  // namespace Engine
