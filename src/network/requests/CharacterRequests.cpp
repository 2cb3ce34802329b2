/*
 * Takes the player from the account's list of characters through creation and login to logout, and
 * fetches profiles and the campaign ranking. The list lives in the DataManager; whether a
 * character is signed in, its uid and its token live in the NetworkManager, where login and logout
 * both read and change them. Requests that move the player between login page and game suspend the
 * reports first and resume them only on success, so after a refusal they stay off until a later
 * request succeeds.
 */
#include "network/requests/CharacterRequests.h"

#include "core/LogManager.h"
#include "network/Request.h"
#include "platform/SdkRequests.h"
#include "rpc/bridge/CoroutineDelegator.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

// The player is between login page and game: failures of what is left of the old screens aren't reported until the
// request has succeeded.
static void SuspendReports() { CoroutineDelegator::SetReporting(false); }
static void ResumeReports() { CoroutineDelegator::SetReporting(true); }

static void TakeCharacters(const List<std::shared_ptr<GameSlice::DisplayGameServerInfo>>& characters) {
  auto& all = Global::DataManager()->DisplayGameServerInfos;
  all = {characters.begin(), characters.end()};
  // Later code looks into each entry without a check, such as the search by nick name after a
  // creation, so no null may stay in the list.
  std::erase(all, nullptr);
}

void CharacterRequests::RequestGameServerInfo(Callback<bool> received, RequestFailed exception) {
  const DataManager& data = *Global::DataManager();
  NetworkManager& network = *Global::NetworkManager();
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, fmt::format("sessionId :* market_aid :{}", data.Market_aid));
  SuspendReports();
  const auto succeed = [received](const auto&) {
    ResumeReports();
    received(true);
  };
  // Built by hand instead of with Ask, because a third result, AID_EMPTY, counts as success too.
  // The clock and the list are taken in `delivered`, which is there for every result, so they are
  // replaced on FAILURE as well.
  Start(Request<GameSlice::GameServer::ServerInfo>{
      .in = {network.Login_Sessionid, data.Market_aid, data.Market_server, data.Market_username, data.Market_device_id},
      .results = {{Code::FAILURE, [received](const auto&) { received(false); }},
                  {Code::SUCCESS, succeed},
                  {Code::AID_EMPTY, succeed}},
      .exception = exception,
      .delivered = [&network](const auto& out) {
        network.SetNow(out.now);
        TakeCharacters(out.server_info_list);
      }});
}

void CharacterRequests::RequestCreateCharacter(int character_id, std::string nick_name,
                                               std::vector<std::int64_t> customize_data,
                                               std::shared_ptr<GameSlice::LogInfo> logInfo, Callback<bool> received,
                                               RequestFailed exception) {
  const DataManager& data = *Global::DataManager();
  SuspendReports();
  const auto answer = [nick_name, received](bool isDone, const auto& out) {
    if (!isDone) return received(false);  // the list stays: a refusal brings none
    TakeCharacters(out.server_info_list);
    ResumeReports();
    const auto& all = Global::DataManager()->DisplayGameServerInfos;
    // The answer brings the whole list and doesn't mark the new character, so it is found by its
    // nick name. If it isn't there, only the SDK's event is left out; the creation still counts as
    // done.
    const auto created = std::ranges::find(all, nick_name, &GameSlice::DisplayGameServerInfo::nick_name);
    if (created != all.end()) SdkG3dUpLoadUserInfo::Send_Create_Roll(**created);
    received(true);
  };
  Ask<CreateCharacter>(
      {Global::NetworkManager()->Login_Sessionid, data.Market_aid, data.Market_server, data.Market_username,
       data.Market_old_username, character_id, nick_name, customize_data, logInfo},
      answer, exception);
}

