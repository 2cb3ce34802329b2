/*
 * Sends the companion league's operations, each through Ask, and keeps no state of its own.
 * Callers that need the standing get it from the answer by way of WithStanding; the others hear
 * only success or failure, some with the id they asked about. Arguments aren't checked here, so
 * what the caller passes is what the server gets.
 */
#include "network/requests/CompanionBattleRequests.h"

#include "network/Request.h"
#include "protocol/Battles.h"
#include "protocol/Matches.h"

using namespace GameSlice::GameServer;

// Passes the standing on after a failure too, so receivers have to expect a null pointer with
// false. The return type is deduced, so this has to stay above its first use.
static auto WithStanding(CompanionBattleRequests::StandingReceived received) {
  return [received](bool isDone, const auto& out) { received(isDone, out.result_info); };
}

void CompanionBattleRequests::RequestCompanionBattleUserCheckAsync(StandingReceived received, RequestFailed exception) {
  Ask<CompanionBattleUserCheck>({}, WithStanding(received), exception);
}

void CompanionBattleRequests::RequestCompanionBattleTicketRefreshAsync(Callback<bool> received,
                                                                       RequestFailed exception) {
  Ask<CompanionBattleTicketRefresh>({}, received, exception);
}

void CompanionBattleRequests::RequestCompanionBattleUserRefreshAsync(Callback<bool> received, RequestFailed exception) {
  Ask<CompanionBattleUserRefresh>({}, received, exception);
}

void CompanionBattleRequests::RequestCompanionBattleStartAsync(std::int64_t battle_uid,
                                                               Callback<bool, std::int64_t> received,
                                                               RequestFailed exception) {
  // The id comes from the call, not from the answer: a start of battle 42 tells 42 with true and
  // with false alike.
  Ask<CompanionBattleStart>({{}, battle_uid}, [=](bool isDone) { received(isDone, battle_uid); }, exception);
}

void CompanionBattleRequests::RequestCompanionBattleEndAsync(std::int16_t count, GameSlice::eGameResult result,
                                                             StandingReceived received, RequestFailed exception) {
  // The operation takes the result before the count, the reverse of this method's parameters.
  Ask<CompanionBattleEnd>({{}, result, count}, WithStanding(received), exception);
}

void CompanionBattleRequests::RequestCompanionBattleGroupAsync(int reader_id, List<int> character_ids,
                                                               Callback<bool> received, RequestFailed exception) {
  // Ids of 0 are sent along, unlike in the arena challenge's group request.
  Ask<CompanionBattleGroup>({{}, reader_id, character_ids}, received, exception);
}

void CompanionBattleRequests::RequestCompanionBattleRewardAsync(int reward_id, Callback<bool, int> received,
                                                                RequestFailed exception) {
  Ask<CompanionBattleReward>({{}, reward_id}, [=](bool isDone) { received(isDone, reward_id); }, exception);
}
