#pragma once
#include "network/RequestTypes.h"

namespace Database::guild {
struct Guilds;
}
namespace GameSlice {
struct GuildInfo;
enum class GuildMessageType : std::int32_t;
enum class GuildPositionType : std::int32_t;
}  // namespace GameSlice

// Guild membership and administration. What the answers say of the player's own guild is in DataManager's guild table.
struct GuildRequests {
  using Guild = std::shared_ptr<Database::guild::Guilds>;
  using GuildList = List<std::shared_ptr<GameSlice::GuildInfo>>;

  // What the chat and the pages do when the guild tells of a change.
  Callback<> JoinGuildChannel;  // the channel counts as alive from then on
  Callback<> FinalizeGuildChannelSession;

  // The guilds that there are.
  void RequestGetGuildList(std::string search_text, int start_idx, int req_cnt,
                           Callback<const GuildList&, bool> received, RequestFailed exception);
  void RequestGetGuildRankingList(int competition_id, int start_idx, int req_cnt,
                                  Callback<const GuildList&, bool> received, RequestFailed exception);
  void RequestGuildAnotherInfo(std::int64_t another_guild_uid, Callback<const Guild&, bool> received,
                               RequestFailed exception);

  // Into a guild and out of it.
  void RequestCreateGuild(std::string guild_name, std::string guild_introduction, int guild_joinType,
                          int guild_symbol_back_pattern, int guild_symbol_pattern, Callback<bool> received,
                          RequestFailed exception);
  void RequestBreakupGuild(std::int64_t guild_uid, Callback<std::int64_t, bool> received, RequestFailed exception);
  void RequestJoinGuild(std::int64_t guild_uid, Callback<GameSlice::eErrorCode, std::int64_t, bool> received,
                        RequestFailed exception);
  void RequestJoinCancelGuild(std::int64_t guild_uid, Callback<std::int64_t, bool> received, RequestFailed exception);
  void RequestLeaveGuild(Callback<bool> received, RequestFailed exception);

  // The player's own guild.
  void RequestGetGuildInfo(Callback<bool> received, RequestFailed exception);
  void RequestChangeGuildInfo(std::string guild_introduction, int guild_joinType, int guild_symbol_back_pattern,
                              int guild_symbol_pattern, Callback<bool> received, RequestFailed exception);
  void RequestChangeGuildNotice(std::string notice, Callback<const std::string&, bool> received,
                                RequestFailed exception);
  void RequestSetGuildLevelUp(std::int64_t guild_uid, Callback<bool> received, RequestFailed exception);
  void RequesetApprovalGuild(std::int64_t app_uid, std::string app_user_nick_name,
                             Callback<GameSlice::eErrorCode, std::int64_t, const std::string&> received,
                             RequestFailed exception);
  void RequestJoinRejectionGuild(std::int64_t user_uid, Callback<std::int64_t, bool> received, RequestFailed exception);
  void RequestKickGuild(std::int64_t kick_uid, Callback<std::int64_t, bool> received, RequestFailed exception);
  void RequestChangeGuildUserAuthority(std::int64_t user_uid, GameSlice::GuildPositionType position,
                                       Callback<std::int64_t, GameSlice::GuildPositionType, bool> received,
                                       RequestFailed exception);
  // The game server has no such operation: ends in `exception`.
  void RequestAppointGuildUser(std::int64_t user_uid, int grade, Callback<std::int64_t, int, bool> received,
                               RequestFailed exception);

  // The public chat channel tells the guild's members and applicants of a change.
  void OnRefreshGuildInfo(std::int64_t target_uid, GameSlice::GuildMessageType msgType, std::int64_t guild_uid,
                          const std::string& msg);
};
