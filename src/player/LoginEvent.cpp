/*
 * Picks the schedule of the login event from the player's reward rows and the days since the
 * reward date. A player without rows counts as a regular one, while rows without group 10020 give
 * null.
 */
#include "player/LoginEvent.h"

#include "base/DayNumber.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/Containers.h"
#include "protocol/Quests.h"
#include "tables/Lookups.h"

using TBL::EventSystemTable::EventScheduler;

static constexpr int kEventGroup = 10020, kRegularPlayers = 1100, kReturningPlayers = 1200;

EventScheduler::Handle FindLoginEvent() {
  using Database::game::t_event_system_login_reward;
  using UIExtension::Table::GlobalWeight::Function;
  const auto& player = *Global::DataManager()->GameDataTable();
  const auto& rewards = player.m_t_event_system_login_reward_List;
  if (rewards.empty()) return EventScheduler::Find(kRegularPlayers);
  const auto reward = FindRow(rewards, &t_event_system_login_reward::event_group_id, kEventGroup);
  // The constant is looked up only if there is a reward, so the one null check below covers both.
  const auto daysAway = reward ? Function::GetGlobalWeightTableWithTag("ReturnUser_CheckDay") : nullptr;
  if (!daysAway) return nullptr;
  // Date() drops the time of day, so calendar days count: from the 3rd to shortly after midnight
  // on the 10th makes 7.
  const double days = (Global::NetworkManager()->Now().Date() - FromDayNumber(reward->reward_date)).TotalDays();
  const bool isBack = reward->user_type != 0 && days >= daysAway->value;
  return EventScheduler::Find(isBack ? kReturningPlayers : kRegularPlayers);
}
