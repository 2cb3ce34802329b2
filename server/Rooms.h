#pragma once
#include "server/BattleRooms.h"
#include "server/ChatRooms.h"
#include "server/People.h"
#include "server/StandInServer.h"

#include <unordered_map>

// All rooms of the server. Each player who is signed in has a ticket, by which they know him, over whatever connection
// he comes.
class Rooms final : public RoomHost {
 public:
  Rooms(StandInServer& server, People& people, const GameData& data, std::function<DateTime()> clock);

  void Admit(std::int64_t uid, std::string ticket);
  void Dismiss(std::int64_t uid, bool isForAnother);  // his client hears whether another one has signed in
  std::string AddressOf(std::int64_t uid, const std::string& room) const;

  std::shared_ptr<const void> Answer(const ReceivedCall& call) override;
  void Replied(int connection, int push) override;
  void Left(int connection) override;
  void Pass() override;

  ChatRooms chats;
  BattleRooms battles;

 private:
  const StandInServer& server_;
  std::unordered_map<std::string, std::int64_t> tickets_;
};
