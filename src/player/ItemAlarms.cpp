/*
 * Collects the ids of items the player has seen and reports them to the server together.
 * SendConfirmedItemList takes ids off only when its request is reported done, so after a failure
 * the next call sends them again.
 */
#include "player/ItemAlarms.h"

#include "core/Global.h"
#include "network/requests/QuestRequests.h"
#include "player/NotificationManager.h"
#include "tables/Messages.h"

#include <algorithm>

void ItemAlarms::AddNewItemNotify(std::int64_t itemuid) {
  if (!std::ranges::count(notifiedItemUIDList_, itemuid)) notifiedItemUIDList_.push_back(itemuid);
}

void ItemAlarms::SendConfirmedItemList() {
  if (notifiedItemUIDList_.empty()) return;
  // The copy keeps ids apart that are added while the request is under way: with 5 and 7 sent and
  // 9 added since, the reply leaves 9.
  const auto received = [this, sent = notifiedItemUIDList_](bool isDone) {
    if (isDone) std::erase_if(notifiedItemUIDList_, [&](auto uid) { return std::ranges::count(sent, uid) != 0; });
  };
  NotificationManager* const owner = Global::NotificationManager();
  Requests<QuestRequests>().RequestRemoveAlarmItem(notifiedItemUIDList_, {owner, received}, ShowFailure());
}
