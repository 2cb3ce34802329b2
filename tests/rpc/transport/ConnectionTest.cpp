#include "rpc/transport/ConnectionFactory.h"

#include "rpc/encoding/Exceptions.h"
#include "tests/rpc/transport/Peer.h"

#include <future>

using namespace RpcInternal;
using Protocol::MessageType;
using namespace Test;

namespace {

struct Client {
  explicit Client(TransportSettings settings = {}) : factory(Context(), std::move(settings)) {}

  // Adds "connected" or the failure.
  void Connect(std::vector<Endpoint> endpoints) {
    factory.Connect(std::move(endpoints), [this](std::shared_ptr<Connection> made, bool, std::exception_ptr failure) {
      connection = made;
      events.Add(made ? "connected" : NameOf(failure));
    });
  }
  Peer ConnectTo(Listener& listener) {
    Connect({listener.Endpoint()});
    Peer peer = listener.Accept();
    peer.Validate();
    EXPECT_EQ(events.Next(), "connected");
    return peer;
  }
  std::shared_ptr<Request> Send(std::string name, std::string_view text = "", bool compress = false,
                                bool expectsReply = true) {
    auto request = std::make_shared<Request>(events, std::move(name), text, expectsReply);
    connection->Send(request, compress);
    return request;
  }

  Events events;
  std::shared_ptr<Connection> connection;
  ConnectionFactory factory;  // ends first
};

}  // namespace

TEST(ConnectionTest, RequestsAndReplies) {
  Listener listener;
  Client client;
  Peer peer = client.ConnectTo(listener);
  client.Send("a", "ping");
  client.Send("b");
  client.Send("c", "", false, false);
  EXPECT_EQ(peer.Read().body, Bytes("01 00 00 00 'ping'"));
  EXPECT_EQ(peer.Read().Id(), 2);
  EXPECT_EQ(peer.Read().Id(), 0);
  for (const char* event : {"a sent", "b sent", "c sent"}) EXPECT_EQ(client.events.Next(), event);
  peer.Reply(7, "for nobody");
  peer.Reply(2, "second");
  peer.Reply(1, "first");
  EXPECT_EQ(client.events.Next(), "b completed: second");
  EXPECT_EQ(client.events.Next(), "a completed: first");
}

// Messages of 100 bytes or more are compressed where that makes them smaller.
TEST(ConnectionTest, Compression) {
  Listener listener;
  Client client;
  Peer peer = client.ConnectTo(listener);
  const struct {
    int size;
    bool compress;
    int status;
  } cases[] = {{99, true, 1}, {100, true, 2}, {1000, false, 0}};
  for (const auto& [size, compress, status] : cases) {
    client.Send("a", std::string(static_cast<std::size_t>(size) - 18, 'x'), compress);
    const Message message = peer.Read();
    EXPECT_EQ(message.compression, status) << size;
    if (status == 2) EXPECT_EQ(message.Id(), size);  // in front of the compressed part
    EXPECT_EQ(message.size < size, status == 2) << size;
    EXPECT_EQ(client.events.Next(), "a sent");
  }

  BasicStream reply(Context(), Rpc::Util::Encoding_1_0);
  reply.writeBlob(Protocol::replyHdr);
  reply.writeInt(1);
  reply.writeBlob(ToBytes(std::string(500, 'y')));
  BasicStream compressed = reply.compress(Protocol::headerSize, 1).value();
  compressed.rewriteByte(2, Protocol::compressionOffset);
  compressed.rewriteInt(compressed.size(), Protocol::sizeOffset);
  peer.Write(compressed.Bytes());
  EXPECT_EQ(client.events.Next(), "a completed: " + std::string(500, 'y'));
}

