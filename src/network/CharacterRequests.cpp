/*
 * Asks the game server for its list of servers, creates a character, and signs the character in
 * and out. Each request hands Start its input, what the result codes lead to, and what to do when
 * it fails; where the reply brings a server list, a further handler stores it in the DataManager.
 * Signing in sets HasLoginCharacter and keeps the access token, and signing out sends that token
 * and clears the flag, so the two have to alternate.
 */
#include "network/Request.h"

#include "engine/Device.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

// Null as long as the DataManager or the PluginManager is missing. Signing in and out then report
// a refusal and send nothing.
std::shared_ptr<GameSlice::LogInfo> NetworkManager::GetLogInfo() const {
  DataManager* const data = Global::DataManager();
  if (!data || !Global::PluginManager()) return nullptr;
  auto info = std::make_shared<GameSlice::LogInfo>();
  info->device_width = ThisDevice().screenWidth;
  info->device_height = ThisDevice().screenHeight;
  info->device_model = data->Market_device_model;
  info->os_name = data->Market_osname;
  info->os_ver = data->Market_os_ver;
  info->mac_addr = data->Market_mac_addr;
  info->nation = data->nation;
  info->app_channel = data->Market_app_channel;
  info->app_ver = data->GetAppVersion();
  return info;
}

void NetworkManager::RequestGameServerInfo(Callback<bool> received, RequestFailed exception) {
  DataManager& data = *Global::DataManager();
  // AID_EMPTY counts as success here, so the caller hears true for both codes.
  const auto succeed = [received](const auto&) { received(true); };
  Start<GameSlice::GameServer::ServerInfo>(
      *this, {.in = {Login_Sessionid, data.Market_aid, data.Market_server, data.Market_username, data.Market_device_id},
              .results = {{Code::FAILURE, [received](const auto&) { received(false); }},
                          {Code::SUCCESS, succeed},
                          {Code::AID_EMPTY, succeed}},
              .exception = exception,
              .delivered = [this, &data](const auto& out) {
                // The server's time is taken over along with the list, which replaces the former
                // one whole.
                SetNow(out.now);
                data.DisplayGameServerInfos = {out.server_info_list.begin(), out.server_info_list.end()};
              }});
}

void NetworkManager::RequestCreateCharacter(int character_id, std::string nick_name,
                                            std::vector<std::int64_t> customize_data,
                                            std::shared_ptr<GameSlice::LogInfo> logInfo, Callback<bool> received,
                                            RequestFailed exception) {
  // The reply's handler keeps a reference to data, so the DataManager has to outlive the request.
  DataManager& data = *Global::DataManager();
  Start<CreateCharacter>(*this, {.in = {Login_Sessionid, data.Market_aid, data.Market_server, data.Market_username,
                                        data.Market_old_username, character_id, nick_name, customize_data, logInfo},
                                 .results = {{Code::FAILURE, [received](const auto&) { received(false); }},
                                             {Code::SUCCESS, [received](const auto&) { received(true); }}},
                                 .exception = exception,
                                 .delivered = [&data](const auto& out) {
                                   data.DisplayGameServerInfos = {out.server_info_list.begin(),
                                                                  out.server_info_list.end()};
                                 }});
}

void NetworkManager::RequestLoginCharacter(Callback<bool, std::int64_t> received, RequestFailed exception) {
  const auto logInfo = GetLogInfo();
  // Answered before this method returns: a second sign-in, or one without log info, gives false
  // and -1 and sends nothing.
  if (HasLoginCharacter || !logInfo) return received(false, -1);
  DataManager& data = *Global::DataManager();
  Start<LoginCharacter>(*this, {.in = {Login_Sessionid, data.Market_aid, data.Market_server, data.Market_username,
                                       data.Market_device_id, data.GameDataTable()->uid, logInfo},
                                .results = {{Code::FAILURE, [received](const auto&) { received(false, -1); }},
                                            {Code::SUCCESS,
                                             [this, received](const auto& out) {
                                               // Set before received is called, so that what it
                                               // starts already finds the login and its token in
                                               // place.
                                               HasLoginCharacter = true;
                                               accessToken_ = out.out_access_token;
                                               received(true, accessToken_);
                                             }}},
                                .exception = exception});
}

void NetworkManager::RequestLogoutCharacter(std::string command, Callback<const std::string&, bool> received,
                                            RequestFailed exception) {
  const auto logInfo = GetLogInfo();
  // Without a login there is no token to send. The command comes back unchanged, so the caller can
  // tell which sign-out this answers.
  if (!HasLoginCharacter || !logInfo) return received(command, false);
  Start<LogoutCharacter>(*this, {.in = {accessToken_, Global::DataManager()->GameDataTable()->uid, logInfo},
                                 .results = {{Code::FAILURE, [=](const auto&) { received(command, false); }},
                                             {Code::SUCCESS,
                                              [=, this](const auto&) {
                                                // Cleared on success only: after a FAILURE the login
                                                // still counts, and signing out can be tried again.
                                                HasLoginCharacter = false;
                                                received(command, true);
                                              }}},
                                 .exception = exception});
}
