/*
 * Keeps the handler connected to the notification manager while it is enabled, if that manager
 * exists.
 */
#include "ui/EventHanlder.h"

#include "core/Global.h"
#include "ui/NotificationManager.h"

void EventHanlder::OnEnabled() {
  if (Global::NotificationManager()) Global::NotificationManager()->ConnectHandler(this);
}

void EventHanlder::OnDisabled() {
  if (Global::NotificationManager()) Global::NotificationManager()->DisconnectHandler(this);
}