// What is heard when a server doesn't begin as it should.
TEST(ConnectionTest, ServersThatDoNotValidate) {
  const struct {
    std::string_view bytes, heard;
  } cases[] = {
      {"", "Rpc::ConnectTimeoutException"},
      {"FE FF FE", "Rpc::ConnectTimeoutException"},
      {"'HTTP/1.1 200 OK'", "Rpc::BadMagicException"},
      {"FE FF FE FF 02 00 01 00 03 00 0E 00 00 00", "Rpc::UnsupportedProtocolException"},
      {"FE FF FE FF 01 00 01 00 02 00 0E 00 00 00", "Rpc::ConnectionNotValidatedException"},
      {"FE FF FE FF 01 00 01 00 03 00 0F 00 00 00", "Rpc::IllegalMessageSizeException"},
  };
  Client client;
  for (const auto& [bytes, heard] : cases) {
    Listener listener;
    Endpoint endpoint = listener.Endpoint();
    if (heard.find("Timeout") != heard.npos) endpoint.timeout = 30;
    client.Connect({endpoint});
    Peer peer = listener.Accept();
    peer.Write(Bytes(bytes));
    EXPECT_EQ(client.events.Next(), heard) << bytes;
    EXPECT_TRUE(peer.HasHungUp());
  }
  Listener listener;
  client.Connect({listener.Endpoint()});
  listener.Accept();
  EXPECT_EQ(client.events.Next(), "Rpc::ConnectionLostException");
}

// What a request hears that waits for its reply, and what the next one does.
TEST(ConnectionTest, BrokenServers) {
  const struct {
    std::string_view bytes, heard;
  } cases[] = {
      {"", "sent: Rpc::ConnectionLostException"},
      {"FE FF FE FF 01 00 01 00 04 00 0E 00 00 00", "unserved: Rpc::CloseConnectionException"},
      {"FE FF FE FF 01 00 01 00 09 00 0E 00 00 00", "sent: Rpc::UnknownMessageException"},
      {"FE FF FE FF 01 00 01 00 02 00 0D 00 00 00", "sent: Rpc::IllegalMessageSizeException"},
      {"FE FF FE FF 01 00 01 00 02 00 FF FF FF 7F", "sent: Rpc::MemoryLimitException"},
      {"FE FF FE FF 01 00 01 00 02 00 10 00 00 00 01 00", "sent: Rpc::UnmarshalOutOfBoundsException"},
      {"FE FF FE FF 01 00 01 00 02 02 16 00 00 00 20 00 00 00 'junk'", "sent: Rpc::CompressionException"},
      {"FE FF FE FF 01 00 01 00 02 02 16 00 00 00 FF FF FF 7F 'junk'", "sent: Rpc::MemoryLimitException"},
      {"FE FF FE FF 01 00 01 00 02 00 13 00 00 00 01 00 00 00", "sent: Rpc::TimeoutException"},
  };
  Client client({.transferTimeout = 30});
  for (const auto& [bytes, heard] : cases) {
    Listener listener;
    std::optional<Peer> peer = client.ConnectTo(listener);
    client.Send("a");
    EXPECT_EQ(client.events.Next(), "a sent");
    peer->Read();
    peer->Write(Bytes(bytes));
    if (bytes.empty()) peer.reset();
    EXPECT_EQ(client.events.Next(), fmt::format("a failed as {}", heard)) << bytes;
    client.Send("b");
    EXPECT_TRUE(client.events.Next().starts_with("b failed as refused: ")) << bytes;
  }
}

// The server takes nothing more, so a request that doesn't fit into the system's buffers is stuck.
TEST(ConnectionTest, ServerThatStopsReading) {
  Listener listener;
  Client client({.transferTimeout = 50});
  const Peer peer = client.ConnectTo(listener);
  client.factory.Post([&] {
    client.Send("a", std::string(20'000'000, 'x'));
    const auto waiting = client.Send("b");
    client.connection->Cancel(waiting, std::make_exception_ptr(Rpc::InvocationTimeoutException()));
  });
  EXPECT_EQ(client.events.Next(), "b failed as not sent: Rpc::InvocationTimeoutException");
  EXPECT_EQ(client.events.Next(), "a failed as sent: Rpc::TimeoutException");
}

