#include "tables/HotTimes.h"

#include "tables/EventSystemTable.h"

bool IsOpen(const TBL::EventSystemTable::EventScheduler& schedule, DateTime now) {
  return now >= schedule.EventStartDay && now <= schedule.EventEndDay &&
         schedule.EventWeek[static_cast<std::size_t>(now.DayOfWeek())] == 1;
}

bool IsHotTime(const TBL::EventSystemTable::EventScheduler& schedule,
               const TBL::EventSystemTable::HotTimeReward& reward, DateTime now) {
  constexpr int kEveryType = 200;
  if (schedule.EventType_Value != reward.EventType_ID && schedule.EventType_Value != kEveryType) return false;
  if (!IsOpen(schedule, now)) return false;
  for (std::size_t i = 0; i < schedule.StartHms.size(); ++i) {
    if (schedule.StartHms[i] <= now && now <= schedule.EndHms[i]) return true;
  }
  return false;
}

// Large amounts don't survive a float.
int AtHotTime(int amount, float ratio) {
  return ratio == 1 ? amount : static_cast<int>(static_cast<float>(amount) * ratio);
}
