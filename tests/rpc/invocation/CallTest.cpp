/*
 * Runs calls from a client against a scripted peer and compares the bytes sent and how each call
 * ends. Typically a test begins a call, accepts the connection that it opens, reads the request,
 * and then answers, stays silent or hangs up. The callback from Tell adds one line to the events
 * of the Room, and the test takes it with Next. Accepting comes after the call begins, since the
 * first call is what opens the connection.
 */
#include "protocol/BattleRoom.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Invocation.h"
#include "tests/rpc/invocation/Client.h"

using namespace RpcInternal;
using namespace Test;
using ChannelSlice::GameChannelRoom::C;
using ChannelSlice::GameChannelRoom::RegistNotify;
using Protocol::MessageType;

namespace {

// Adds how a call ended: "ret 1", "done", or what it raised.
template <class Op>
CallCompleted Tell(Events& events) {
  return [&events](CallResult result) {
    std::string text = "done";
    // EndCall raises the failure of a call, so it runs inside Raised. An operation whose results
    // have no ret keeps the text "done".
    const std::string raised = Raised([&] {
      const auto out = EndCall<Op>(result);
      if constexpr (requires { out.ret; }) text = fmt::format("ret {}", static_cast<int>(out.ret));
    });
    events.Add(raised == "nothing" ? text : raised);
  };
}

// Status 0, then the results in their envelope: the size 11 counts its own four bytes, two for
// encoding 1.1 and five of results.
constexpr std::string_view kSuccess = "00 0B 00 00 00 01 01 07 00 00 00 01";

struct Room {
  // -1 turns off retries after failures, so that tests see the first one. A server that closes in
  // order is asked again all the same.
  explicit Room(PropertyList properties = {{"Rpc.RetryIntervals", "-1"}}) : client(properties) {}

  void Chat(const Rpc::ObjectPrx& proxy) { BeginCall<C>(proxy, {"hello"}, Tell<C>(events)); }
  Peer Accept() {
    Peer peer = listener.Accept();
    peer.Validate();
    return peer;
  }

  // Callbacks hold a reference to the events, which must therefore outlive the client; members are
  // destroyed in reverse order.
  Events events;
  Listener listener;
  Client client;  // ends first
};

std::string Reply(std::string_view bytes) { return std::string(ToText(Bytes(bytes))); }

}  // namespace

TEST(Call, RequestAndReply) {
  Room room({{"Rpc.Override.Compress", "1"}, {"Peer.OperationPrefix", "x_"}});
  const auto proxy = room.client.Proxy(room.listener, " -f f");
  room.Chat(proxy);
  Peer peer = room.Accept();
  // The size 0C is 12: four bytes for itself, two for encoding 1.1, and six for hello with its
  // length. The prefix x_ isn't put before C, but it is before ping below.
  EXPECT_EQ(Hex(peer.Read().body), Hex("01 00 00 00 04 'room' 00 01 01 'f' 01 'C' 00 00 0C 00 00 00 01 01 05 'hello'"));
  peer.Reply(1, Reply(kSuccess));
  EXPECT_EQ(room.events.Next(), "ret 1");
  const auto connection = proxy.rpc_getCachedConnection();
  ASSERT_TRUE(connection);

  BeginPing(proxy.rpc_fixed(connection), Tell<RegistNotify>(room.events));
  const Message ping = peer.Read();
  EXPECT_EQ(Hex(ping.body), Hex("02 00 00 00 04 'room' 00 01 01 'f' 06 'x_ping' 01 00 06 00 00 00 01 01"));
  EXPECT_EQ(ping.compression, static_cast<int>(Protocol::Compression::Accepted));
  peer.Reply(2, Reply("00 06 00 00 00 01 01"));
  EXPECT_EQ(room.events.Next(), "done");
}

TEST(Call, AnAnswerIsTakenOnce) {
  RpcInternal::CallResult result(std::make_exception_ptr(Rpc::TimeoutException()));
  EXPECT_THROW(result.end({}), Rpc::TimeoutException);
  EXPECT_THROW(result.end({}), std::invalid_argument);
}