TEST(ConnectionTest, CancelledRequests) {
  Listener listener;
  Client client;
  Peer peer = client.ConnectTo(listener);
  const auto cancelled = client.Send("a");
  client.Send("b");
  peer.Read();
  peer.Read();
  EXPECT_EQ(client.events.Next(), "a sent");
  EXPECT_EQ(client.events.Next(), "b sent");
  for (int i = 0; i < 2; ++i) {
    client.connection->Cancel(cancelled, std::make_exception_ptr(Rpc::InvocationTimeoutException()));
  }
  EXPECT_EQ(client.events.Next(), "a failed as sent: Rpc::InvocationTimeoutException");
  peer.Reply(1, "late");
  peer.Reply(2, "in time");
  EXPECT_EQ(client.events.Next(), "b completed: in time");
}

TEST(ConnectionTest, RequestsOfTheServer) {
  Listener listener;
  Client client;
  Peer peer = client.ConnectTo(listener);
  // Number, identity, facet, operation
  const std::vector<std::uint8_t> request = Bytes("05 00 00 00  04 'push' 00  00  04 'tell'  00 00 'rest'");
  peer.Write(MessageType::Request, request);
  EXPECT_EQ(peer.Read().body, Bytes("05 00 00 00  02  04 'push' 00  00  04 'tell'")) << "nobody serves it";

  std::promise<IncomingRequest> taken;
  client.connection->SetDispatcher([&](IncomingRequest incoming) { taken.set_value(std::move(incoming)); });
  peer.Write(MessageType::Request, request);
  std::optional<IncomingRequest> incoming = taken.get_future().get();
  EXPECT_EQ(incoming->requestId, 5);
  EXPECT_EQ(incoming->stream.Read<Rpc::Identity>().name, "push");

  client.connection->close(false);  // waits until the request is served
  BasicStream reply(Context(), Rpc::Util::Encoding_1_0);
  reply.writeBlob(Protocol::replyHdr);
  reply.writeInt(incoming->requestId);
  incoming->reply(std::move(reply));
  EXPECT_EQ(peer.Read().type, MessageType::Reply);
  EXPECT_EQ(peer.Read().type, MessageType::CloseConnection);
}

TEST(ConnectionTest, ABatchOfTheServer) {
  Listener listener;
  Client client;
  Peer peer = client.ConnectTo(listener);
  client.connection->SetDispatcher([&](IncomingRequest incoming) {
    const std::string name = incoming.stream.Read<Rpc::Identity>().name;
    client.events.Add(fmt::format("{} {} {}", name, incoming.requestId, incoming.reply ? "waits" : "goes on"));
  });
  const std::string request = "04 'push' 00  00  04 'tell'  00  01 01 'k' 01 'v'  06 00 00 00 01 01 ";
  peer.Write(MessageType::RequestBatch, Bytes("02 00 00 00" + request + request));
  EXPECT_EQ(client.events.Next(), "push 0 goes on");
  EXPECT_EQ(client.events.Next(), "push 0 goes on");
  client.connection->setCallback({}, [&] { client.events.Add("closed"); });
  peer.Write(MessageType::RequestBatch, Bytes("FF FF FF 7F" + request));
  EXPECT_EQ(client.events.Next(), "closed");
}

// A dispatcher that forgets to answer doesn't keep the connection open for ever.
TEST(ConnectionTest, UnansweredRequestOfTheServer) {
  Listener listener;
  Client client;
  Peer peer = client.ConnectTo(listener);
  client.connection->SetDispatcher([](const IncomingRequest&) { throw std::runtime_error("not now"); });
  peer.Write(MessageType::Request, Bytes("05 00 00 00"));
  peer.Write(MessageType::Request, Bytes("06 00 00 00"));
  client.connection->close(false);
  EXPECT_EQ(peer.Read().type, MessageType::CloseConnection);
}