void CharacterRequests::RequestLoginCharacter(Callback<bool, std::int64_t> received, RequestFailed exception) {
  NetworkManager& network = *Global::NetworkManager();
  // Where a logout has failed, the server decides.
  const bool isSignedIn = network.HasLoginCharacter && !network.wantsToLeave_;
  const auto logInfo = isSignedIn ? nullptr : network.GetLogInfo();
  // Ends here when a character is signed in and no logout was tried, or when there is no log info.
  // Nothing is sent then, and the token is told as -1.
  if (!logInfo) return received(false, -1);
  const DataManager& data = *Global::DataManager();
  // Copied before sending, so that signedInUid_ names the character the login was for, even if the
  // player's state changes meanwhile.
  const std::int64_t uid = data.GameDataTable()->uid;
  SuspendReports();
  const auto answer = [&network, uid, received, exception](bool isDone, const auto& out) {
    // Without an answer nobody knows whether the server has signed the character in, so this isn't
    // told as a refusal.
    if (!isDone && network.IsAnswerLost()) return exception(Code::FAILURE, nullptr);
    if (!isDone) return received(false, -1);
    ResumeReports();
    // All of the sign-in is stored before `received` runs, so that what the caller starts from
    // there finds it complete.
    network.HasLoginCharacter = true;
    network.wantsToLeave_ = false;
    network.signedInUid_ = uid;
    network.accessToken_ = out.out_access_token;
    received(true, network.accessToken_);
    SdkG3dUpLoadUserInfo::Send_Enter_Server();
  };
  Ask<LoginCharacter>({network.Login_Sessionid, data.Market_aid, data.Market_server, data.Market_username,
                       data.Market_device_id, uid, logInfo},
                      answer, exception, [this](const auto& out) { TakeEventIds(out.out_event_id_list); });
}

void CharacterRequests::RequestLogoutCharacter(std::string command, Callback<const std::string&, bool> received,
                                               RequestFailed exception) {
  NetworkManager& network = *Global::NetworkManager();
  const auto logInfo = network.HasLoginCharacter ? network.GetLogInfo() : nullptr;
  if (!logInfo) return received(command, false);
  // Set before the answer is known and kept if the logout fails. The next login is then sent
  // although HasLoginCharacter is still true; only a successful login clears it.
  network.wantsToLeave_ = true;
  SuspendReports();
  const auto answer = [&network, command, received](bool isDone) {
    if (!isDone) return received(command, false);
    ResumeReports();
    network.HasLoginCharacter = false;
    received(command, true);
    SdkG3dExit::Send_LEAVE_SERVER();
  };
  // The screens may have released the player's state already.
  Ask<LogoutCharacter>({0, network.signedInUid_, logInfo}, answer, exception);
}

void CharacterRequests::RequestCharacterInfo(std::int64_t character_uid,
                                             Callback<std::int64_t, const Profile&, bool> received,
                                             RequestFailed exception) {
  Ask<CharacterInfo>(
      {0, character_uid},
      [=](bool isDone, const auto& out) { received(character_uid, isDone ? out.redis_character : nullptr, isDone); },
      exception);
}

// Differs from the overload above in more than the type of the uid: it suspends the reports and
// tells only success, not the profile.
void CharacterRequests::RequestCharacterInfo(int character_uid, Callback<bool> received, RequestFailed exception) {
  SuspendReports();
  const auto answer = [received](bool isDone) {
    if (isDone) ResumeReports();
    received(isDone);
  };
  Ask<CharacterInfo>({0, character_uid}, answer, exception);
}

void CharacterRequests::RequestCampaignRankInfosAsync(
    bool forceRquest, Callback<const CampaignRankBasicInfo&, const Rankers&, bool> received, RequestFailed exception) {
  const auto answer = [received](bool isDone, const auto& out) {
    // The braces fill CampaignRankBasicInfo by position, so the order of its fields matters;
    // _remainTime gets no value and stays 0. The figures are passed on after a failure too, but
    // the list is then empty.
    received({out.out_score, out.out_hi_score, out.out_rank, out.out_rank_per}, isDone ? out.out_list_rank : Rankers(),
             isDone);
  };
  Ask<SingleGameRankInfo>({0, Global::DataManager()->GameDataTable()->uid, forceRquest}, answer, exception);
}
