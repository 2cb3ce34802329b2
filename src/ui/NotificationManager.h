#pragma once
#include "core/ManagerBase.h"

class NotificationManagerSetting : public ManagerSetting {};

// Brings changes of the player's state to the screens, and marks what is new.
class NotificationManager : public GlobalManager<NotificationManagerSetting> {};
