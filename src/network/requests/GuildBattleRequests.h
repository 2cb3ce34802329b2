#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
struct CompetitionUser;
struct DisplayGameTables;
struct GuildInfo;
struct GuildRaidRoomInfo;
enum class GuildRaidType : std::int32_t;
enum class eGameResult : std::int32_t;
}  // namespace GameSlice

// Guild competitions and raids. Whatever comes with the answers comes with success only.
struct GuildBattleRequests {
  using Room = std::shared_ptr<GameSlice::GuildRaidRoomInfo>;

  void RequestFindGuildMatch(Callback<const std::shared_ptr<GameSlice::GuildInfo>&, bool> received,
                             RequestFailed exception);
  void RequestAppointGuildMatchUser(int competition_id,
                                    List<std::shared_ptr<GameSlice::CompetitionUser>> match_user_list,
                                    Callback<bool> received, RequestFailed exception);
  using Participants = List<std::shared_ptr<GameSlice::DisplayGameTables>>;
  void RequestGameStartGuildBattle(int competition_id, List<std::int64_t> user_uids,
                                   Callback<const Participants&, bool> received, RequestFailed exception);
  // Tells the points that the guild has won.
  void RequestGameEndGuildBattle(int competition_id, GameSlice::eGameResult game_result, Callback<int, bool> received,
                                 RequestFailed exception);

  void RequestChangeGuildRaidInfo(int monster_id, std::int64_t raid_time, Callback<int, std::int64_t, bool> received,
                                  RequestFailed exception);
  void RequestAppointGuildRaidUser(List<std::int64_t> user_uids, Callback<bool> received, RequestFailed exception);
  void RequestGuildRaidChannelList(Callback<const List<Room>&, bool> received, GameSlice::GuildRaidType raidType,
                                   RequestFailed exception);
  // Tells the address of the room's channel.
  void RequestGuildRaidJoinChannel(std::int16_t guildRaidID, Callback<const std::string&, const Room&, bool> received,
                                   RequestFailed exception);
  // Tells what the player gets; address and room stay empty. Without a reward for that raid nothing is asked, and
  // nobody hears.
  void RequestGuildRaidReward(std::int16_t guildRaidID,
                              Callback<const std::string&, const Room&, const List<int>&, bool> received,
                              RequestFailed exception);
};