TEST(Call, Contexts) {
  EXPECT_THROW(Room({{"Rpc.ImplicitContext", "shared"}}), Rpc::InitializationException);
  Room room({{"Rpc.ImplicitContext", "PerThread"}});
  const auto proxy = room.client.Proxy(room.listener).rpc_context({{"a", "1"}, {"b", "2"}});
  std::optional<Peer> peer;
  const auto sent = [&](const Rpc::Context* context) {
    BeginCall<C>(proxy, {}, Tell<C>(room.events), context);
    if (!peer) peer.emplace(room.Accept());
    const std::vector<std::uint8_t> body = peer->Read().body;
    // Cuts out the context. The 14 bytes before it are the id (4), room with its length (5), the
    // empty category and facet (2), C with its length (2) and one more byte; the 7 behind it are
    // the envelope of an empty text.
    return Hex(ByteSpan(body).subspan(14, body.size() - 21));
  };
  EXPECT_EQ(sent(nullptr), Hex("02 01 'a' 01 '1' 01 'b' 01 '2'"));
  proxy.reference().instance->implicitContext->Set({{"b", "3"}, {"c", "4"}});
  // b stays 2: the proxy's own context wins over the implicit one, which only adds c. A context
  // given with the call, even an empty one, replaces both.
  EXPECT_EQ(sent(nullptr), Hex("03 01 'a' 01 '1' 01 'b' 01 '2' 01 'c' 01 '4'"));
  const Rpc::Context none;
  EXPECT_EQ(sent(&none), Hex("00"));
}

TEST(Call, ARequestThatAClosingConnectionRefusesTakesAnother) {
  Room room;
  const auto proxy = room.client.Proxy(room.listener);
  room.Chat(proxy);
  std::optional<Peer> peer(room.Accept());
  peer->Read();
  peer->Reply(1, Reply(kSuccess));
  EXPECT_EQ(room.events.Next(), "ret 1");
  // It closes between the moments when the call gets it and hands it the request.
  ConnectionFactory& connections = proxy.reference().instance->connections;
  connections.Post([&] {
    room.Chat(proxy);
    connections.Post([&] { proxy.rpc_getCachedConnection()->close(true); });
  });
  // The second call reaches a new connection and succeeds, though this Room has retries turned
  // off.
  peer.emplace(room.Accept());
  peer->Reply(peer->Read().Id(), Reply(kSuccess));
  EXPECT_EQ(room.events.Next(), "ret 1");
}

TEST(Call, WhatRepliesMean) {
  const std::pair<std::string_view, std::string_view> rows[] = {
      {"01 26 00 00 00 01 01 21 1E '::Rpc::ObjectNotFoundException'",
       "Rpc::UnknownUserException unknown = \"Rpc::ObjectNotFoundException\""},
      {"02 01 'a' 01 'b' 00 01 'C'",
       "Rpc::ObjectNotExistException id.name = \"a\" id.category = \"b\" facet = \"\" operation = \"C\""},
      {"03 01 'a' 00 01 01 'f' 01 'C'", "Rpc::FacetNotExistException id.name = \"a\" id.category = \"\" facet = \"f\""},
      {"03 01 'a' 00 02 01 'f' 01 'g' 01 'C'", "Rpc::MarshalException"},
      {"04 01 'a' 00 00 01 'C'", "Rpc::OperationNotExistException"},
      {"05 01 'x'", "Rpc::UnknownLocalException unknown = \"x\""},
      {"06 01 'x'", "Rpc::UnknownUserException unknown = \"x\""},
      {"07 01 'x'", "Rpc::UnknownException unknown = \"x\""},
      {"08", "Rpc::UnknownReplyStatusException"},
      {"", "Rpc::UnmarshalOutOfBoundsException"},
      {"00 0A 00 00 00 01 01 07 00 00 00", "Rpc::UnmarshalOutOfBoundsException"},
  };
  Room room;
  const auto proxy = room.client.Proxy(room.listener);
  std::optional<Peer> peer;
  for (const auto& [reply, expected] : rows) {
    room.Chat(proxy);
    // All rows share one connection, so a reply that can't be read ends its own call and leaves
    // the connection usable.
    if (!peer) peer.emplace(room.Accept());
    peer->Reply(peer->Read().Id(), Reply(reply));
    const std::string event = room.events.Next();
    EXPECT_TRUE(event.starts_with(expected)) << event << "\ninstead of " << expected;
  }
}

TEST(Call, SomeNeverBegin) {
  Room room;
  const auto proxy = room.client.Proxy(room.listener);
  // Even a call that can't start tells its fault through the callback instead of throwing from
  // BeginCall, since Next has to deliver it.
  const auto event = [&](const Rpc::ObjectPrx& proxy, std::string message) {
    BeginCall<C>(proxy, {std::move(message)}, Tell<C>(room.events));
    return room.events.Next();
  };
  EXPECT_EQ(event({}, ""), "This proxy leads to no object.");
  EXPECT_EQ(event(room.client.Proxy(room.listener, " -o"), ""), "`C' can only be called with a twoway proxy");
  EXPECT_EQ(event(room.client.communicator.stringToProxy("room"), ""),
            "Rpc::NoEndpointException proxy = \"room -t -e 1.1\"");
  EXPECT_TRUE(event(proxy, "\xFF").starts_with("Rpc::MarshalException"));
  EXPECT_TRUE(event(proxy.rpc_encodingVersion({2, 0}), "").starts_with("Rpc::UnsupportedEncodingException"));
  room.client.communicator.destroy();
  EXPECT_EQ(event(proxy, ""), "Rpc::CommunicatorDestroyedException");
  EXPECT_THROW(room.client.communicator.stringToProxy("room"), Rpc::CommunicatorDestroyedException);
}