TEST(ConnectionTest, Closing) {
  Listener listener;
  Client client;
  {
    Peer peer = client.ConnectTo(listener);
    client.connection->setCallback({}, [&] { client.events.Add("closed"); });
    client.factory.Post([&] {
      client.Send("a");
      client.connection->close(false);
      client.Send("b");
    });
    peer.Read();
    EXPECT_EQ(client.events.Next(), "b failed as refused: Rpc::CloseConnectionException");
    EXPECT_EQ(client.events.Next(), "a sent");
    peer.Reply(1, "done");
    EXPECT_EQ(client.events.Next(), "a completed: done");
    EXPECT_EQ(peer.Read().type, MessageType::CloseConnection);
  }
  EXPECT_EQ(client.events.Next(), "closed");

  Peer peer = client.ConnectTo(listener);
  client.Send("a");
  EXPECT_EQ(client.events.Next(), "a sent");
  client.connection->close(true);
  EXPECT_EQ(client.events.Next(), "a failed as sent: Rpc::ForcedCloseConnectionException");
  client.connection->setCallback({}, [&] { client.events.Add("closed already"); });
  EXPECT_EQ(client.events.Next(), "closed already");
}

TEST(ConnectionTest, Heartbeats) {
  Listener listener;
  Client client;
  Peer peer = client.ConnectTo(listener);
  client.connection->setACM({.timeout = 0.02, .close = ACM::CloseOff, .heartbeat = ACM::HeartbeatAlways});
  client.connection->setCallback([&] { client.events.Add("heartbeat"); }, {});
  for (int i = 0; i < 3; ++i) {
    const Message message = peer.Read();
    EXPECT_EQ(message.type, MessageType::ValidateConnection);
    EXPECT_EQ(message.size, Protocol::headerSize);
  }
  peer.Validate();
  EXPECT_EQ(client.events.Next(), "heartbeat");
}

TEST(ConnectionTest, IdleAndSilentConnections) {
  const ACM quick{.timeout = 0.05};
  Listener listener;
  Client client;
  {
    Peer peer = client.ConnectTo(listener);
    client.connection->setCallback({}, [&] { client.events.Add("closed"); });
    client.connection->setACM(quick);
    EXPECT_EQ(peer.Read().type, MessageType::CloseConnection);
  }
  EXPECT_EQ(client.events.Next(), "closed");

  const Peer peer = client.ConnectTo(listener);
  client.Send("a");
  EXPECT_EQ(client.events.Next(), "a sent");
  client.connection->setACM(quick);
  EXPECT_EQ(client.events.Next(), "a failed as sent: Rpc::ConnectionTimeoutException");
}

TEST(ConnectionFactoryTest, ConnectionsAreShared) {
  Listener listener;
  Client client;
  const Endpoint endpoint = listener.Endpoint();
  Endpoint compressing = endpoint, other = endpoint;
  compressing.compress = true;
  other.connectionId = "room";
  client.Connect({endpoint});
  client.Connect({compressing});
  Peer peer = listener.Accept();
  peer.Validate();
  EXPECT_EQ(client.events.Next(), "connected");
  EXPECT_EQ(client.events.Next(), "connected");
  client.Connect({endpoint});
  EXPECT_EQ(client.events.Next(), "connected");
  EXPECT_FALSE(listener.HasVisitor());

  client.Connect({other});
  Peer room = listener.Accept();
  room.Validate();
  EXPECT_EQ(client.events.Next(), "connected");

  const auto previous = client.connection;
  previous->close(true);
  client.Connect({other});
  listener.Accept().Validate();
  EXPECT_EQ(client.events.Next(), "connected");
  EXPECT_NE(client.connection, previous);
}

TEST(ConnectionFactoryTest, EndpointsAreTriedInOrder) {
  Listener silent, good;
  const Endpoint refusing = Listener().Endpoint();
  Endpoint timesOut = silent.Endpoint(), named = good.Endpoint(), unknown = good.Endpoint();
  timesOut.timeout = 30;
  named.host = "localhost";
  unknown.host = "no such host";
  Client client;
  client.Connect({refusing, timesOut, unknown, named});
  client.Connect({refusing});  // waits for the first, and finds that it failed there
  good.Accept().Validate();
  EXPECT_EQ(client.events.Next(), "connected");
  EXPECT_EQ(client.events.Next(), "Rpc::ConnectionRefusedException");

  client.Connect({unknown});
  EXPECT_EQ(client.events.Next(), "Rpc::DNSException");
  client.Connect({Endpoint{.type = 9}});
  EXPECT_EQ(client.events.Next(), "Rpc::NoEndpointException");
}

