/*
 * Covers a party raid from gathering to reward. Creating, quick joining and accepting an
 * invitation yield a channel address; StartLoding then fetches the monster data for the battle,
 * and End sends the open game's id with a timing sample and gets the results and the reward.
 * Leaving has no callback: it closes the session held by NetworkManager. Room, search and end
 * replies are forwarded whatever the outcome, so their callbacks have to look at the bool first.
 */
#include "network/requests/PartyRaidRequests.h"

#include "network/BattleRequest.h"
#include "protocol/Matches.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "tables/Messages.h"

using namespace GameSlice::GameServer;

// Creating and quick joining share this, so their callers get room index and address in the same
// order.
static auto WithRoom(PartyRaidRequests::RoomReceived received) {
  return [received](bool isDone, const auto& out) { received(isDone, out.out_room_index, out.out_room_proxy); };
}

void PartyRaidRequests::RequestMonsterAssaultDenCreateParty(int monsterdenId, RoomReceived received,
                                                            RequestFailed exception) {
  Ask<MonsterAssaultDenCreateParty>({{}, monsterdenId}, WithRoom(received), exception);
}

void PartyRaidRequests::RequestMonsterAssaultDenQuickJoinPart(int monsterdenId, RoomReceived received,
                                                              RequestFailed exception) {
  Start(Request<MonsterAssaultDenQuickJoinParty>{
      .in = {{}, monsterdenId},
      .results = CommonResults<MonsterAssaultDenQuickJoinParty>(WithRoom(received)),
      .exception = exception,
      .ControlLoadingWidget = false});
}

void PartyRaidRequests::RequestMonsterAssaultDenInviteJoinParty(int monsterdenId, std::int64_t room_index,
                                                                Callback<bool, const std::string&> received,
                                                                RequestFailed exception) {
  Ask<MonsterAssaultDenInviteJoinParty>(
      {{}, monsterdenId, room_index}, [=](bool isDone, const auto& out) { received(isDone, out.out_room_proxy); },
      exception);
}

void PartyRaidRequests::RequestMonsterAssaultDenPartyLeave() {
  NetworkManager& network = *Global::NetworkManager();
  // The session is looked up when this runs, not when it is made, and a null one is skipped. The
  // captured reference names the global manager and not a local, so it outlives this function.
  const auto leave = [&network] {
    if (const auto& room = network.NetworkGameSessionProxy()) room->CloseSession();
  };
  // `leave` goes in twice, through ShowFailure and as forcedAction, so that closing the session
  // doesn't hang on a successful answer.
  Start(Request<MonsterAssaultDenPartyLeave>{
      .in = {}, .exception = ShowFailure(leave), .forcedAction = leave, .ControlLoadingWidget = false});
}

void PartyRaidRequests::RequestMonsterAssaultDenPartyBanAsync(std::int64_t uid, Callback<bool, std::int64_t> received,
                                                              RequestFailed exception) {
  Ask<MonsterAssaultDenPartyBan>({{}, uid}, [=](bool isDone) { received(isDone, uid); }, exception);
}

void PartyRaidRequests::RequestMonsterAssaultDenSearch(std::string nick_name, Callback<bool, const Players&> received,
                                                       RequestFailed exception) {
  Ask<MonsterAssaultDenSearch>(
      {{}, nick_name}, [=](bool isDone, const auto& out) { received(isDone, out.out_display_raid_info); }, exception);
}

void PartyRaidRequests::RequestMonsterAssaultDenEntryReset(Callback<bool> received, RequestFailed exception) {
  Ask<MonsterAssaultDenEntryReset>({}, received, exception);
}

void PartyRaidRequests::RequestMonsterAssaultDenStartLoding(
    int monster_den_id, Callback<bool, const std::shared_ptr<GameSlice::waveMonsterAi>&> received,
    RequestFailed exception) {
  // The callback gets a null pointer on a failure, whatever the reply contains.
  AskForBattle<MonsterAssaultDenStartLoding>(
      {{}, monster_den_id},
      [=](bool isDone, const auto& out) { received(isDone, isDone ? out.out_waveMonsterAi : nullptr); }, exception);
}

void PartyRaidRequests::RequestMonsterAssaultDenEnd(
    Callback<bool, GameSlice::eGameResult, const Results&, const std::shared_ptr<GameSlice::RewardItem>&> received,
    RequestFailed exception) {
  const std::string game = GameOf(&Database::game::GameTables::m_t_monster_den);
  // The end can be reported only for an open game. Without one, `received` stays silent and only
  // `exception` is handed on.
  if (game.empty()) return AskNothing("MonsterAssaultDenEndAsync", exception);
  const auto answer = [received](bool isDone, const auto& out) {
    received(isDone, out.out_game_result, out.out_battle_result_list, out.out_reward_item);
  };
  Ask<MonsterAssaultDenEnd>({{}, game, TimingSample()}, answer, exception);
}

void PartyRaidRequests::RequestMonsterAssaultDenRevival(bool usecash, Callback<bool> received,
                                                        RequestFailed exception) {
  Ask<MonsterAssaultDenRevival>({{}, usecash}, received, exception);
}

// The values before `exception` are unnamed, so neither preset is used and `received` is never
// called.
void PartyRaidRequests::RequestMonsterAssaultDenSetPreset(int, int, Callback<bool>, RequestFailed exception) {
  AskNothing("MonsterAssaultDenSetPresetAsync", exception);
}
