/*
 * Hands out the rewards for logging in and for reaching a level. LoginRewards works out what is
 * due today from one record for each event group; TakeLoginReward accepts an id from that list
 * alone and moves the record on by a day. WelcomeBack puts the records of a player who was long
 * away on the calendar of user type 1, and the first reward taken there puts the record back on
 * type 0.
 */
#include "base/DayNumber.h"
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/Quests.h"
#include "server/Rules.h"
#include "tables/EventSystemTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

List<int> LoginRewards(const Player& player) {
  List<int> due;
  for (const auto& reward : player.data.All<TBL::EventSystemTable::LoginReward>()) {
    const auto* const taken = Find(player.tables.m_t_event_system_login_reward_List,
                                   &t_event_system_login_reward::event_group_id, reward.EventGroup_ID);
    const bool isDue = !taken || taken->reward_date != player.now.DayNumber();
    // reward_count is the number of days already taken: after 3 the row for day 4 is due. A group
    // without a record starts with user type 0 and day 1.
    const int userType = taken ? taken->user_type : 0, day = taken ? taken->reward_count + 1 : 1;
    if (isDue && reward.User_Type == userType && reward.EventType_Value == day) due.Items().push_back(reward.ID);
  }
  return due;
}

// Of a day or a level.
static void GiveReward(Player& player, const auto& reward) {
  player.Give(kGoldItem, reward.Reward_Gold);
  player.Give(kCashItem, reward.Reward_Cash);
  player.Give(reward.Reward_ItemID, reward.Reward_Item_Quantity);
}

// Of a reward's calendar.
static int CountDays(const Player& player, const TBL::EventSystemTable::LoginReward& reward) {
  const auto& all = player.data.All<TBL::EventSystemTable::LoginReward>();
  return static_cast<int>(std::ranges::count_if(all, [&](const auto& each) {
    return each.EventGroup_ID == reward.EventGroup_ID && each.User_Type == reward.User_Type;
  }));
}

static void TakeLoginReward(Player& player, int id) {
  const List<int> due = LoginRewards(player);
  // The list is worked out anew, so a second request on the same day fails here: the first one has
  // stored today's date.
  if (std::ranges::find(due, id) == due.end()) throw Refusal{Code::GAME_EVENT_SYSTEM_LOGIN_REWARD_ALREADY};
  const auto& reward = player.data.Get<TBL::EventSystemTable::LoginReward>(id);
  auto& record = FindOrAdd(player.tables.m_t_event_system_login_reward_List,
                           &t_event_system_login_reward::event_group_id, reward.EventGroup_ID);
  record.reward_date = player.now.DayNumber();
  if (record.user_type != 0) {  // from now on the ordinary days go on
    record.user_type = 0;
    // The place in the ordinary calendar comes back: if 4 days had been taken before the absence,
    // the count is 4 again and day 5 is due tomorrow.
    record.reward_count = std::exchange(record.last_reward_count, 0);
  } else if (++record.reward_count >= CountDays(player, reward)) {
    // In a calendar of 7 days the seventh reward brings the count to 7, which becomes 0, and day 1
    // is due next.
    record.reward_count = 0;  // the calendar begins anew
  }
  GiveReward(player, reward);
}

void WelcomeBack(Player& player) {
  for (const auto& record : player.tables.m_t_event_system_login_reward_List) {
    // The absence is measured from the last reward taken in this group, not from the last visit.
    const double away = (player.now.Date() - FromDayNumber(record->reward_date, player.now)).TotalDays();
    // A record that has been switched must be left alone: a second pass would overwrite the saved
    // count with the 0 that now stands in reward_count.
    if (record->user_type != 0 || away < player.Weight("ReturnUser_CheckDay")) continue;
    record->user_type = 1;
    record->last_reward_count = std::exchange(record->reward_count, 0);
  }
}

static void TakeLevelReward(Player& player, int id) {
  const auto& reward = player.data.Get<TBL::EventSystemTable::LevelReward>(id);
  auto& taken = player.tables.m_t_event_system_level_up_reward_List;
  if (Find(taken, &t_event_system_level_up_reward::index, id)) {
    throw Refusal{Code::GAME_EVENT_SYSTEM_LEVEL_UP_REWARD_ALREADY};
  }
  if (player.tables.m_t_character->level < reward.Level) throw Refusal{Code::FAILURE};
  // The entry itself is the mark that the reward was taken; the search above relies on it.
  Add(taken, &t_event_system_level_up_reward::index, id);
  GiveReward(player, reward);
}

const AddRules rules{
    On<EventSystemDaysLoginReward>([](Player& player, const auto& in, auto&) { TakeLoginReward(player, in.event_id); }),
    On<EventSystemLevelUpReward>([](Player& player, const auto& in, auto&) { TakeLevelReward(player, in.index); })};