TEST(ConnectionFactoryTest, DestroyedInTheMiddleOfEverything) {
  Listener silent, busy;
  Events events;
  std::shared_ptr<Connection> connection;
  const auto start = std::chrono::steady_clock::now();
  {
    Client client;
    const Peer peer = client.ConnectTo(busy);
    connection = client.connection;
    connection->Send(std::make_shared<Request>(events, "a"), false);
    EXPECT_EQ(events.Next(), "a sent");
    connection->setCallback({}, [&] { events.Add("closed"); });
    const auto answer = [&](const auto&, bool, const std::exception_ptr& failure) { events.Add(NameOf(failure)); };
    client.factory.Connect({silent.Endpoint()}, answer);
    client.factory.Connect({silent.Endpoint()}, answer);
    const Peer neverValidates = silent.Accept();
    client.factory.After(std::chrono::hours(1), [&] { events.Add("never"); });
    client.factory.destroy();
    client.factory.Connect({silent.Endpoint()}, answer);
    EXPECT_FALSE(client.factory.Post([&] { events.Add("never"); }));
  }
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5)) << "the server never hung up";
  connection->Send(std::make_shared<Request>(events, "b"), false);
  for (const char* event :
       {"Rpc::CommunicatorDestroyedException", "Rpc::CommunicatorDestroyedException",
        "a failed as sent: Rpc::CommunicatorDestroyedException", "closed", "Rpc::CommunicatorDestroyedException",
        "b failed as not sent: Rpc::CommunicatorDestroyedException"}) {
    EXPECT_EQ(events.Next(), event);
  }
}

// Every request ends exactly once, whatever comes between.
TEST(ConnectionFactoryTest, ManyThreads) {
  struct Counted : OutgoingRequest {
    explicit Counted(std::atomic<int>& ends) : OutgoingRequest(Context()), ends(ends) {
      message.writeBlob(Protocol::Header(MessageType::Request));
      message.writeInt(0);
    }
    ~Counted() override { EXPECT_EQ(own, 1); }
    void Completed(BasicStream) override { ++own, ++ends; }
    void Failed(std::exception_ptr, Fate) override { ++own, ++ends; }
    std::atomic<int>& ends;
    int own = 0;
  };
  constexpr int kThreads = 8, kRequests = 200;
  std::atomic<int> ends = 0;
  Listener listener;
  auto client = std::make_unique<Client>();
  Peer peer = client->ConnectTo(listener);
  const auto connection = client->connection;
  std::vector<std::thread> threads;
  for (int i = 0; i < kThreads; ++i) {
    threads.emplace_back([&, i] {
      for (int k = 0; k < kRequests; ++k) {
        const auto request = std::make_shared<Counted>(ends);
        connection->Send(request, false);
        if (k % 3 == i % 3) connection->Cancel(request, std::make_exception_ptr(Rpc::InvocationTimeoutException()));
      }
    });
  }
  for (int i = 0; i < kThreads * kRequests / 4; ++i) peer.Reply(peer.Read().Id(), "");
  connection->close(true);
  client.reset();
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(ends, kThreads * kRequests);
}

// Traces show what is called, and nothing that could be secret.
TEST(ConnectionTest, Traces) {
  Events traces;
  Listener listener;
  Client client(
      {.traceLevels = {.network = 2, .protocol = 1}, .trace = [&](std::string_view category, std::string_view text) {
         traces.Add(fmt::format("{}: {}", category, text));
       }});
  Peer peer = client.ConnectTo(listener);
  const auto request = std::make_shared<Request>(client.events, "a");
  request->message.writeBlob(
      Bytes("04 'shop' 00  00  03 'buy'  00  01 05 'token' 06 'secret'  0A 00 00 00 01 01 'card'"));
  client.connection->Send(request, false);
  peer.Read();
  EXPECT_TRUE(traces.Next().starts_with("Network: trying to establish tcp connection to 127.0.0.1:"));
  EXPECT_TRUE(traces.Next().starts_with("Protocol: received validate connection \nmessage type = 3"));
  EXPECT_TRUE(traces.Next().starts_with("Network: established tcp connection\nlocal address = 127.0.0.1:"));
  EXPECT_EQ(traces.Next(),
            "Protocol: sending asynchronous request\nmessage type = 0 (request)\n"
            "compression status = 0 (not compressed; do not compress response, if any)\nmessage size = 54\n"
            "request id = 1\nidentity = shop\nfacet = \noperation = buy\nmode = 0 (normal)\ncontext = token/*\n"
            "encoding = 1.1");
}

