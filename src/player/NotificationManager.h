#pragma once
#include "core/EventHub.h"
#include "core/ManagerBase.h"
#include "player/EventPopups.h"
#include "player/ItemAlarms.h"
#include "player/ItemTracking.h"
#include "player/badges/Badges.h"

class NotificationManagerSetting : public ManagerSetting {
 public:
  bool useDebugLog = false;  // tells in the log who heard each event

  static ComponentParts Parts();
};

// The hub of events, and what it tells the player: which buttons bear a badge, and popups for what has become possible.
class NotificationManager : public GlobalManager<NotificationManagerSetting>,
                            public EventHub,
                            public Badges,
                            public EventPopups,
                            public ItemTracking,
                            public ItemAlarms {
 public:
  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override {
    AllDisconnectHandler();
    End();
  }

 private:
  void ForgetPlayer();
  bool TellsWhoHears() const override { return setting_->useDebugLog; }
};
