// The client's calls and the stand-in server, which share no code for connections.
#include "protocol/Characters.h"
#include "protocol/Classes.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"
#include "rpc/invocation/Communicator.h"
#include "rpc/invocation/Invocation.h"
#include "server/StandInServer.h"

#include <future>
#include <gtest/gtest.h>

using namespace std::chrono_literals;
using GameSlice::GameServer::MailBoxOpen;

namespace {

// Swallows the messages about failures that the tests provoke.
struct Silence : Rpc::Logger {
  void trace(std::string_view, std::string_view) override {}
  void warning(std::string_view) override {}
  void error(std::string_view) override {}
};

// How it ended.
std::pair<MailBoxOpen::Out, std::string> Call(const Rpc::ObjectPrx& proxy, const MailBoxOpen::In& in = {}) {
  // Shared, because the callback may still be inside set_value when get() has already returned
  // here; a promise on the stack could be gone by then.
  const auto ended = std::make_shared<std::promise<std::pair<MailBoxOpen::Out, std::string>>>();
  RpcInternal::BeginCall<MailBoxOpen>(proxy, in, [ended](RpcInternal::CallResult result) {
    try {
      // EndCall throws if the call failed, so "results" is given for a success only.
      ended->set_value({RpcInternal::EndCall<MailBoxOpen>(result), "results"});
    } catch (const std::exception& exception) {
      ended->set_value({{}, exception.what()});
    }
  });
  return ended->get_future().get();
}

// Failures are to be heard as they are, not after further tries. A server that closes before
// serving is still called again, as the rows with two connections show.
Rpc::Properties WithoutRetries() {
  Rpc::Properties properties;
  properties.setProperty("Rpc.RetryIntervals", "-1");
  return properties;
}

struct Client {
  explicit Client(const StandInServer& server)
      : communicator({.properties = WithoutRetries(), .logger = std::make_shared<Silence>(), .classes = ProtocolClasses()}),
        proxy(communicator.stringToProxy(fmt::format("G:tcp -h 127.0.0.1 -p {} -t 2000", server.port()))) {}

  // Declared before the proxy, which is made from it: members are built in this order.
  Rpc::Communicator communicator;
  Rpc::ObjectPrx proxy;
};

}  // namespace

TEST(Calls, CarryPlayerRecords) {
  StandInServer server;
  server.On<MailBoxOpen>([](const MailBoxOpen::In& in) {
    auto out = StandInServer::Success<MailBoxOpen>();
    // 41 goes out and 42 must come back, so both the request and the record in the reply have to
    // be read correctly.
    out.game_tables->uid = in.mail_box_uid + 1;
    return out;
  });
  Client client(server);
  MailBoxOpen::In in;
  in.mail_box_uid = 41;
  const auto [out, ending] = Call(client.proxy, in);
  ASSERT_EQ(ending, "results");
  EXPECT_EQ(out.ret, GameSlice::eErrorCode::SUCCESS);
  EXPECT_EQ(out.game_tables->uid, 42);
}

TEST(Calls, EndWhateverTheServerDoes) {
  using Close = Behaviour::Close;
  const struct {
    Behaviour behaviour;  // on the first connection; a second one finds no fault
    // Only the start of the text, as what() may say more after the name.
    std::string heard;
    int connections = 1;
  } rows[] = {
      {{}, "results"},
      {{.compresses = true}, "results"},
      {{.pause = 1ms}, "results"},
      {{.greeting = FrameFault::Missing}, "Rpc::ConnectTimeoutException"},
      {{.greeting = FrameFault::WrongMagic}, "Rpc::BadMagicException"},
      {{.greeting = FrameFault::WrongProtocol}, "Rpc::UnsupportedProtocolException"},
      {{.greeting = FrameFault::WrongEncoding}, "Rpc::UnsupportedEncodingException"},
      {{.greeting = FrameFault::UnknownType}, "Rpc::ConnectionNotValidatedException"},
      {{.greeting = FrameFault::TooLarge}, "Rpc::IllegalMessageSizeException"},
      {{.reply = FrameFault::Missing}, "Rpc::InvocationTimeoutException"},
      {{.reply = FrameFault::WrongMagic}, "Rpc::BadMagicException"},
      {{.reply = FrameFault::UnknownType}, "Rpc::UnknownMessageException"},
      {{.reply = FrameFault::TooSmall}, "Rpc::IllegalMessageSizeException"},
      {{.reply = FrameFault::TooLarge}, "Rpc::MemoryLimitException"},
      {{.reply = FrameFault::DamagedCompression}, "Rpc::CompressionException"},
      {{.reply = FrameFault::CompressionBomb}, "Rpc::MemoryLimitException"},
      {{.reply = FrameFault::ToNobody}, "Rpc::InvocationTimeoutException"},
      {{.reply = FrameFault::UnknownStatus}, "Rpc::UnknownReplyStatusException"},
      {{.reply = FrameFault::DamagedResults}, "Rpc::UnmarshalOutOfBoundsException"},
      {{.cutAfter = 5}, "Rpc::ConnectionLostException"},
      {{.cutAfter = 14}, "Rpc::ConnectionLostException"},
      {{.cutAfter = 34}, "Rpc::ConnectionLostException"},
      {{.close = Close::AtOnce}, "results", 2},
      {{.close = Close::InsteadOfServing}, "results", 2},
      {{.close = Close::AfterReply}, "results"},
  };
  for (const auto& row : rows) {
    SCOPED_TRACE(&row - rows);
    // A new server and client for each row, so that the count of connections starts at 0 and
    // nothing is left from the row before.
    StandInServer server;
    // Has to be set before the client connects, since it applies to the next connection only.
    server.BehaveNext(row.behaviour);
    Client client(server);
    // Where no reply comes, the timeout itself is expected and 100 ms keep the wait short;
    // elsewhere 10 seconds keep a slow machine from turning another failure into a timeout.
    const int patience = row.heard == "Rpc::InvocationTimeoutException" ? 100 : 10'000;
    const std::string heard = Call(client.proxy.rpc_invocationTimeout(patience)).second;
    EXPECT_TRUE(heard.starts_with(row.heard)) << heard << "\ninstead of " << row.heard;
    EXPECT_EQ(server.GetTraffic().connections, row.connections);
    // The same client is used again, so a fault must not spoil it for later calls.
    server.Behave({});
    EXPECT_EQ(Call(client.proxy.rpc_invocationTimeout(10'000)).second, "results");  // the next one goes well
  }
}
