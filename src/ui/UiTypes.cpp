#include "ui/UiTypes.h"

#include "engine/ComponentType.h"
#include "ui/events/ItemTracking.h"

void RegisterUiTypes() { RegisterComponent<TrackingItemEvent>(); }
