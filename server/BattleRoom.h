#pragma once
#include "protocol/BattleRoom.h"
#include "protocol/Matches.h"
#include "server/GameData.h"
#include "server/People.h"
#include "server/StandInServer.h"

#include <array>
#include <optional>

namespace TBL::MonsterAssaultTable {
struct MonsterDen;
}

// What a battle has brought a player.
struct BattleResult {
  GameSlice::eGameResult result{};
  bool isGivenUp = false;                                               // by him, or by his opponent
  List<std::shared_ptr<GameSlice::RaidBattleResultInfo>> tallies = {};  // of all players
};

// What all battle rooms share.
struct RoomSurroundings {
  StandInServer& server;
  People& people;
  const GameData& data;
  std::function<DateTime()> clock;
  std::function<void(std::int64_t uid, BattleResult)> settle;
};

// One room: its players wait, load and fight here. The room passes on what each client has decided, and knows of it
// only enough to say who has won and to help whoever comes back after his connection has broken. A raid's room waits
// again after its battle, a duel's is at its end.
class BattleRoom {
 public:
  // `den`: none for a duel.
  BattleRoom(const RoomSurroundings& around, std::int64_t index, const TBL::MonsterAssaultTable::MonsterDen* den);

  void Enter(std::int64_t uid);
  // For good. The battle goes on without him.
  void Leave(std::int64_t uid, bool isBanned = false);
  void DismissRival();  // for a human who finds no other place

  bool Has(std::int64_t uid) const { return FindPlace(uid) != nullptr; }
  bool HasHumans() const;
  bool HasRival() const;
  std::shared_ptr<GameSlice::DisplayGameTables> OpponentOf(std::int64_t uid) const;
  bool IsWaiting() const { return state_ == ChannelSlice::eChannelState::Waiting; }
  bool HasFreePlace() const;
  bool IsOver() const { return state_ == ChannelSlice::eChannelState::End; }

  // A call by that player.
  std::shared_ptr<const void> Answer(std::int64_t uid, const ReceivedCall& call);
  void Replied(int connection, int push);
  void Left(int connection);
  void CutOff(std::int64_t uid);
  void Pass();

  // What the game server does to a player.
  void Revive(std::int64_t uid);
  void ShowPlayer(const Database::game::GameTables& player);  // his companions have changed
  void ShowItemUse(std::int64_t uid, int item, int countLeft);
  template <class Push>
  void TellOnce(std::int64_t uid, const typename Push::In& in) {
    if (const Place* const place = FindPlace(uid)) Send(*place, Push::info, &in, false);
  }

  // Of the present battle, or the next one. No other has it, also after a new start of the server.
  std::string BattleName() const;

  const std::int64_t index;
  const TBL::MonsterAssaultTable::MonsterDen* const den;
  std::int64_t owner = 0;
  bool isOpen = false;    // to everybody, not only to who is invited
  DateTime rivalAt = {};  // when the next rival may come

 private:
  struct Event {  // that a player hasn't confirmed yet
    int number;   // 0 while he is cut off
    const ::Operation* push;
    std::shared_ptr<const void> in;
  };
  struct Place {
    std::int64_t uid;
    int id;  // of his character in the scene
    std::shared_ptr<GameSlice::DisplayGameTables> shown;
    int connection = 0;
    Rpc::Identity object = {};
    DateTime awaySince = {};
    bool isRival = false, hasCome = false, isLoaded = false, isGone = false;
    std::vector<Event> events = {};
    float dealt = 0, taken = 0, healed = 0;

    bool IsConnected() const { return !isGone && (isRival || connection != 0); }
    bool IsHuman() const { return !isRival && !isGone; }
  };
  // What whoever comes back needs to know of an object: its health, and the last relay of each kind that describes it.
  static constexpr const ::Operation* kDescriptions[] = {
      &ChannelSlice::GameCallback::MH::info,  &ChannelSlice::GameCallback::CAC::info,
      &ChannelSlice::GameCallback::CAP::info, &ChannelSlice::GameCallback::CT::info,
      &ChannelSlice::GameCallback::GT::info,  &ChannelSlice::GameCallback::AS::info,
      &ChannelSlice::GameCallback::TF3::info, &ChannelSlice::GameCallback::TL::info};
  static constexpr std::size_t kPosition = 6;
  struct Thing {
    std::optional<int> hp = {};
    bool isDead = false;
    std::array<std::shared_ptr<const void>, std::size(kDescriptions)> last = {};
  };

  const Place* FindPlace(std::int64_t uid) const;
  Place* FindPlace(std::int64_t uid) { return const_cast<Place*>(std::as_const(*this).FindPlace(uid)); }
  Place* PlaceOf(int object);  // whose character, companion, weapon or summon that is
  bool IsInBattle() const;
  DateTime Now() const { return around_.clock(); }

  int Send(const Place& place, const ::Operation& push, const void* in, bool expectsReply) const;
  // Reaches him for certain, if need be when he comes back.
  void Tell(Place& place, const ::Operation& push, const std::shared_ptr<const void>& in);
  template <class Push>
  void Tell(Place& place, typename Push::In in) {
    Tell(place, Push::info, std::make_shared<const typename Push::In>(std::move(in)));
  }
  template <class Push>
  void TellOthers(const Place* except, const typename Push::In& in) {
    const auto kept = std::make_shared<const typename Push::In>(in);
    for (Place& place : places_) {
      if (&place != except) Tell(place, Push::info, kept);
    }
  }
  template <class Push>
  void TellAll(const typename Push::In& in) {
    TellOthers<Push>(nullptr, in);
  }
  void TellStatus(const Place* except);

  void Register(Place& place, int connection, const Rpc::Identity& object);
  void Return(Place& place);
  void CatchUp(const Place& place);
  void CutOff(Place& place);
  void ChooseHost();
  std::shared_ptr<const void> Join(Place& place);
  GameSlice::eErrorCode StartGame(const Place& place);
  void StartLoading();
  void StartWhenLoaded();
  void Finish(const std::function<GameSlice::eGameResult(const Place&)>& resultOf);
  void Pass(const ReceivedCall& call, const Place& sender);  // a relay, to the others
  void Note(const ::Operation& push, const std::shared_ptr<const void>& in);
  void NoteDeath(int object);
  void Judge();  // what time decides

  const RoomSurroundings& around_;
  ChannelSlice::eChannelState state_ = ChannelSlice::eChannelState::Waiting;
  std::vector<Place> places_;
  std::vector<std::shared_ptr<GameSlice::raidMonster>> monsters_;
  std::map<int, Thing> things_;
  int host_ = 0, battles_ = 0;  // so many are over
  const DateTime openedAt_;
  DateTime since_, askedAt_;  // the state; the clients how they are
  std::optional<DateTime> allDeadSince_;
};
