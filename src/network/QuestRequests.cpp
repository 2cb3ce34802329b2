/*
 * Sends the ids of seen items as an AlarmItemRemove request and passes both callbacks on to Ask.
 */
#include "network/QuestRequests.h"

#include "network/Request.h"

using namespace GameSlice::GameServer;

void QuestRequests::RequestRemoveAlarmItem(std::vector<std::int64_t> copiedNotifiedItemUIDs, Callback<bool> received,
                                           RequestFailed exception) {
  Ask<AlarmItemRemove>({{}, copiedNotifiedItemUIDs}, received, exception);
}
