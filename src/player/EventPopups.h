#pragma once
#include "base/Value.h"
#include "engine/Event.h"
#include "protocol/PlayerState.h"

#include <limits>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class RewardItemCollection;

// What "Widgets/RewardCompleteWidget" is opened with.
struct NotificationEntity {
  std::string NotifyMessage;
  std::shared_ptr<RewardItemCollection> RewardCollection;  // none for a message alone
};

enum class EventNotificationType { none, daily, weekly, achievement, levelup, contentsopen };

// What "Widgets/EventNotificationWidget" is opened with.
struct EventNotificationData {
  EventNotificationType type = EventNotificationType::none;
};

// Tells the player of what has just become possible, outside battles and with one popup after the other: a quest, then
// missions and achievements that can be completed, a new level, the tutorial, an item that was collected. Each popup
// calls EventNotifyRefresh when it has closed, which may be at once.
class EventPopups {
 public:
  Callback<int> StartTutorial;  // or goes on with it

  // Opens what is due first. Pages call it when they were entered and when the player's state has changed.
  void EventNotify();
  // Opens what is due next, if a popup was still to come.
  void EventNotifyRefresh();

 protected:
  // The next character's level is no news.
  void ForgetLevel() { playerLevel_ = std::numeric_limits<int>::max(); }

 private:
  using GameTables = Database::game::GameTables;
  // Tells of one kind of event, if there is one.
  using Kind = bool (EventPopups::*)(const GameTables& player);
  static const Kind kinds[];

  bool ShowQuest(const GameTables& player);
  template <EventNotificationType type>
  bool ShowNews(const GameTables& player);
  bool ShowLevelUp(const GameTables& player);
  bool ShowTutorial(const GameTables& player);
  bool ShowCollectedItem(const GameTables& player);

  std::span<const Kind> pending_;
  std::vector<std::shared_ptr<Database::game::t_quest>> shownQuests_;  // since the first kind's turn
  int playerLevel_ = std::numeric_limits<int>::max();                  // as the player knows it
};
