/*
 * Lights the badges of rewards and messages that wait for the player: missions, achievements,
 * mail, friends, events and the hidden shop. The rules read the player's rows, some against the
 * clock or the tables, and one match is enough for a badge. Daily and weekly missions share one
 * test, which looks for missions to complete and then for reward boxes.
 */
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "player/ContentsManager.h"
#include "player/ContentsMission.h"
#include "player/HiddenShop.h"
#include "player/LoginEvent.h"
#include "player/badges/Rules.h"
#include "protocol/Characters.h"
#include "protocol/Containers.h"
#include "protocol/Mail.h"
#include "protocol/Social.h"
#include "tables/HotTimes.h"
#include "tables/MissionTable.h"
#include "tables/TableIndex.h"

using Database::game::GameTables;
using UIExtension::Table::ContentsMission::ConditionFunction;
using enum ContentsConditionsAttrib;

namespace {

enum MissionCategory : std::int16_t { kDaily = 1, kWeekly = 2 };

// One row can hold the ids of several boxes, so the id is looked for inside the rows.
bool IsBoxOpened(const GameTables& player, int id) {
  return std::ranges::any_of(player.m_t_mission_reward_List,
                             [id](const auto& opened) { return std::ranges::count(opened->ids, id) != 0; });
}

// Whether a mission can be completed, or a reward box is due for those that are.
template <class Mission>
bool HasMissionReward(const GameTables& player, const List<std::shared_ptr<Mission>>& missions,
                      MissionCategory category) {
  using TBL::MissionTable::MissionReward;
  if (std::ranges::any_of(missions,
                          [](const auto& each) { return ConditionFunction::CheckCanCompleteMission(*each); })) {
    return true;
  }
  const auto done =
      std::ranges::count_if(missions, [](const auto& each) { return ConditionFunction::CheckCompleteMission(*each); });
  // Without the first test a box that needs 0 would be due with nothing done. With 3 missions
  // done, a box at 3 is due unless it was opened, and one at 5 isn't.
  return done > 0 &&
         std::ranges::any_of(TableIndex<&MissionReward::MissionCategory>::Find(category),
                             [&](const auto* box) { return done >= box->NeedCount && !IsBoxOpened(player, box->ID); });
}

}  // namespace

void Set_new_hiddenStore(const GameTables& player, BadgeState& badges) {
  if (HiddenShopState(player) != GameSlice::eErrorCode::SUCCESS) return;
  // The empty list makes this badge last until the player has looked once; hiddenStore_notify
  // stays lit for as long as the rule finds the shop open.
  badges.open[new_hiddenStore];
  badges.Light(hiddenStore_notify);
}

void Set_Achievement_Notify(const GameTables& player, BadgeState& badges) {
  const auto isDone = [](const auto& each) { return ConditionFunction::CheckCanCompleteAchievement(*each); };
  if (std::ranges::any_of(player.m_t_achievement_List, isDone)) badges.Light(achievement_notify);
}

void Set_ContentsMisson_Daily_Notify(const GameTables& player, BadgeState& badges) {
  if (HasMissionReward(player, player.m_t_daily_mission_List, kDaily)) badges.Light(contentsmission_DAILY);
}

void Set_ContentsMisson_Weekly_Notify(const GameTables& player, BadgeState& badges) {
  if (HasMissionReward(player, player.m_t_weekly_mission_List, kWeekly)) badges.Light(contentsmission_Weekly);
}

void Set_Mail_Notify(const GameTables& player, BadgeState& badges) {
  const auto isUnread = [](const auto& mail) { return !mail->is_open; };
  if (std::ranges::any_of(player.m_t_mail_box_List, isUnread)) badges.Light(mail_notify);
}

void Set_FriendShipPointNotify(const GameTables& player, BadgeState& badges) {
  const int today = Global::NetworkManager()->Now().DayNumber();
  // Any other day counts, not just earlier ones: with today at 200, a friend at 199 lights the
  // badge and one at 200 doesn't.
  const auto isWaiting = [today](const auto& each) { return each->friendship_date != today; };
  if (std::ranges::any_of(player.m_t_friend_List, isWaiting)) badges.Light(friendship_point_notify);
}

void Set_FriendAcceptNotify(const GameTables& player, BadgeState& badges) {
  if (!player.m_t_friend_apply_List.empty()) badges.Light(friendAccept_notify);
}

void LevelUpEventNotify(const GameTables& player, BadgeState& badges) {
  using Database::game::t_event_system_level_up_reward;
  for (const auto& reward : TBL::EventSystemTable::LevelReward::Rows()) {
    // Passed over instead of ending the loop, so the rows needn't be sorted by level. At level 12
    // a reward at 10 is asked about, one at 15 isn't.
    if (player.m_t_character->level < reward.Level) continue;
    const bool isTaken = FindRow(player.m_t_event_system_level_up_reward_List, &t_event_system_level_up_reward::index,
                                 reward.ID) != nullptr;
    if (!isTaken) return badges.Light(levelupEvent_notify);
  }
}

void LogInEventNotify(const GameTables& player, BadgeState& badges) {
  constexpr int kDaysOfLogin = 110;
  if (player.m_t_event_system_login_reward_List.empty()) return;
  const auto event = FindLoginEvent();
  // No event, or one outside its time, leaves the badge off whatever rewards are listed.
  if (!event || !IsOpen(*event, Global::NetworkManager()->Now())) return;
  const auto isReward = [](int id) {
    const auto reward = TBL::EventSystemTable::LoginReward::Find(id);
    return reward && reward->EventType_ID == kDaysOfLogin;
  };
  // Ids that aren't login rewards of this type are passed over; one that is suffices.
  if (std::ranges::any_of(Global::ContentsManager()->Event_id_list, isReward)) badges.Light(loginEvent_notify);
}
