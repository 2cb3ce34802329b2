/*
 * Checks when a room connection counts as open, when it reports a loss and what is left of it on
 * the server. Open runs as a task and writes its outcome into story, to which OnLost and the push
 * handler add as well, so one string shows the order of events.
 */
#include "multiplayer/RoomConnection.h"

#include "protocol/BattleRoom.h"
#include "protocol/Matches.h"
#include "rpc/encoding/Exceptions.h"
#include "tests/network/RequestTable.h"

using ChannelSlice::GameCallback::OnStartGame;
using ChannelSlice::GameChannelRoom::RegistNotify;

class RoomConnectionTest : public RequestTableTest {
 protected:
  RoomConnectionTest() {
    network->Setting()->RepeatTimeout = 0;  // one try
    connection.OnLost = {root, [this] { story += "lost, "; }};
  }

  // The address is taken by value, so the coroutine keeps its own copy while it is suspended. The
  // connection and the story are only pointed to and must outlive the task.
  static Task Open(RoomConnection* connection, std::string address, std::string* story) {
    try {
      co_await connection->Open(address);
      *story += connection->Room() ? "open, " : "closed, ";
    } catch (const std::exception&) {
      *story += connection->Room() ? "failed though open, " : "failed, ";
    }
  }
  Task Open(const std::string& address = {}) {
    const std::string room = fmt::format("ticket/battle -t:tcp -h 127.0.0.1 -p {}", server.port());
    return StartTask(network->Setting(), Open(&connection, address.empty() ? room : address, &story));
  }
  bool Await(const std::function<bool()>& condition) {
    for (int frame = 0; frame < 5'000 && !condition(); ++frame) {
      world.RunFrame(0.01);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }
  bool AwaitConnections(int count) {
    // The server may notice a closed connection later than the client, hence the wait.
    return Await([=, this] { return server.GetTraffic().openConnections == count; });
  }

  std::string story;
  int started = 0;  // what the room says comes at any time after the registration
  // Declared after story and started, to which its handler writes, so it is destroyed before them.
  RoomConnection connection{kBattleRoom, *network->Setting(), [this](Servant& pushes) {
                              pushes.On<OnStartGame>([this](const auto&) {
                                ++started;
                                if (!connection.Room()) story += "too early, ";
                              });
                            }};
};

TEST_F(RoomConnectionTest, IsOpenOnceTheRoomHasTakenTheRegistration) {
  std::atomic<bool> isRefused = true;
  server.On<RegistNotify>([&](const auto&) {
    if (isRefused) throw Rpc::UnknownException("on purpose");
    // Pushed before the registration is answered. Were it handled before the room is open, "too
    // early, " would get into the story.
    server.Push<OnStartGame>({1});
    return Nothing();
  });
  // The empty address leads to this server, which refuses the registration; the other two don't
  // lead to it at all. All three must end in the same way.
  for (const char* address : {"", "nonsense -x", "ticket/battle -t:tcp -h 127.0.0.1 -p 1"}) {
    const Task opening = Open(address);
    Await([&] { return !opening.IsRunning(); });
  }
  EXPECT_EQ(std::exchange(story, ""), "failed, failed, failed, ");
  EXPECT_TRUE(AwaitConnections(0));  // nothing is left of them

  isRefused = false;
  Open();
  // The outcome and the push may come in either order, so both are waited for.
  Await([&] { return story.ends_with("open, ") && started == 1; });
  server.Cut();
  Await([&] { return story.ends_with("lost, "); });
  EXPECT_FALSE(connection.Room());
  Open();
  Await([&] { return story.ends_with("open, ") && started == 2; });
  connection.Close();
  EXPECT_TRUE(AwaitConnections(0));
  // Closing it oneself isn't a loss: no second "lost, " follows.
  EXPECT_EQ(story, "open, lost, open, ");
}

TEST_F(RoomConnectionTest, WhatComesLateReachesNoNewerOne) {
  const Task first = Open();
  world.RunFrame(0.01);
  const Task second = Open();  // while the first one is on its way
  Await([&] { return !first.IsRunning() && !second.IsRunning(); });
  // Of two overlapping attempts one connection remains, and a push is counted once, not twice.
  EXPECT_TRUE(AwaitConnections(1));
  server.Push<OnStartGame>({2});
  Await([&] { return started == 1; });
  EXPECT_TRUE(connection.Room());
  const Task opening = Open();
  world.RunFrame(0.01);
  // Stopped after one frame, in the middle of opening; even then no connection may stay behind.
  opening.Stop();
  connection.Close();
  EXPECT_TRUE(AwaitConnections(0));
}
