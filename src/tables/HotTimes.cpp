/*
 * Tests a moment against an event's days, weekdays and windows, each test building on the one
 * before, and scales amounts.
 */
#include "tables/HotTimes.h"

#include "tables/EventSystemTable.h"

bool IsOpen(const TBL::EventSystemTable::EventScheduler& schedule, DateTime now) {
  return now >= schedule.EventStartDay && now <= schedule.EventEndDay &&
         schedule.EventWeek[static_cast<std::size_t>(now.DayOfWeek())] == 1;
}

std::optional<std::size_t> FindWindow(const TBL::EventSystemTable::EventScheduler& schedule, DateTime now) {
  if (!IsOpen(schedule, now)) return {};
  // Of lists of unequal length the surplus is ignored: three starts and two ends make two windows.
  // Where windows overlap, the first counts.
  for (std::size_t i = 0; i < std::min(schedule.StartHms.size(), schedule.EndHms.size()); ++i) {
    if (schedule.StartHms[i] <= now && now <= schedule.EndHms[i]) return i;
  }
  return {};
}

bool IsHotTime(const TBL::EventSystemTable::EventScheduler& schedule,
               const TBL::EventSystemTable::HotTimeReward& reward, DateTime now) {
  constexpr int kEveryType = 200;
  if (schedule.EventType_Value != reward.EventType_ID && schedule.EventType_Value != kEveryType) return false;
  return FindWindow(schedule, now).has_value();
}

// Large amounts don't survive a float.
int AtHotTime(int amount, float ratio) {
  // A float holds whole numbers exactly up to 16777216, so at ratio 1 an amount of 16777217 has to
  // bypass it.
  return ratio == 1 ? amount : static_cast<int>(static_cast<float>(amount) * ratio);
}
