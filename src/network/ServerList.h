#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the version document says to one version of the client on this device. One of the two flags is set at most.
struct ClientVersion {
  bool new_version_download = false;  // it has to be replaced by a new one
  bool end_of_game_duration = false;  // the service has ended
  std::string bundle_url;             // of the content
  std::string server;                 // the address of the server list
};

// The entry for that version, else the one for all others. None where there is neither, or the document can't be read.
std::optional<ClientVersion> FindClientVersion(std::string_view document, std::string_view version);

struct ChannelServer {
  int index = 0;
  int status = 0;
  std::string ip;
  int port = 0;
};

struct GameServer : ChannelServer {
  bool recommand_flag = false;
};

struct ServerGroup {
  int regionid = 0;
  std::string regionname;
  int serverid = 0;
  std::string servername;
  bool new_flag = false;
  bool recommand_flag = false;
  std::string language;  // that the login page switches to; empty for none
  std::vector<GameServer> GameServerList;
  std::vector<ChannelServer> ChannelServerList;
};

// The groups and servers that are on, in the order of the document.
struct ServerInfo {
  std::vector<ServerGroup> ServerGroupList;
};

// None where the document can't be read.
std::optional<ServerInfo> GetServerList(std::string_view document);
