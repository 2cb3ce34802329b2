#pragma once
#include "engine/Component.h"
#include "engine/Http.h"
#include "rpc/encoding/Object.h"
#include "tables/TableFile.h"

// A developer's tools around the game server. Nothing in the game uses it: place it on a scene object.
class NetworkTest : public Component {
 public:
  std::string hostname = "localhost";  // of the development web server, which is reached without encryption
  int port = 80;
  std::string msg;  // what failed last

  // Registers this device there, and takes it out again.
  Task BeginDeviceInfoAsync();
  Task EndDeviceInfoAsync();

  // An instance of a protocol class, and all that it refers to, in a file among the client's own.
  static void WriteFile(std::string_view filePath, const Rpc::Object& object);
  // None where there is no such file.
  static std::shared_ptr<Rpc::Object> ReadFile(std::string_view filePath);

  // Reads a data file from what is part of the program. False when that fails.
  bool ReadTable(const TableFile& file, std::string_view language);

 private:
  std::shared_ptr<HttpRequest> Post(const char* path, std::vector<std::pair<std::string, std::string>> form) const;

  std::int64_t seq_ = 0;  // what the web server calls the registration
};
