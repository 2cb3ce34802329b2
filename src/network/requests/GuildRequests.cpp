/*
 * Handles guild membership and administration: most calls send one message and give the caller's
 * own arguments back with the result. Where the reason of a refusal matters, `AskForCode` is used
 * with the error codes that the answer is to deal with. The player's own guild is also kept
 * locally in `DataManager`, and `RequestGetGuildInfo` clears it when the server says that there is
 * no such membership. `OnRefreshGuildInfo` reacts to messages from the chat: it adjusts channel
 * and page first, then asks for the guild anew.
 */
#include "network/requests/GuildRequests.h"

#include "network/Request.h"
#include "protocol/GuildLists.h"
#include "protocol/Social.h"
#include "tables/Messages.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using GameSlice::GuildMessageType;
using System::Linq::EnumExtensions;

void GuildRequests::RequestGetGuildList(std::string search_text, int start_idx, int req_cnt,
                                        Callback<const GuildList&, bool> received, RequestFailed exception) {
  // The full name is needed, because inside this class `GuildList` means the list type of the
  // callbacks. The guilds are passed on whether or not the request succeeded.
  Ask<GameSlice::GameServer::GuildList>(
      {{}, true, search_text, start_idx, req_cnt},
      [=](bool isDone, const auto& out) { received(out.guild_tables, isDone); }, exception);
}

void GuildRequests::RequestGetGuildRankingList(int competition_id, int start_idx, int req_cnt,
                                               Callback<const GuildList&, bool> received, RequestFailed exception) {
  // As with the plain list, a failed answer's guilds reach the callback too, with false beside
  // them.
  Ask<GuildCompetitionRankingList>(
      {{}, competition_id, start_idx, req_cnt},
      [=](bool isDone, const auto& out) { received(out.guild_tables, isDone); }, exception);
}

void GuildRequests::RequestGuildAnotherInfo(std::int64_t another_guild_uid, Callback<const Guild&, bool> received,
                                            RequestFailed exception) {
  // Here the field is named rather than placed by position. On failure the caller gets a null
  // guild.
  Ask<GuildAnotherInfo>(
      {.guild_uid = another_guild_uid},
      [=](bool isDone, const auto& out) { received(isDone ? out.guild_tables : nullptr, isDone); }, exception);
}

void GuildRequests::RequestCreateGuild(std::string guild_name, std::string guild_introduction, int guild_joinType,
                                       int guild_symbol_back_pattern, int guild_symbol_pattern, Callback<bool> received,
                                       RequestFailed exception) {
  // The message takes the symbol pattern before the back pattern, the reverse of this method's
  // parameters. A call with back pattern 2 and pattern 5 sends 5, then 2. All of them are ints, so
  // the compiler would not notice a mix-up.
  Ask<GuildCreate>(
      {{}, guild_name, guild_introduction, guild_joinType, guild_symbol_pattern, guild_symbol_back_pattern}, received,
      exception);
}

void GuildRequests::RequestBreakupGuild(std::int64_t guild_uid, Callback<std::int64_t, bool> received,
                                        RequestFailed exception) {
  Ask<GuildBreakup>({{}, guild_uid}, [=](bool isDone) { received(guild_uid, isDone); }, exception);
}

void GuildRequests::RequestJoinGuild(std::int64_t guild_uid, Callback<Code, std::int64_t, bool> received,
                                     RequestFailed exception) {
  // The bool merely sums up the code. A player who is in the guild already gets
  // GUILD_ALREADY_JOINED_GUILD, the uid and false.
  const auto answer = [=](Code code, const auto&) { received(code, guild_uid, code == Code::SUCCESS); };
  // These refusals are listed so that the callback can tell the player which one it was.
  AskForCode<GuildJoin>({{}, guild_uid},
                        {Code::GUILD_MAX_JOIN_USER_COUNT, Code::GUILD_ALREADY_JOINED_GUILD,
                         Code::USER_GUILD_MAX_JOIN_COUNT, Code::GUILD_INFO_EMPTY},
                        answer, exception);
}

void GuildRequests::RequestJoinCancelGuild(std::int64_t guild_uid, Callback<std::int64_t, bool> received,
                                           RequestFailed exception) {
  Ask<GuildJoinCancel>({{}, guild_uid}, [=](bool isDone) { received(guild_uid, isDone); }, exception);
}

void GuildRequests::RequestLeaveGuild(Callback<bool> received, RequestFailed exception) {
  Ask<GuildLeave>({}, received, exception);
}

// In no guild any more. What is known of the old one must not mix with the next.
static void ClearMembership() {
  DataManager& data = *Global::DataManager();
  if (!data.GameDataTable()) return;  // signed out meanwhile
  // Changed in place: the record stays, and a `guild_uid` of 0 means no guild.
  Database::game::t_guild& membership = *data.GameDataTable()->m_t_guild;
  membership.guild_uid = 0;
  membership.guild_name.clear();
  data.Init(data.GameGuildTable);
}

