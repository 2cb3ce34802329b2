#pragma once
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "engine/Task.h"
#include "network/ServerList.h"

enum class ServerType { TEST = 0, TOLVANE = 1 };

class NetworkManagerSetting : public ManagerSetting {
 public:
  ServerType _serverType = ServerType::TOLVANE;
  std::string ServerListURL;  // of the version document; chosen at the start unless it is set

  static ComponentParts Parts();
};

// Talks to the game server.
class NetworkManager : public GlobalManager<NetworkManagerSetting> {
 public:
  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;

  // Chooses the address of the version document: by the built-in text "ServerURL" in developer builds, by `forceindex`
  // from 1, or by the setting.
  void SetURL(int forceindex);
  const std::string& GetServerListURL() const { return setting_->ServerListURL; }
  // Downloads the version document. The action gets what it says to that version, or none where that can't be had.
  Task CheckClientVersion(std::string version, std::string url, Callback<const std::optional<ClientVersion>&> action);
};
