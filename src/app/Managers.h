#pragma once
#include "core/Global.h"

#include <span>

// How each manager of the client is made, in the order in which the root object makes them.
std::span<const ManagerMaker> AllManagers();

// Registers the component types of all folders, and the order of their updates with the present world.
void RegisterAllTypes();
void SetUpdateOrder();
