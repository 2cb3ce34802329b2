#pragma once
#include "base/DateTime.h"

#include <functional>
#include <memory>
#include <string>

class Player;
class StandInServer;

struct AccountSettings {
  std::string tables = {};                    // the folder with the texts of the game's tables, for prices and rewards
  std::string folder = {};                    // where the accounts are kept, each in a file; empty is nowhere
  bool developmentLogin = false;              // whether a client may sign in by name alone
  std::function<void(Player&)> prepare = {};  // what new characters have already done, to try later contents
  std::function<DateTime()> clock = DateTime::Now;
  bool hasRivals = true;  // who meet a player when nobody else does
};

// A clock that is ahead by so many days: to see what another day brings.
std::function<DateTime()> ClockAhead(int days);

// Accounts with their characters, by which clients can be played without a real game server: one for each name that
// signs in. Every change is written to a file before the client hears of it, so that the next run goes on from there.
class Accounts {
 public:
  // Throws where the tables or the files can't be read. What makes no sense in them is put aside, and what another
  // server uses is left alone: the accounts begin anew then.
  explicit Accounts(AccountSettings settings);
  ~Accounts();

  // Answers what the server is asked from now on, also in its rooms. The server must end first.
  void Serve(StandInServer& server);

  // That player's connection to a battle breaks now, and comes back no sooner than in so many seconds.
  void CutOff(StandInServer& server, std::string nickname, int seconds);

  // Why accounts had to begin anew, for whoever runs the server; else empty.
  const std::string& Warning() const;

 private:
  struct State;
  std::unique_ptr<State> state_;
};