void GuildRequests::RequestGetGuildInfo(Callback<bool> received, RequestFailed exception) {
  const auto answer = [received](Code code, const auto&) {
    // Cleared before the callback, which therefore finds the player without a guild. The order
    // matters, as the other code below is treated the opposite way.
    if (code == Code::GAME_NOT_JOIN_GUILD) ClearMembership();
    received(code == Code::SUCCESS);
    if (code == Code::GUILD_INFO_EMPTY) ClearMembership();  // the callback has still seen the guild
  };
  // Both codes must be in this list, since the answer acts on them.
  AskForCode<GuildInfo>({}, {Code::GUILD_INFO_EMPTY, Code::GAME_NOT_JOIN_GUILD}, answer, exception);
}

void GuildRequests::RequestChangeGuildInfo(std::string guild_introduction, int guild_joinType,
                                           int guild_symbol_back_pattern, int guild_symbol_pattern,
                                           Callback<bool> received, RequestFailed exception) {
  // The two patterns change places here as well, just as when a guild is created.
  Ask<GuildInfoChange>({{}, guild_introduction, guild_joinType, guild_symbol_pattern, guild_symbol_back_pattern},
                       received, exception);
}

void GuildRequests::RequestChangeGuildNotice(std::string notice, Callback<const std::string&, bool> received,
                                             RequestFailed exception) {
  // The callback gets the text that was sent, not one from the server.
  Ask<GuildNoticeChange>({{}, notice}, [=](bool isDone) { received(notice, isDone); }, exception);
}

void GuildRequests::RequestSetGuildLevelUp(std::int64_t guild_uid, Callback<bool> received, RequestFailed exception) {
  Ask<GuildLevelUp>({{}, guild_uid}, received, exception);
}

void GuildRequests::RequesetApprovalGuild(std::int64_t app_uid, std::string app_user_nick_name,
                                          Callback<Code, std::int64_t, const std::string&> received,
                                          RequestFailed exception) {
  // There is no bool here: the caller has to compare the code with SUCCESS itself.
  const auto answer = [=](Code code, const auto&) { received(code, app_uid, app_user_nick_name); };
  AskForCode<GuildApproval>({{}, app_uid}, {Code::GUILD_APPLY_JOIN_GUILD_CANCEL}, answer, exception);
}

void GuildRequests::RequestJoinRejectionGuild(std::int64_t user_uid, Callback<std::int64_t, bool> received,
                                              RequestFailed exception) {
  Ask<GuildJoinRejection>({{}, user_uid}, [=](bool isDone) { received(user_uid, isDone); }, exception);
}

void GuildRequests::RequestKickGuild(std::int64_t kick_uid, Callback<std::int64_t, bool> received,
                                     RequestFailed exception) {
  Ask<GuildKick>({{}, kick_uid}, [=](bool isDone) { received(kick_uid, isDone); }, exception);
}

void GuildRequests::RequestChangeGuildUserAuthority(std::int64_t user_uid, GameSlice::GuildPositionType position,
                                                    Callback<std::int64_t, GameSlice::GuildPositionType, bool> received,
                                                    RequestFailed exception) {
  Ask<GuildUserAuthorityChange>(
      {{}, user_uid, position}, [=](bool isDone) { received(user_uid, position, isDone); }, exception);
}

void GuildRequests::RequestAppointGuildUser(std::int64_t, int, Callback<std::int64_t, int, bool>,
                                            RequestFailed exception) {
  // None of the arguments are sent, and the callback is not kept.
  AskNothing("GuildUserAppointAsync", exception);
}

void GuildRequests::OnRefreshGuildInfo(std::int64_t target_uid, GuildMessageType msgType, std::int64_t guild_uid,
                                       const std::string&) {
  const auto& state = Global::DataManager()->GameDataTable();
  if (!state) return;  // signed out meanwhile
  // Others in the guild hear of the change too. For them channel and page stay as they are, and
  // just the guild's data is fetched again.
  const bool isPlayer = target_uid == state->uid;
  if (msgType == GuildMessageType::Approval && isPlayer) JoinGuildChannel();
  if (msgType == GuildMessageType::Expel && isPlayer) {
    // An applicant can be turned away by one guild while being a member of another. With own guild
    // 30 and a message from guild 12, the channel of 30 stays open, but the page is still left.
    // The comparison must come before the request below, whose answer may set `guild_uid` to 0.
    if (guild_uid == state->m_t_guild->guild_uid) FinalizeGuildChannelSession();
    Global::Screens().BackCurrentPage();
  }
  // Nobody waits for the result. The request is made for its effect on the local data, which
  // includes clearing the membership after an expulsion.
  RequestGetGuildInfo({}, ShowFailure());
}
