#include "player/HotTime.h"

#include "core/Global.h"
#include "network/NetworkManager.h"

using TBL::EventSystemTable::EventScheduler;
using TBL::EventSystemTable::HotTimeReward;

static bool IsRunning(const EventScheduler& schedule, DateTime now) {
  if (now < schedule.EventStartDay || now > schedule.EventEndDay) return false;
  if (schedule.EventWeek[static_cast<std::size_t>(now.DayOfWeek())] != 1) return false;
  for (std::size_t i = 0; i < schedule.StartHms.size(); ++i) {
    if (schedule.StartHms[i] <= now && now <= schedule.EndHms[i]) return true;
  }
  return false;
}

HotTimeReward::Handle FindHotTime(int chapterId) {
  constexpr int kHotTime = 5100, kEveryType = 200;
  const auto reward = HotTimeReward::FindIf([=](const auto& row) { return row.EventType_Value == chapterId; });
  const auto schedule = EventScheduler::Find(kHotTime);
  if (!reward || !schedule) return nullptr;
  const int type = schedule->EventType_Value;
  const bool isMeant = type == reward->EventType_ID || type == kEveryType;
  return isMeant && IsRunning(*schedule, Global::NetworkManager()->Now()) ? reward : nullptr;
}
