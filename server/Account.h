#pragma once
#include "base/DateTime.h"

#include <functional>
#include <memory>
#include <string>

class Player;
class StandInServer;

struct AccountSettings {
  std::string tables;                         // the folder with the texts of the game's tables, for prices and rewards
  std::string file;                           // where the account is kept; empty is nowhere
  bool developmentLogin = false;              // whether a client may sign in by name alone
  std::function<void(Player&)> prepare = {};  // what new characters have already done, to try later contents
  std::function<DateTime()> clock = DateTime::Now;
};

// A clock that is ahead by so many days: to see what another day brings.
std::function<DateTime()> ClockAhead(int days);

// An account with its characters, by which a client can be played without a real game server. Every change is written
// to the file before the client hears of it, so that the next run goes on from there.
class Account {
 public:
  // Throws where the tables or the file can't be read. What makes no sense in it is put aside, and what another server
  // uses is left alone: the account begins anew then.
  explicit Account(AccountSettings settings);
  ~Account();

  // Answers what the server is asked from now on. The server must end first.
  void Serve(StandInServer& server);

  // Why the account had to begin anew, for whoever runs the server; else empty.
  const std::string& Warning() const;

 private:
  struct State;
  std::unique_ptr<State> state_;
};
