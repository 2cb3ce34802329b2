#include "player/HotTime.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "tables/HotTimes.h"

using TBL::EventSystemTable::EventScheduler;
using TBL::EventSystemTable::HotTimeReward;

HotTimeReward::Handle FindHotTime(int chapterId) {
  const auto reward = HotTimeReward::FindIf([=](const auto& row) { return row.EventType_Value == chapterId; });
  const auto schedule = EventScheduler::Find(kHotTimeSchedule);
  return reward && schedule && IsHotTime(*schedule, *reward, Global::NetworkManager()->Now()) ? reward : nullptr;
}
