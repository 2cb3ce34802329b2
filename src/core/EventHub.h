#pragma once
#include "core/EventHanlder.h"

#include <variant>

// Brings events to the screens: changes of the player's state, pages that open, answers of the platform.
class EventHub {
 public:
  using Argument = std::variant<int, bool, std::string, ChangedNames, GuildRaidRoom, GuildRaidPlayers>;

  // None before the notification manager is made, and after its end.
  static EventHub* Current() { return current_; }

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

 protected:
  EventHub() { current_ = this; }
  virtual ~EventHub() { End(); }
  void End() {
    if (current_ == this) current_ = nullptr;
  }
  virtual bool TellsWhoHears() const = 0;

 private:
  static void Write(std::string_view colour, std::string_view message);

  static inline EventHub* current_ = nullptr;
  std::vector<Ref<EventHanlder>> handlers_;  // the highest order first
};
