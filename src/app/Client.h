#pragma once
#include "app/Face.h"
#include "app/Options.h"
#include "engine/World.h"
#include "server/Accounts.h"
#include "server/ContentServer.h"
#include "server/StandInServer.h"

#include <memory>
#include <optional>
#include <string>

// Servers for a client without any.
struct StandIns {
  Accounts accounts;
  StandInServer game;
  std::unique_ptr<ContentServer> content;

  // A trial has new accounts. For `prepare` see AccountSettings.
  explicit StandIns(const Options& options, std::function<void(::Player&)> prepare = {});
};

// The game from its start to its end.
class Client {
 public:
  // Makes stand-in servers where it needs some and there are none yet. They may serve the next client too.
  Client(const Options& options, std::string dataFolder, std::optional<StandIns>& standIns);
  ~Client();  // signs the character out
  Client(const Client&) = delete;

  bool HasStarted() const;  // else the log says what is missing
  void ShowSplash() const;  // from where the player goes on
  bool hasQuit = false;     // by the player's wish

  World world;
  std::optional<Face> face;  // none where the game runs headless
  std::string versionUrl;
};
