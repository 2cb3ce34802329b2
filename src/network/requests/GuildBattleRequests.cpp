/*
 * Carries guild competitions and raids to the game server. Most calls fill a message and let `Ask`
 * send it; two competition calls build the `Request` themselves to give it a packet name. Lambdas
 * sort the answers: on success they pass the server's data on, on failure a null, a zero or an
 * empty list. Claiming a raid reward first looks up the player's row in the local guild table,
 * because the message needs that row's key.
 */
#include "network/requests/GuildBattleRequests.h"

#include "network/Request.h"
#include "protocol/Guild.h"
#include "protocol/GuildLists.h"

using namespace GameSlice::GameServer;

void GuildBattleRequests::RequestFindGuildMatch(Callback<const std::shared_ptr<GameSlice::GuildInfo>&, bool> received,
                                                RequestFailed exception) {
  // Callbacks here take the data first and the bool last. The null pointer keeps a failed answer's
  // guild from the caller.
  Ask<GuildMatchFind>(
      {}, [=](bool isDone, const auto& out) { received(isDone ? out.guild_tables : nullptr, isDone); }, exception);
}

void GuildBattleRequests::RequestAppointGuildMatchUser(
    int competition_id, List<std::shared_ptr<GameSlice::CompetitionUser>> match_user_list, Callback<bool> received,
    RequestFailed exception) {
  // The message type speaks of a competition but the packet of a match, so the name is given
  // outright.
  Start(Request<GuildCompetitionUserAppoint>{.in = {{}, competition_id, match_user_list},
                                             .results = CommonResults<GuildCompetitionUserAppoint>(received),
                                             .exception = exception,
                                             .packet = "GuildMatchUserAppointAsync"});
}

void GuildBattleRequests::RequestGameStartGuildBattle(int competition_id, List<std::int64_t> user_uids,
                                                      Callback<const Participants&, bool> received,
                                                      RequestFailed exception) {
  const auto answer = [=](bool isDone, const auto& out) {
    // `Participants()` gives both branches the same type. The resulting temporary lasts for the
    // call, so a callback that wants to keep the list must copy it.
    received(isDone ? out.out_user_list : Participants(), isDone);
  };
  // This packet name has no `Async` at its end, unlike the one above. It must match what the
  // server expects, so don't align the two.
  Start(Request<GuildCompetitionGameStart>{.in = {{}, competition_id, user_uids, TimingSample()},
                                           .results = CommonResults<GuildCompetitionGameStart>(answer),
                                           .exception = exception,
                                           .packet = "GuildCompetitionGameStart"});
}

void GuildBattleRequests::RequestGameEndGuildBattle(int competition_id, GameSlice::eGameResult game_result,
                                                    Callback<int, bool> received, RequestFailed exception) {
  Ask<GuildCompetitionGameEnd>(
      {{}, competition_id, game_result, TimingSample()},
      [=](bool isDone, const auto& out) { received(isDone ? out.out_point : 0, isDone); }, exception);
}

void GuildBattleRequests::RequestChangeGuildRaidInfo(int monster_id, std::int64_t raid_time,
                                                     Callback<int, std::int64_t, bool> received,
                                                     RequestFailed exception) {
  // The answer carries no data; monster and time are the ones asked for.
  Ask<GuildRaidInfoChange>(
      {{}, monster_id, raid_time}, [=](bool isDone) { received(monster_id, raid_time, isDone); }, exception);
}

void GuildBattleRequests::RequestAppointGuildRaidUser(List<std::int64_t> user_uids, Callback<bool> received,
                                                      RequestFailed exception) {
  Ask<GuildRaidUserAppoint>({{}, user_uids}, received, exception);
}

void GuildBattleRequests::RequestGuildRaidChannelList(Callback<const List<Room>&, bool> received,
                                                      GameSlice::GuildRaidType raidType, RequestFailed exception) {
  Ask<GuildRaidChannelList>(
      {{}, raidType},
      [=](bool isDone, const auto& out) { received(isDone ? out.out_channel_list : List<Room>(), isDone); }, exception);
}

void GuildBattleRequests::RequestGuildRaidJoinChannel(std::int16_t guildRaidID,
                                                      Callback<const std::string&, const Room&, bool> received,
                                                      RequestFailed exception) {
  const auto answer = [received](bool isDone, const auto& out) {
    // Leaves early so that neither the address nor the room of a failed answer is read.
    if (!isDone) return received("", nullptr, false);
    received(out.out_channel_room, out.out_room_info, true);
  };
  Ask<GuildRaidJoinChannel>({{}, guildRaidID}, answer, exception);
}

void GuildBattleRequests::RequestGuildRaidReward(
    std::int16_t guildRaidID, Callback<const std::string&, const Room&, const List<int>&, bool> received,
    RequestFailed exception) {
  const DataManager& data = *Global::DataManager();
  // The guild table may not be there, for instance before any guild data has come.
  if (!data.GameGuildTable.table) return;
  const auto& rewards = data.GameGuildTable.table->m_t_raid_reward_List;
  // Both conditions are needed, as the list can hold rows of other players and other raids. For
  // uid 7 and raid 3, the rows (7, 2) and (8, 3) are passed over and (7, 3) is taken.
  const auto reward = std::ranges::find_if(rewards, [&](const auto& row) {
    return row->uid == data.GameDataTable()->uid && row->guild_raid_id == guildRaidID;
  });
  if (reward == rewards.end()) return;
  List<int> drops = std::vector<int>();  // of all tries
  // The answer uses the drops gathered by the last lambda, which appends to its own copy of the
  // List; that works as long as copies share their elements. A failure gets a new empty list, even
  // if an earlier try brought something.
  Ask<GuildRaidReward>(
      {{}, guildRaidID, (*reward)->key},
      [=](bool isDone) { received("", nullptr, isDone ? drops : List<int>(), isDone); }, exception,
      [drops](const auto& out) mutable { drops.Append(out.out_drop_list); });
}
