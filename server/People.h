#pragma once
#include "protocol/PlayerState.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

class BattleRooms;
class ChatRooms;
class Player;

// Everybody whom the server knows, rivals included, and the rooms where they meet. All on the server's thread.
class People {
 public:
  virtual ~People() = default;

  // None for nobody.
  virtual std::shared_ptr<const Database::game::GameTables> StateOf(std::int64_t uid) const = 0;
  // Changes another player's state; his client hears of it with its next answer. False for nobody, and for rivals.
  virtual bool Change(std::int64_t uid, const std::function<void(Player&)>& change) = 0;
  // Who is signed in, nearly all rivals too.
  virtual std::vector<std::int64_t> Present() const = 0;
  // Where the player's client reaches the room "battle", "public" or "guild". Nobody else may know it.
  virtual std::string AddressOf(std::int64_t uid, const std::string& room) const = 0;

  virtual ChatRooms& Chats() = 0;
  virtual BattleRooms& Battles() = 0;
};
