/*
 * Reports tutorial progress and the choice of battle items through Ask. The companion campaign
 * methods send their operation's name to AskNothing instead, with `exception` as the only
 * callback, so a caller must not wait for `received` there.
 */
#include "network/requests/TutorialRequests.h"

#include "network/Request.h"

using namespace GameSlice::GameServer;

// The callback gets the id but not isSkip, so it can't tell finished steps from skipped ones.
void TutorialRequests::RequestTutorialUpdateState(int tutorial_id, bool isSkip, Callback<int, bool> received,
                                                  RequestFailed exception) {
  Ask<Tutorial>({{}, tutorial_id, isSkip}, [=](bool isDone) { received(tutorial_id, isDone); }, exception);
}

// The list goes out as it stands: zeros are not removed, so the places keep their order.
void TutorialRequests::RequestIngameItmeUseSelectAsync(List<int> use_item_ids, Callback<bool> received,
                                                       RequestFailed exception) {
  Ask<ItmeUseSelect>({{}, use_item_ids}, received, exception);
}

void TutorialRequests::RequestCompanionCampaignMissionStart(int, List<int>, Callback<int, const List<int>&, bool>,
                                                            RequestFailed exception) {
  AskNothing("CompanionCampaignMissionStartAsync", exception);
}

void TutorialRequests::RequestCompanionCampaignMissionEnd(
    int, bool, Callback<const List<int>&, const std::shared_ptr<Database::game::GameTables>&, bool>,
    RequestFailed exception) {
  // The operation is named Done here, although the method says End.
  AskNothing("CompanionCampaignMissionDoneAsync", exception);
}

void TutorialRequests::RequestCompanionCampaignMissionCancel(int, Callback<int, bool>, RequestFailed exception) {
  AskNothing("CompanionCampaignMissionCancelAsync", exception);
}
