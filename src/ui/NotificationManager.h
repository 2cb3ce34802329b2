#pragma once
#include "core/ManagerBase.h"
#include "ui/EventHanlder.h"
#include "ui/badges/Badges.h"
#include "ui/events/EventPopups.h"
#include "ui/events/ItemAlarms.h"
#include "ui/events/ItemTracking.h"

#include <variant>

class NotificationManagerSetting : public ManagerSetting {
 public:
  bool useDebugLog = false;  // tells in the log who heard each event

  static ComponentParts Parts();
};

// Brings events to the screens: changes of the player's state, pages that open, answers of the platform. Says which
// buttons bear a badge, and opens popups for what has become possible.
class NotificationManager : public GlobalManager<NotificationManagerSetting>,
                            public Badges,
                            public EventPopups,
                            public ItemTracking,
                            public ItemAlarms {
 public:
  using Argument = std::variant<int, bool, std::string, ChangedNames>;

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override { AllDisconnectHandler(); }

  void ConnectHandler(const Ref<EventHanlder>& handler);
  void DisconnectHandler(const Ref<EventHanlder>& handler);
  void AllDisconnectHandler();
  void UpdateHandler();  // disconnects those that are hidden

  // Calls the method of that name on every active handler: pages first, then widgets, then the others. One that
  // connects meanwhile waits for the next event. What a handler throws ends the event and reaches the caller. The
  // result is empty, or tells why nobody was called.
  std::string NotifyToEventHandler(std::string_view methodName, const std::vector<Argument>& args);

  void Log(std::string_view message) const { Write("ffffffff", message); }
  void LogWarning(std::string_view message) const { Write("ffff00ff", message); }
  void LogError(std::string_view message) const { Write("ff0000ff", message); }

 private:
  void ForgetPlayer();
  static void Write(std::string_view colour, std::string_view message);

  std::vector<Ref<EventHanlder>> handlers_;  // the highest order first
};
