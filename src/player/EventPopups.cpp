#include "player/EventPopups.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Storage.h"
#include "platform/SdkRequests.h"
#include "player/ContentsMission.h"
#include "player/NotificationManager.h"
#include "player/Quest.h"
#include "player/Tutorial.h"
#include "protocol/Characters.h"
#include "protocol/Player.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using Database::game::GameTables;
using Database::game::t_quest;
using enum EventNotificationType;

namespace {

constexpr std::string_view kQuestWidget = "Widgets/QuestWidget";

using Ids = std::optional<std::vector<int>>;

// None without any mission: that says nothing of those that were announced.
Ids DoneMissions(const auto& missions) {
  if (missions.empty()) return std::nullopt;
  std::vector<int> ids;
  for (const auto& mission : missions) {
    using UIExtension::Table::ContentsMission::ConditionFunction;
    if (ConditionFunction::CheckCanCompleteMission(*mission)) ids.push_back(mission->id);
  }
  return ids;
}

Ids DoneAchievements(const GameTables& player) {
  using namespace UIExtension::Table::ContentsMission;
  std::vector<int> steps;
  for (const auto& each : player.m_t_achievement_List) {
    if (ConditionFunction::CheckCanCompleteAchievement(*each)) {
      steps.push_back(Function::GetAchievement(*each)->Achievement_ID);
    }
  }
  return steps;
}

// What can be completed is announced once: the device keeps the ids.
struct News {
  std::string_view key;
  bool comesAgain;  // with the same id, on another day
  Ids (*find)(const GameTables& player);
};

constexpr News kNews[] = {
    {},
    {"NOTIFY_DAILY", true, [](const GameTables& player) { return DoneMissions(player.m_t_daily_mission_List); }},
    {"NOTIFY_WEEKLY", true, [](const GameTables& player) { return DoneMissions(player.m_t_weekly_mission_List); }},
    {"NOTIFY_ACHIEVEMENT", false, DoneAchievements},
};

// Ids that the device keeps for the character who is signed in: [{"id":5},{"id":8}], or nothing.
std::vector<int> LoadEventData(std::string_view eventkey) {
  const auto text = Preferences().Get<std::string>(KeyOfCharacter(eventkey));
  std::vector<int> ids;
  for (const auto& entry : nlohmann::json::parse(text, nullptr, false)) {
    if (entry.contains("id") && entry["id"].is_number_integer()) ids.push_back(entry["id"]);
  }
  return ids;
}

void SaveEventData(std::string_view eventkey, const std::vector<int>& idlist) {
  nlohmann::json entries = nlohmann::json::array();
  for (const int id : idlist) entries.push_back({{"id", id}});
  Preferences().Set(KeyOfCharacter(eventkey), idlist.empty() ? "" : entries.dump());
  Preferences().Flush();
}

}  // namespace

// In the order in which the player hears of them.
const EventPopups::Kind EventPopups::kinds[] = {
    &EventPopups::ShowQuest,         &EventPopups::ShowNews<daily>,
    &EventPopups::ShowNews<weekly>,  &EventPopups::ShowNews<achievement>,
    &EventPopups::ShowLevelUp,       &EventPopups::ShowTutorial,
    &EventPopups::ShowCollectedItem,
};

void EventPopups::EventNotify() {
  pending_ = kinds;
  // The quest that the player is looking at needn't come again.
  const bool isLooking = Global::Screens().IsOpen(kQuestWidget) && !shownQuests_.empty();
  shownQuests_.erase(shownQuests_.begin(), shownQuests_.end() - (isLooking ? 1 : 0));
  EventNotifyRefresh();
}

void EventPopups::EventNotifyRefresh() {
  const auto player = Global::DataManager()->GameDataTable();
  if (!player || Global::Screens().IsBusy()) return;
  while (!pending_.empty()) {
    if ((this->*pending_.front())(*player)) return;  // the same kind may have more to tell
    pending_ = pending_.subspan(1);
  }
}

// A quest that can be started comes before one whose reward can be taken. The popup may close without either; then the
// others have their turn.
bool EventPopups::ShowQuest(const GameTables& player) {
  using UIExtension::Table::Quest::ConditionFunction;
  if (Global::GameManager()->Setting()->_disableQuest) return false;
  if (Global::Screens().IsOpen(kQuestWidget)) return true;  // the rest waits for its end
  const auto find = [&](const auto& isDue) -> std::shared_ptr<t_quest> {
    for (const auto& quest : player.m_t_quest_List) {
      if (std::ranges::count(shownQuests_, quest)) continue;
      if (isDue(*quest) && !ConditionFunction::FindDialogue(*quest).empty()) return quest;
    }
    return nullptr;
  };
  auto quest = find([](const t_quest& each) { return !each.is_reward && !each.is_next; });
  if (!quest) quest = find(ConditionFunction::CheckCanCompleteQuest);
  if (!quest) return false;
  shownQuests_.push_back(quest);
  Global::Screens().Open(kQuestWidget, quest);
  return true;
}

template <EventNotificationType type>
bool EventPopups::ShowNews(const GameTables& player) {
  const News& news = kNews[static_cast<std::size_t>(type)];
  const Ids done = news.find(player);
  if (!done) return false;
  const std::vector<int> announced = LoadEventData(news.key);
  const bool isNew = std::ranges::any_of(*done, [&](int id) { return !std::ranges::count(announced, id); });
  if (isNew || (news.comesAgain && done->size() < announced.size())) SaveEventData(news.key, *done);
  if (isNew) Global::Screens().Open("Widgets/EventNotificationWidget", EventNotificationData{type});
  return isNew;
}

bool EventPopups::ShowLevelUp(const GameTables& player) {
  const int level = player.m_t_character->level;
  if (level <= std::exchange(playerLevel_, level)) return false;
  Global::Screens().Open("Widgets/LevelUpWidget", {});
  SdkG3dLevelInfo::Send_Level_Up();
  return true;
}

bool EventPopups::ShowTutorial(const GameTables& player) {
  const auto* const next = FindTutorial(player);
  Global::IsTutorial_Ing = next != nullptr;
  if (next) StartTutorial(next->tutorial_id);
  return next != nullptr;
}

bool EventPopups::ShowCollectedItem(const GameTables&) {
  const NotificationManager& notifications = *Global::NotificationManager();
  if (!notifications.IsTrackingItemEventSatisfy()) return false;
  pending_ = {};  // nothing comes after it
  Global::Screens().Open("Widgets/ItemGetCompleteWidget", *notifications.TrackedItem());
  return true;
}
