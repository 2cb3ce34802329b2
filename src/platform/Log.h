#pragma once
#include <string>

namespace KqHubSdk {

// Tells the platform how far the player has come on the way into the game. Throws as SdkG3d does.
struct Log {
  static void Activation(const std::string& app_ver);  // the SDK has started
  static void LoginUI(const std::string& app_ver);     // the SDK's login is about to show
  static void Identification(const std::string& app_ver, const std::string& account_id);  // the game server knows them
  static void Load(const std::string& app_ver, int load_time_long_sec, const std::string& account_id,
                   const std::string& old_accountid);  // the characters are shown
};

}  // namespace KqHubSdk
