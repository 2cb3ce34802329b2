/*
 * Measures how a client takes in state: a message is decoded into GameTables, which are then
 * merged into the tables it holds. Login and Write prepare the bytes before the loop, and Receiver
 * does both timed steps and keeps their shares. One benchmark merges a whole login into empty
 * tables each time, the other keeps one filled copy and sends small deltas to it in turn.
 */
#include "protocol/Classes.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/Quests.h"
#include "protocol/Skills.h"
#include "protocol/Social.h"
#include "rpc/encoding/BasicStream.h"

#include <benchmark/benchmark.h>

#include <chrono>

// The state that a login brings, and a small delta merged into it: from bytes to the client's copy.
namespace {

using namespace Database::game;
using InternalBase::eDirtyFlag;
using Message = std::vector<std::uint8_t>;

RpcInternal::StreamContext& Context() {
  // Both are static and built once, the registry first because the context is made from it.
  // Writing the first message builds them, so the loops do not pay for it.
  static const RpcInternal::ClassRegistry classes(ProtocolClasses());
  static RpcInternal::StreamContext context(classes);
  return context;
}

Message Write(const GameTables& tables) {
  RpcInternal::BasicStream stream(Context());
  stream.startWriteEncaps();
  stream.writeObject(&tables);
  stream.writePendingObjects();
  stream.endWriteEncaps();
  return {stream.Bytes().begin(), stream.Bytes().end()};
}

std::shared_ptr<GameTables> Read(Message& message) {
  RpcInternal::BasicStream stream(Context(), Context().defaultEncoding, message);
  std::shared_ptr<GameTables> tables;
  // Mirrors the order in Write: the pending objects are read after the root object and before the
  // encapsulation is closed.
  stream.startReadEncaps();
  stream.readObject(tables);
  stream.readPendingObjects();
  stream.endReadEncaps();
  return tables;
}

template <class Row>
std::shared_ptr<Row> Changed() {
  auto row = std::make_shared<Row>();
  row->eflag = eDirtyFlag::CHANGE;
  return row;
}

std::shared_ptr<t_inventory> Item(std::int64_t uid) {
  auto item = Changed<t_inventory>();
  item->item_uid = uid;
  item->gem_sockets = {std::make_shared<t_gem>(), std::make_shared<t_gem>()};
  item->skill_list = {std::make_shared<t_skill>()};
  return item;
}

// `scale` times 2,000 items, 200 companions and 500 other rows.
Message Login(int scale) {
  GameTables tables;
  tables.m_t_player = Changed<t_player>();
  // Only even ids are used, 0 to 3998 at scale 1, which leaves the odd ones free for SmallDelta to
  // insert.
  for (int i = 0; i < 2000 * scale; ++i) tables.m_t_inventory_List.Items().push_back(Item(i * 2));
  for (int i = 0; i < 200 * scale; ++i) {
    auto companion = Changed<t_companion>();
    companion->character_id = i;
    companion->skill_list = {std::make_shared<t_skill>(), std::make_shared<t_skill>(), std::make_shared<t_skill>()};
    tables.m_t_companion_List.Items().push_back(companion);
  }
  for (int i = 0; i < 400 * scale; ++i) {
    tables.m_t_quest_List.Items().push_back(Changed<t_quest>());
    // The list started empty, so i is also the index of the row just added.
    tables.m_t_quest_List[i]->id = i;
  }
  for (int i = 0; i < 100 * scale; ++i) {
    tables.m_t_friend_List.Items().push_back(Changed<t_friend>());
    tables.m_t_friend_List[i]->uid = i;
    tables.m_t_friend_List[i]->nick_name = "a friend's name";
  }
  return Write(tables);
}

// Decodes and merges, and says what part of the time went into decoding.
class Receiver {
 public:
  void Receive(GameTables& held, Message& message) {
    const auto start = std::chrono::steady_clock::now();
    const auto delta = Read(message);
    const auto decoded = std::chrono::steady_clock::now();
    AffectedTables(held, *delta);
    decoding_ += decoded - start;
    // The delta is released after this reading, so freeing it counts in the benchmark's time but
    // not in this share.
    all_ += std::chrono::steady_clock::now() - start;
  }
  void Report(benchmark::State& state) const { state.counters["decoding"] = decoding_ / all_; }

 private:
  std::chrono::duration<double> decoding_{};
  std::chrono::duration<double> all_{};
};

void StateOfALogin(benchmark::State& state) {
  Message login = Login(1);
  Receiver receiver;
  for (auto _ : state) {
    // New tables for each round; otherwise the second login would meet rows that are already
    // there.
    const auto held = CreateContainer<GameTables>();
    receiver.Receive(*held, login);
  }
  receiver.Report(state);
  state.counters["bytes"] = static_cast<double>(login.size());
}
BENCHMARK(StateOfALogin)->Unit(benchmark::kMicrosecond);

// Two changed items, one that comes or goes in the middle of the list, and the player's money.
void SmallDelta(benchmark::State& state) {
  const int scale = static_cast<int>(state.range(0));
  Message login = Login(scale);
  const auto held = CreateContainer<GameTables>();
  AffectedTables(*held, *Read(login));
  GameTables delta;
  delta.m_t_player = Changed<t_player>();
  // At scale 1 the ids 10 and 3000 exist already, while 2001 is new and belongs between 2000 and
  // 2002. At scale 10 the new one is 20001, again in the middle.
  delta.m_t_inventory_List = {Item(10), Item(2000 * scale + 1), Item(3000)};
  Message coming = Write(delta);
  // The first message is already in bytes, so the same rows can be reused: only the flag of the
  // odd item differs in the second.
  delta.m_t_inventory_List[1]->eflag = eDirtyFlag::DELETE;
  Message going = Write(delta);
  Receiver receiver;
  bool isHeld = false;
  for (auto _ : state) {
    // The messages alternate, so the item that one brings is removed by the next and the held list
    // does not grow from round to round.
    receiver.Receive(*held, isHeld ? going : coming);
    isHeld = !isHeld;
  }
  receiver.Report(state);
}
BENCHMARK(SmallDelta)->Arg(1)->Arg(10)->Unit(benchmark::kMicrosecond);

}  // namespace
