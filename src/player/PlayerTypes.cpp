/*
 * Makes TrackingItemEvent known to the engine as a component type.
 */
#include "player/PlayerTypes.h"

#include "engine/ComponentType.h"
#include "player/ItemTracking.h"

void RegisterPlayerTypes() { RegisterComponent<TrackingItemEvent>(); }
