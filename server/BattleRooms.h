#pragma once
#include "base/Random.h"
#include "server/BattleRoom.h"

#include <map>

// The rooms of all battles. A player has a place in one of them at most. Nobody has to wait for other people: rivals
// come in their place.
class BattleRooms {
 public:
  using Den = TBL::MonsterAssaultTable::MonsterDen;

  BattleRooms(StandInServer& server, People& people, const GameData& data, std::function<DateTime()> clock);

  // A call to "battle" by that player.
  std::shared_ptr<const void> Answer(std::int64_t uid, const ReceivedCall& call);
  void Replied(int connection, int push);
  void Left(int connection);
  void Dismiss(std::int64_t uid, bool isForAnother);
  void Pass();
  // His connection breaks now, and finds nobody for so long.
  void CutOff(std::int64_t uid, TimeSpan duration);

  // Null where he has no place.
  BattleRoom* RoomOf(std::int64_t uid) const;
  void Leave(std::int64_t uid);

  // A room of two, once there is somebody for him.
  BattleRoom* SeekOpponent(std::int64_t uid);
  void StopSeeking(std::int64_t uid);

  BattleRoom& Create(std::int64_t uid, const Den& den);
  BattleRoom* JoinAny(std::int64_t uid, const Den& den);
  BattleRoom* Join(std::int64_t uid, const Den& den, std::int64_t room);

  // How his last battle has ended: told once. Null while there is nothing to tell.
  const BattleResult* ResultOf(std::int64_t uid) const;
  void ForgetResult(std::int64_t uid) { results_.erase(uid); }

 private:
  struct Guest {  // a rival who has been invited
    std::int64_t uid, room;
    DateTime due;
  };

  BattleRoom& Open(const Den* den);
  BattleRoom* Find(std::int64_t index) const;
  std::int64_t NearestRival(std::int64_t uid) const;  // 0 for nobody
  GameSlice::eErrorCode Invite(std::int64_t from, std::int64_t to);
  void SendRivals();

  const RoomSurroundings around_;
  std::vector<std::unique_ptr<BattleRoom>> rooms_;
  std::int64_t lastIndex_ = 0;
  struct Seeker {
    DateTime since, askedAt;
  };
  using Seekers = std::map<std::int64_t, Seeker>;
  TimeSpan Seek(Seekers& seekers, std::int64_t uid) const;  // tells for how long he has been asking
  Seekers seekers_, joiners_;  // who wait for an opponent, or for a room to join, and ask now and then
  std::vector<Guest> guests_;
  std::map<std::int64_t, BattleResult> results_;
  std::map<std::int64_t, DateTime> cutOff_;  // until when
  Random random_;
};

// How the battle has ended whose name a record holds, once. Refuses while it goes on, or where the client names another
// one; then it can still be asked for.
BattleResult EndBattle(Player& player, std::string& openGame, const std::string& ended,
                       GameSlice::eErrorCode otherwise);
