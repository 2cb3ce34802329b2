#pragma once
#include "engine/Component.h"

// Puts a tooltip where it is read best: above what it tells of, or else below, and wholly on the screen. Call it once
// its text stands.
void PlaceTooltip(const Ref<Component>& tooltip, const Ref<Component>& of);
