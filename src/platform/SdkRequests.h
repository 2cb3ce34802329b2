#pragma once
#include "base/DateTime.h"

#include <cstdint>
#include <string>

namespace GameSlice {
struct DisplayGameServerInfo;
}

// What the client asks of the platform's SDK. All of it acts on phones only and says whether it did; answers come to
// PluginManager, which screens use for whatever they wait for.

struct SdkG3dInitialize {
  static bool Send();
};
struct SdkG3dLogin {
  static bool Send();  // false also where the SDK fails
};
struct SdkG3dLogout {
  static bool Send();
};
struct SdkG3dHasLogin {
  static bool Get();
};
struct SdkG3dHasLogout {
  static bool Get();
};
struct SdkG3dUserCenter {
  static bool Send();  // false also where the SDK has none
};
struct SdkG3dIsVorelUpdated {
  static bool Send();
};
struct SdkG3dWebView {
  static bool Send(const std::string& url);
};
struct SdkG3dOpenExitView {
  static bool Send(bool& appQuit);  // told true where the SDK has no exit view: the client is to quit by itself
};
struct SdkG3dCompactView {
  static bool Send(bool isRead);
};
struct SdkG3dGameLginSuccess {
  static bool Send();
};

// Reports about the player's character, taken from the player's state. PluginManager::CompleteUserInfo adds what the
// layers above know.
struct UserInfo {
  int serverId = 0;
  std::string serverName = {};
  std::int64_t uid = 0;
  std::string nickName = {};
  int characterId = 0;
  int level = 0;
  int combatPoint = 0;
  std::int64_t gold = 0;
  std::int64_t cash = 0;
  DateTime registered;
};

struct SdkG3dUpLoadUserInfo {
  static bool Send_Enter_Server();
  static bool Send_Create_Roll(const GameSlice::DisplayGameServerInfo& created);  // it has no state yet
  // False without a character that the data tables know.
  static bool SendUpLoadUserInfo(UserInfo info);
};
struct SdkG3dLevelInfo {
  static bool Send_Level_Up();
};
struct SdkG3dExit {
  static bool Send();               // once in a run
  static bool Send_LEAVE_SERVER();  // once after each Send_Enter_Server, and not after the exit
};