TEST(Call, AOnewayOneIsOverOnceItIsSent) {
  Room room;
  BeginCall<RegistNotify>(room.client.Proxy(room.listener, " -o"), {}, Tell<RegistNotify>(room.events));
  Peer peer = room.Accept();
  // Id 0 marks a request that expects no reply; the peer sends none, and the call still ends.
  EXPECT_EQ(peer.Read().Id(), 0);
  EXPECT_EQ(room.events.Next(), "done");
}

TEST(Call, RunsOutOfTime) {
  Room room;
  const auto proxy = room.client.Proxy(room.listener);
  room.Chat(proxy.rpc_invocationTimeout(50));  // while it connects
  EXPECT_EQ(room.events.Next(), "Rpc::InvocationTimeoutException");
  // The connection is validated only now, after the first call gave up. It outlives that call and
  // carries the two others.
  Peer peer = room.Accept();
  room.Chat(proxy.rpc_invocationTimeout(50));
  const int late = peer.Read().Id();
  EXPECT_EQ(room.events.Next(), "Rpc::InvocationTimeoutException");
  // No call waits for this id any more; the reply is dropped and the connection stays in use.
  peer.Reply(late, Reply(kSuccess));
  room.Chat(proxy);  // over the same connection
  peer.Reply(peer.Read().Id(), Reply(kSuccess));
  EXPECT_EQ(room.events.Next(), "ret 1");
}

TEST(Call, RunsOutOfItsConnectionsTime) {
  Room room;
  // -2 leaves the limit to the connection's timeout of 300. Unlike an invocation timeout, running
  // out of it also closes the connection.
  room.Chat(room.client.Proxy(room.listener).rpc_timeout(300).rpc_invocationTimeout(-2));
  Peer peer = room.Accept();
  peer.Read();
  EXPECT_EQ(room.events.Next(), "Rpc::ConnectionTimeoutException");
  EXPECT_TRUE(peer.HasHungUp());
}

TEST(Call, AServerThatClosesInOrderIsAskedOnceMore) {
  Room room;
  room.Chat(room.client.Proxy(room.listener));
  // Both the first try and its repetition meet a closing server; the second refusal is told to the
  // caller, and no third connection comes.
  for (int tries = 0; tries < 2; ++tries) {
    Peer peer = room.Accept();
    peer.Read();
    peer.Write(MessageType::CloseConnection);
    EXPECT_TRUE(peer.HasHungUp());
  }
  EXPECT_TRUE(room.events.Next().starts_with("Rpc::CloseConnectionException"));
  EXPECT_FALSE(room.listener.HasVisitor());
}

TEST(Call, ALostOneIsntRepeated) {
  Room room(PropertyList{});  // though retries are allowed
  room.Chat(room.client.Proxy(room.listener));
  // The peer is a temporary and hangs up at the end of this statement, after the request has been
  // read. By then a server may have carried the request out, so repeating it could run it twice.
  room.Accept().Read();
  EXPECT_TRUE(room.events.Next().starts_with("Rpc::ConnectionLostException"));
  EXPECT_FALSE(room.listener.HasVisitor());
}

TEST(Call, TheEndOfTheCommunicatorIsTheirsToo) {
  // The long interval keeps the third call waiting for its next try until destroy ends it.
  Room room({{"Rpc.RetryIntervals", "60000"}});
  const auto waitsForReply = room.client.Proxy(room.listener);
  room.Chat(waitsForReply);
  Peer peer = room.Accept();
  peer.Read();
  Listener silent;
  room.Chat(room.client.Proxy(silent));  // never validated
  {
    Listener gone;
    room.Chat(room.client.Proxy(gone, "").rpc_connectionId("gone"));
    gone.Accept();  // hangs up, so that the call waits for its next try
  }
  room.client.communicator.destroy();
  for (int i = 0; i < 3; ++i) EXPECT_EQ(room.events.Next(), "Rpc::CommunicatorDestroyedException");
}

TEST(Call, ACallbackThatThrowsIsLogged) {
  Room room;
  BeginGetConnection({}, [](CallResult) {});
  BeginGetConnection(room.client.Proxy(room.listener), [&](CallResult result) {
    room.events.Add(result.connection() ? "connected" : "no connection");
    throw std::runtime_error("on purpose");
  });
  Peer peer = room.Accept();
  EXPECT_EQ(room.events.Next(), "connected");
  // The event is added before the throw, so the log is read only after destroy and not right after
  // Next.
  room.client.communicator.destroy();
  EXPECT_EQ(room.client.log->Take(),
            std::vector<std::string>{"warning: exception raised by AMI callback:\non purpose"});
}
