/*
 * Tests the way between the network and the game, whose actions run in frames of the world: first
 * the delegator's two queues alone, then whole calls to a peer that the test plays itself.
 * Callbacks and tests write into one list of events, and the order in that list is what is
 * checked. A delegator must be started before it takes actions or calls, which RoomBridge does in
 * its constructor and the tests on Bridge do themselves.
 */
#include "engine/World.h"
#include "protocol/BattleRoom.h"
#include "rpc/bridge/Call.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/encoding/Exceptions.h"
#include "tests/rpc/invocation/Client.h"

using namespace Test;
using ChannelSlice::GameChannelRoom::C;

namespace {

struct Bridge : testing::Test {
  Bridge() { RegisterComponent<CoroutineDelegator>(); }

  void Start() {
    // Notes the failure and then fails itself, so the tests that report one also show that the
    // delegator goes on after that.
    CoroutineDelegator::Instance()->Init([this](std::string_view source, std::exception_ptr failure) {
      events.Add(fmt::format("{}: {}", source, Raised([&] { std::rethrow_exception(failure); })));
      throw std::runtime_error("handlers may fail too");
    });
  }
  // Frames until the task's wait is over.
  void Await(const Rpc::CallWait& wait) {
    // Frames are needed because callbacks run in them, and the sleep gives the network time. The
    // limit turns an answer that never comes into a failed test after ten seconds or a little
    // more, instead of a hang.
    for (int i = 0; i < 10'000 && wait->keepWaiting(); ++i) {
      world.RunFrame(0.01);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_FALSE(wait->keepWaiting());
    events.Add("over");
  }

  Events events;
  World world;
};

struct RoomBridge : Bridge {
  RoomBridge() { Start(); }

  Rpc::CallWait Chat(const Rpc::ObjectPrx& proxy) {
    return Rpc::Call<C>(
        proxy, {"hello"},
        [this](const C::Out& out) {
          events.Add(fmt::format("wait {}", out.chat_cd_time));
          // A time of 0 is the tests' sign for a handler that fails after a good answer.
          if (out.chat_cd_time == 0) throw std::runtime_error("on purpose");
        },
        [this](std::exception_ptr failure) { events.Add("failed: " + NameOf(failure)); });
  }
  Peer Accept() {
    Peer peer = listener.Accept();
    peer.Validate();
    return peer;
  }
  void Reply(Peer& peer, int chatTime) {
    // The number is written in decimal into text that is read as hexadecimal, so 7 becomes the
    // byte 07. This holds for 0 to 9; the digits of 10 would be read as 16.
    const std::string bytes = fmt::format("00 0B 00 00 00 01 01 {:02} 00 00 00 01", chatTime);
    peer.Reply(peer.Read().Id(), ToText(Bytes(bytes)));
  }
  void Expect(std::initializer_list<std::string_view> expected) {
    for (const std::string_view event : expected) EXPECT_EQ(events.Next(), event);
  }

