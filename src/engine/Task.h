#pragma once
#include "engine/Component.h"
namespace Engine {
class Scheduler {};
}  // namespace Engine