TEST(ConnectionTest, WhatIsNoWebSocket) {
  const struct {
    std::string answer;
    bool hangsUp;
    std::string_view failure;
  } cases[] = {
      {"HTTP/1.1 404 Not Found\r\n\r\n", false, "Rpc::ProtocolException"},
      {"HTTP/1.1 101\r\na: " + std::string(100'000, 'a'), false, "Rpc::MemoryLimitException"},
      {"HTTP/1.1 101\r\n", true, "Rpc::ConnectionLostException"},
  };
  for (const auto& [answer, hangsUp, failure] : cases) {
    Listener listener;
    Client client;
    Endpoint endpoint = listener.Endpoint();
    endpoint.type = Endpoint::Ws;
    endpoint.resource = "/";
    client.Connect({endpoint});
    std::optional<Peer> peer = listener.Accept();
    peer->Write(ToBytes(answer));
    if (hangsUp) peer.reset();
    EXPECT_EQ(client.events.Next(), failure);
  }
}

// Whoever comes later needn't wait for a server that has been silent for long, and helps those who do.
TEST(ConnectionFactoryTest, ASecondAttempt) {
  Listener listener;
  Client client({.secondAttempt = 20});
  client.Connect({listener.Endpoint()});
  const Peer silent = listener.Accept();
  std::this_thread::sleep_for(std::chrono::milliseconds(30));
  client.Connect({listener.Endpoint()});
  Peer peer = listener.Accept();
  peer.Validate();
  EXPECT_EQ(client.events.Next(), "connected");
  EXPECT_EQ(client.events.Next(), "connected");
}

TEST(ConnectionFactoryTest, TimeOutsOfAll) {
  Listener listener;
  Client client({.overrideConnectTimeout = 30});
  Endpoint endpoint = listener.Endpoint();
  endpoint.timeout = 600'000;
  client.Connect({endpoint});
  const Peer silent = listener.Accept();
  EXPECT_EQ(client.events.Next(), "Rpc::ConnectTimeoutException");
}

// The server says that a long reply follows, and sends nothing but heartbeats.
TEST(ConnectionTest, AReplyThatNeverEnds) {
  Listener listener;
  Client client({.transferTimeout = 60});
  Peer peer = client.ConnectTo(listener);
  client.Send("a");
  EXPECT_EQ(client.events.Next(), "a sent");
  peer.Write(Bytes("FE FF FE FF 01 00 01 00 02 00 00 00 01 00"));
  std::atomic<bool> hasEnded = false;
  std::thread heartbeats([&] {
    while (!hasEnded) {
      peer.Validate();
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  });
  EXPECT_EQ(client.events.Next(), "a failed as sent: Rpc::TimeoutException");
  hasEnded = true;
  heartbeats.join();
}

TEST(ConnectionTest, TellsAboutItself) {
  Listener listener;
  Client client({.warning = [&](std::string_view text) { client.events.Add(std::string(text.substr(0, 21))); },
                 .warnConnections = true});
  Endpoint endpoint = listener.Endpoint();
  endpoint.connectionId = "room";
  client.Connect({endpoint});
  {
    Peer peer = listener.Accept();
    peer.Validate();
    EXPECT_EQ(client.events.Next(), "connected");
    const auto info = std::dynamic_pointer_cast<const Rpc::TCPConnectionInfo>(client.connection->getInfo());
    ASSERT_TRUE(info);
    EXPECT_EQ(info->connectionId, "room");
    EXPECT_EQ(info->remotePort, endpoint.port);
    EXPECT_GT(info->rcvSize, 0);
    EXPECT_FALSE(info->incoming);
  }
  EXPECT_EQ(client.events.Next(), "connection exception:");
  EXPECT_THROW(client.connection->getInfo(), Rpc::ConnectionLostException);
}
