/*
 * Both functions take the same schedule row and the network manager's clock: one finds a chapter's
 * reward while a hot time runs, the other the end of the present window.
 */
#include "player/HotTime.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "tables/HotTimes.h"

using TBL::EventSystemTable::EventScheduler;
using TBL::EventSystemTable::HotTimeReward;

HotTimeReward::Handle FindHotTime(int chapterId) {
  const auto reward = HotTimeReward::FindIf([=](const auto& row) { return row.EventType_Value == chapterId; });
  const auto schedule = EventScheduler::Find(kHotTimeSchedule);
  // A missing reward or schedule gives null, just like a time outside the hot time.
  return reward && schedule && IsHotTime(*schedule, *reward, Global::NetworkManager()->Now()) ? reward : nullptr;
}

std::optional<DateTime> HotTimeEnd(int eventType) {
  constexpr int kEveryType = 200;
  const auto schedule = EventScheduler::Find(kHotTimeSchedule);
  if (!schedule || (eventType != kEveryType && eventType != schedule->EventType_Value)) return {};
  const DateTime now = Global::NetworkManager()->Now();
  const auto window = FindWindow(*schedule, now);
  if (!window) return {};
  // A window that ends on a later day is cut to the last tick of today, one tick before midnight.
  return std::min(schedule->EndHms[*window], now.Date() + TimeSpan(TimeSpan::kTicksPerDay - 1));
}
