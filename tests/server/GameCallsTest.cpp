/*
 * Runs calls the way the game makes them, over tcp and over WebSockets, against a server in the
 * same process that can be told to misbehave. A call made with Rpc::Call is waited for while the
 * test runs frames of a World; LogIn and the test with threads use BeginCall and run no frames.
 * Handlers echo part of the request, so that a reply can be matched with its call. In the test of
 * faults one server and one communicator serve all the cases.
 */
#include "engine/World.h"
#include "protocol/Classes.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"
#include "rpc/bridge/Call.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Communicator.h"
#include "server/StandInServer.h"

#include <gtest/gtest.h>

#include <future>
#include <semaphore>

using GameSlice::GameServer::CompanionSummon;
using GameSlice::GameServer::MailBoxOpen;
using GameSlice::GameServer::PkvalLogin2;

namespace {

Rpc::Communicator MakeCommunicator(Rpc::Properties properties = {}) {
  properties.setProperty("Rpc.RetryIntervals", "-1");
  // A call without a timeout of its own then can't wait for ever.
  properties.setProperty("Rpc.Default.InvocationTimeout", "10000");
  return Rpc::Communicator({.properties = properties, .logger = {}, .classes = ProtocolClasses()});
}

Rpc::ObjectPrx ProxyOf(const StandInServer& server, const Rpc::Communicator& communicator, std::string_view protocol) {
  const std::uint16_t port = protocol == "ws" ? server.webSocketPort() : server.port();
  return communicator.stringToProxy(fmt::format("G:{} -h 127.0.0.1 -p {} -t 2000", protocol, port));
}

// Only by throwing it again can the type be seen. Rpc::Exception has to be caught first: the next
// handler would take it too and give its text instead of the bare name.
std::string NameOf(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const Rpc::Exception& exception) {
    return std::string(exception.rpc_name());
  } catch (const std::exception& exception) {
    return exception.what();
  }
}

// The client's side as the game has it: a frame loop, the bridge, a communicator. With each protocol that it can use.
struct GameCalls : testing::TestWithParam<const char*> {
  GameCalls() {
    RegisterComponent<CoroutineDelegator>();
    CoroutineDelegator::Instance()->Init({});
    server.On<MailBoxOpen>([](const MailBoxOpen::In& in) {
      auto out = StandInServer::Success<MailBoxOpen>();
      out.game_tables = std::make_shared<Database::game::GameTables>();
      out.game_tables->uid = in.mail_box_uid;
      return out;
    });
  }