  Listener listener;
  Client client;
};

}  // namespace

TEST_F(Bridge, GameActionsRunInTheNextFrame) {
  // Without a delegator actions are refused with false and not kept for later.
  EXPECT_FALSE(CoroutineDelegator::AddGameThread([] {}));
  EXPECT_FALSE(CoroutineDelegator::AddNetworkThread([] {}));
  Start();
  CoroutineDelegator::Instance()->Init([](auto, auto) {});  // it has begun with the other
  CoroutineDelegator::AddGameThread([&] {
    // Added while a frame's actions run, this one has to wait for the next frame. The outer
    // action's failure afterwards doesn't take it away.
    CoroutineDelegator::AddGameThread([&] { events.Add("second frame"); });
    throw std::runtime_error("on purpose");
  });
  // An empty function is accepted and fails when its turn comes, without stopping the action after
  // it.
  CoroutineDelegator::AddGameThread({});
  CoroutineDelegator::AddGameThread([&] { events.Add("first frame"); });
  for (int frame = 0; frame < 2; ++frame) {
    world.RunFrame(0.01);
    events.Add("end of frame");
  }
  for (const char* event : {"CoroutineDelegator.Update: on purpose", "CoroutineDelegator.Update: bad_function_call",
                            "first frame", "end of frame", "second frame", "end of frame"}) {
    EXPECT_EQ(events.Next(), event);
  }
}

TEST_F(Bridge, NetworkActionsRunInOrder) {
  Start();
  CoroutineDelegator::AddNetworkThread([&] {
    // Queued from within an action, it may start only when that action is over and its failure has
    // been reported. No frame is run here, as the network queue doesn't depend on them.
    CoroutineDelegator::AddNetworkThread([&] { events.Add("third"); });
    events.Add("first");
    throw std::runtime_error("on purpose");
  });
  for (const char* event : {"first", "CoroutineDelegator.NetworkThread: on purpose", "third"}) {
    EXPECT_EQ(events.Next(), event);
  }
}

TEST_F(Bridge, ANewOneFollowsADestroyedOne) {
  Start();
  const Ref<CoroutineDelegator> first = CoroutineDelegator::Instance();
  Destroy(first->Host());
  Start();  // before the last hooks of the first
  world.RunFrame(0.01);
  // Has to reach the second delegator, even though the first one ended only after its successor
  // had begun.
  CoroutineDelegator::AddGameThread([&] { events.Add("it works"); });
  world.RunFrame(0.01);
  EXPECT_EQ(events.Next(), "it works");
}

TEST_F(RoomBridge, ResultsReachTheGameThreadBeforeTheWaitEnds) {
  const auto bridge = CoroutineDelegator::Instance();
  bridge->BeginAction = [&](const Guid&, auto name, auto text) { events.Add(fmt::format("{}{}", name, text)); };
  bridge->EndAction = [&](const Guid&, auto name, auto text) { events.Add(fmt::format("{} {}", name, text)); };
  const auto wait = Chat(client.Proxy(listener));
  events.Add("called");
  Peer peer = Accept();
  Reply(peer, 7);
  Await(wait);
  // The begin is noted inside the call itself, before "called". The result's handler comes before
  // the end action, and both before the wait is over, so a waiting task finds the result in place.
  Expect({"C msg:''", "called", "wait 7", "C ret:'SUCCESS' chat_cd_time:'7'", "over"});
}

TEST_F(RoomBridge, AFailureOfTheHandlerIsTheCallsToo) {
  const auto wait = Chat(client.Proxy(listener));
  Peer peer = Accept();
  Reply(peer, 0);
  Await(wait);
  // The result did arrive, but the exception of its handler goes to the failure handler, and the
  // wait ends all the same.
  Expect({"wait 0", "failed: on purpose", "over"});
}

TEST_F(RoomBridge, WhereverACallFailsTheTaskGoesOn) {
  const auto proxy = client.Proxy(listener);
  Await(Chat({}));
  Expect({"failed: This proxy leads to no object.", "over"});
  // Nobody accepts the connection, so the call can only run out of its 10 milliseconds.
  Await(Chat(proxy.rpc_invocationTimeout(10)));
  Expect({"failed: Rpc::InvocationTimeoutException", "over"});
  // The failure handler given here throws the failure again. It ends up with the delegator's own
  // handler, and the wait must still end.
  Await(Rpc::rpc_pingAsync(client.communicator.stringToProxy("room"), std::rethrow_exception));
  Expect({"CoroutineDelegator.Update: Rpc::NoEndpointException proxy = \"room -t -e 1.1\"", "over"});

  const auto waits = Chat(proxy);
  client.communicator.destroy();
  Await(waits);
  Expect({"failed: Rpc::CommunicatorDestroyedException", "over"});
  Await(Chat(proxy));
  Expect({"failed: Rpc::CommunicatorDestroyedException", "over"});
}

TEST_F(RoomBridge, ItsEndReleasesAllWhoWait) {
  const auto proxy = client.Proxy(listener);
  const auto waits = Chat(proxy);
  Accept().Read();
  // After this no frame can deliver a result. The open wait must end without one, and a new call
  // must fail at once instead of waiting.
  DestroyNow(CoroutineDelegator::Instance()->Host());
  client.communicator.destroy();
  EXPECT_FALSE(waits->keepWaiting());
  EXPECT_FALSE(Chat(proxy)->keepWaiting());
  // This is the first event in the list, so the handler of the call that was still open hasn't
  // been run.
  Expect({"failed: Start the CoroutineDelegator before the first call."});
}

TEST_F(RoomBridge, Connections) {
  const auto add = [&](const std::shared_ptr<RpcInternal::Connection>& made) {
    events.Add(made ? "connected" : "no connection");
  };
  const auto fail = [&](std::exception_ptr failure) { events.Add("failed: " + NameOf(failure)); };
  const auto wait = Rpc::rpc_getConnectionAsync(client.Proxy(listener), add, fail);
  // Kept until the end of the test, so that the other side of the connection stays while the
  // client waits for it.
  const Peer peer = Accept();
  Await(wait);
  Expect({"connected", "over"});
  Await(Rpc::rpc_getConnectionAsync(client.communicator.stringToProxy("room"), add, fail));
  // A failure to connect is told twice: to the delegator's handler under the name of the function,
  // and to the caller's own.
  Expect({"rpc_getConnectionAsync: Rpc::NoEndpointException proxy = \"room -t -e 1.1\"",
          "failed: Rpc::NoEndpointException", "over"});
}
