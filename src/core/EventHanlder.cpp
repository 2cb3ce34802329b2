/*
 * Puts a component on the current hub's list while it is enabled.
 */
#include "core/EventHanlder.h"

#include "core/EventHub.h"

void EventHanlder::OnEnabled() {
  if (EventHub* hub = EventHub::Current()) hub->ConnectHandler(this);
}

void EventHanlder::OnDisabled() {
  if (EventHub* hub = EventHub::Current()) hub->DisconnectHandler(this);
}