  // What the caller hears of one call.
  std::string Open(const Rpc::ObjectPrx& proxy) {
    std::string heard;
    // Both callbacks append to heard, so a second answer, or an answer together with a failure,
    // would show up, as in "uid 17uid 17".
    const auto wait = Rpc::Call<MailBoxOpen>(
        proxy, {{}, 17}, [&](const MailBoxOpen::Out& out) { heard += fmt::format("uid {}", out.game_tables->uid); },
        [&](const std::exception_ptr& failure) { heard += NameOf(failure); });
    // Up to 5000 frames of 1 ms, so a call that never ends is reported with ", and waits" instead
    // of hanging the test.
    for (int frame = 0; frame < 5000 && wait->keepWaiting(); ++frame) {
      world.RunFrame(0.001);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return wait->keepWaiting() ? heard + ", and waits" : heard;
  }

  // The session that the server gives, or the failure.
  std::string LogIn(const Rpc::Communicator& client, std::string text) {
    std::promise<std::string> session;
    RpcInternal::BeginCall<PkvalLogin2>(ProxyOf(server, client, GetParam()), {std::move(text), false},
                                        [&](RpcInternal::CallResult result) {
                                          try {
                                            session.set_value(RpcInternal::EndCall<PkvalLogin2>(result).session);
                                          } catch (...) {
                                            session.set_value(NameOf(std::current_exception()));
                                          }
                                        });
    return session.get_future().get();
  }

  // Members are destroyed in reverse order, so the communicator goes while the server still
  // exists.
  StandInServer server;
  Rpc::Communicator communicator = MakeCommunicator();
  World world;
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(Over, GameCalls, testing::Values("tcp", "ws"), [](const auto& info) { return info.param; });

TEST_P(GameCalls, WhatTheCallerHearsOfAServerThatMisbehaves) {
  struct Case {
    Behaviour behaviour;
    std::string_view heard;
  };
  using enum FrameFault;
  const Case cases[] = {
      {{.greeting = Missing}, "Rpc::ConnectTimeoutException"},
      {{.greeting = WrongMagic}, "Rpc::BadMagicException"},
      {{.greeting = WrongProtocol}, "Rpc::UnsupportedProtocolException"},
      {{.greeting = WrongEncoding}, "Rpc::UnsupportedEncodingException"},
      {{.greeting = UnknownType}, "Rpc::ConnectionNotValidatedException"},
      {{.greeting = TooLarge}, "Rpc::IllegalMessageSizeException"},
      {{.cutAfter = 5}, "Rpc::ConnectionLostException"},
      {{.reply = Missing}, "Rpc::InvocationTimeoutException"},
      {{.reply = WrongMagic}, "Rpc::BadMagicException"},
      {{.reply = UnknownType}, "Rpc::UnknownMessageException"},
      {{.reply = TooSmall}, "Rpc::IllegalMessageSizeException"},
      {{.reply = TooLarge}, "Rpc::MemoryLimitException"},
      {{.reply = DamagedCompression}, "Rpc::CompressionException"},
      {{.reply = CompressionBomb}, "Rpc::MemoryLimitException"},
      {{.reply = ToNobody}, "Rpc::InvocationTimeoutException"},
      {{.reply = UnknownStatus}, "Rpc::UnknownReplyStatusException"},
      {{.reply = DamagedResults}, "Rpc::UnmarshalOutOfBoundsException"},
      {{.cutAfter = 14}, "Rpc::ConnectionLostException"},
      {{.cutAfter = 30}, "Rpc::ConnectionLostException"},
      {{.pause = std::chrono::milliseconds(1)}, "uid 17"},
      {{.compresses = true}, "uid 17"},
      {{.close = Behaviour::Close::AtOnce}, "uid 17"},
      {{.close = Behaviour::Close::InsteadOfServing}, "uid 17"},  // announced, so that the call goes out again
      {{.close = Behaviour::Close::AfterReply}, "uid 17"},
  };
  for (const Case& row : cases) {
    const std::string name = fmt::format("case {}", &row - cases);
    const auto proxy =
        ProxyOf(server, communicator, GetParam()).rpc_connectionId(name);  // so that it has its own connection
    // A missing reply is meant to end in a timeout, so that wait is short; the other cases get
    // time enough to show their own failure.
    const int patience = row.heard == "Rpc::InvocationTimeoutException" ? 200 : 10'000;
    server.BehaveNext(row.behaviour);
    EXPECT_EQ(Open(proxy.rpc_invocationTimeout(patience)), row.heard) << name;
    server.Behave({});
    EXPECT_EQ(Open(proxy), "uid 17") << "after " << name;
  }
}

TEST_P(GameCalls, ManyThreadsCallAtOnce) {
  constexpr int kThreads = 8, kCalls = 1250;
  const Rpc::ObjectPrx proxy = ProxyOf(server, communicator, GetParam());
  std::atomic<int> right = 0;
  std::vector<std::jthread> threads;
  for (int thread = 0; thread < kThreads; ++thread) {
    threads.emplace_back([&, thread] {
      // At most 32 calls of a thread are unanswered at a time, 256 for all eight.
      std::counting_semaphore<> inFlight(32);
      for (int i = 0; i < kCalls; ++i) {
        // No two calls share a uid: thread 2 has 2500 to 3749. A reply handed to the wrong call is
        // therefore not counted.
        const std::int64_t uid = thread * kCalls + i;
        inFlight.acquire();
        RpcInternal::BeginCall<MailBoxOpen>(proxy, {{}, uid}, [&, uid](RpcInternal::CallResult result) {
          if (RpcInternal::EndCall<MailBoxOpen>(result).game_tables->uid == uid) ++right;
          inFlight.release();
        });
      }
      // All 32 permits can be had only when every callback has released its own. Until then the
      // semaphore must not go, as the callbacks use it.
      for (int i = 0; i < 32; ++i) inFlight.acquire();
    });
  }
  // Joins the threads, without which right could still be growing.
  threads.clear();
  EXPECT_EQ(right, kThreads * kCalls);
}

TEST_P(GameCalls, LongTextsArriveWhole) {
  server.On<PkvalLogin2>([](const PkvalLogin2::In& in) {
    auto out = StandInServer::Success<PkvalLogin2>();
    out.session = in.authJson;
    return out;
  });
  // A WebSocket frame writes its length in one way up to 125 bytes, in another up to 65'535 and in
  // a third beyond; the sizes spread over these ranges.
  for (const std::size_t size : {1, 100, 16'300, 65'500, 200'000}) {
    std::string text(size, ' ');
    // An uneven run of letters, a b e j q c and so on, so that a lost or swapped piece is likely
    // to be seen.
    for (std::size_t i = 0; i < size; ++i) text[i] = static_cast<char>('a' + i * i % 23);
    // Not EXPECT_EQ, which would print both texts, up to 200'000 characters each.
    EXPECT_TRUE(LogIn(communicator, text) == text) << size;
  }
}

TEST_P(GameCalls, PeersAgreeOnTheConstantsOfWebSockets) {
  const bool isWebSocket = GetParam() == std::string_view("ws");
  for (const auto& [name, failure] : {std::pair("Peer.WebSocketAccept", "Rpc::ProtocolException"),
                                      std::pair("Peer.WebSocketProtocol", "Rpc::ConnectionLostException")}) {
    Rpc::Properties properties;
    // Only the client gets the other value, so the peers disagree. With tcp neither property
    // matters and the empty session comes back.
    properties.setProperty(name, "other");
    EXPECT_EQ(LogIn(MakeCommunicator(properties), ""), isWebSocket ? failure : "") << name;
  }
}

TEST_P(GameCalls, ClientsLeaveInGoodOrder) {
  {
    // Destroyed at the end of this block, which is what closes the connection.
    const Rpc::Communicator client = MakeCommunicator();
    LogIn(client, "");
  }
  // The server learns of the close a little later, so the count has to be waited for.
  EXPECT_TRUE(server.WaitFor([](const Traffic& traffic) { return traffic.openConnections == 0; }));
  EXPECT_EQ(server.GetTraffic().closes, 1);
  EXPECT_EQ(server.GetTraffic().fault, "");
}
