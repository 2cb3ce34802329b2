/*
 * Reads two JSON documents: one tells a client version whether it has to be replaced and where its
 * content and server list are, the other lists the server groups. Both are parsed by
 * ParseSecretJson and then read member by member. The small readers turn a missing or mistyped
 * member into an empty or zero value, so one bad member doesn't cost the rest of the document.
 * Nothing is kept between calls.
 */
#include "network/ServerList.h"

#include "base/JsonValues.h"
#include "engine/device/Device.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace {

// A member that is missing or of another type counts as absent.
const Json& Named(const Json& json, const char* name) {
  // Static because a reference to it is returned and has to stay valid after the call.
  static const Json none;
  const auto found = json.find(name);
  return found == json.end() ? none : *found;
}

std::string Text(const Json& json, const char* name) {
  const Json& member = Named(json, name);
  return member.is_string() ? member.get<std::string>() : "";
}

int Number(const Json& json, const char* name) {
  const Json& member = Named(json, name);
  if (!member.is_number_integer()) return 0;
  const auto number = member.get<std::int64_t>();
  // A number that int can't hold becomes 0 instead of wrapping: 3000000000 gives 0, not a negative
  // port.
  return std::in_range<int>(number) ? static_cast<int>(number) : 0;
}

// Only the integer 1 sets a flag; a JSON true isn't an integer and reads as not set.
bool Flag(const Json& json, const char* name) { return Number(json, name) == 1; }

std::vector<Json> Objects(const Json& list) {
  std::vector<Json> objects;
  if (!list.is_array()) return objects;
  std::ranges::copy_if(list, std::back_inserter(objects), [](const Json& json) { return json.is_object(); });
  return objects;
}

template <class Server>
std::vector<Server> Servers(const Json& group, const char* name) {
  std::vector<Server> servers;
  for (const Json& json : Objects(Named(group, name))) {
    Server server;
    server.index = Number(json, "index");
    server.status = Number(json, "status");
    server.ip = Text(json, "ip");
    server.port = Number(json, "port");
    if constexpr (std::same_as<Server, GameServer>) server.recommand_flag = Flag(json, "recommand_flag");
    // Servers without a readable status have 0 here and are dropped with those that are off.
    if (server.status > 0) servers.push_back(std::move(server));
  }
  return servers;
}

const char* PlatformName() {
  switch (ThisDevice().platform) {
    case Platform::Android:
      return "android";
    case Platform::IPhone:
      return "ios";
    default:
      return "pc";
  }
}

}  // namespace

std::optional<ClientVersion> FindClientVersion(std::string_view document, std::string_view version) {
  const std::vector<Json> entries = Objects(ParseSecretJson(document));
  // Two passes, so that an exact match wins even where the "default" entry comes earlier in the
  // document.
  for (const std::string_view wanted : {version, std::string_view("default")}) {
    for (const Json& entry : entries) {
      const Json& name = Named(entry, "version");
      if (!name.is_string() || name != wanted) continue;
      const Json& servers = Named(entry, "server");
      const bool isOld = Flag(entry, "new_version_download");
      return ClientVersion{isOld, !isOld && Flag(entry, "end_of_game_duration"), Text(entry, "bundle_url"),
                           servers.is_object() ? Text(servers, PlatformName()) : ""};
    }
  }
  return {};
}

std::optional<ServerInfo> GetServerList(std::string_view document) {
  const Json json = ParseSecretJson(document);
  if (!json.is_object()) return {};
  ServerInfo info;
  for (const Json& group : Objects(Named(json, "Server"))) {
    // A group needs a status of exactly 1, while a server passes with any above 0: status 2 drops
    // a group but keeps a server.
    if (!Flag(group, "status")) continue;
    info.ServerGroupList.push_back({Number(group, "regionid"), Text(group, "regionname"), Number(group, "serverid"),
                                    Text(group, "servername"), Flag(group, "new_flag"), Flag(group, "recommand_flag"),
                                    Text(group, "language"), Servers<GameServer>(group, "GameServer"),
                                    Servers<ChannelServer>(group, "ChannelServer")});
  }
  return info;
}
