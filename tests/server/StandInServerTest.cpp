/*
 * Talks to StandInServer over a bare socket and compares bytes, so that framing, compression and
 * closing are seen as they are on the wire. Request and Header build what is sent, Client sends
 * and receives it, and Outcome turns a reply frame into a line of text where the bytes themselves
 * don't matter. The server sends its 14-byte greeting as soon as a client connects, so tests that
 * go on to read replies take it off first.
 */
#include "server/StandInServer.h"

#include "protocol/BattleRoom.h"
#include "protocol/Classes.h"
#include "protocol/GameServer.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::chrono_literals;
using namespace std::string_literals;
using RpcInternal::BasicStream;
namespace GameServer = GameSlice::GameServer;
namespace Protocol = RpcInternal::Protocol;
using GameServer::PkvalLogin2;

namespace {

// One context for all the tests; classes is declared first because context is built from it, and
// both live until the program ends.
RpcInternal::StreamContext& Context() {
  static const RpcInternal::ClassRegistry classes(ProtocolClasses());
  static RpcInternal::StreamContext context(classes);
  return context;
}

std::string Text(const BasicStream& stream) { return {stream.Bytes().begin(), stream.Bytes().end()}; }

std::string Wire(std::string_view text) {
  BasicStream stream(Context());
  stream.writeString(text);
  return Text(stream);
}

// Four bytes of magic, two each for the versions of protocol and encoding, then type, compression
// and size: 14 in all. The size counts the header too and is copied as it lies in memory, so the
// machine has to be little-endian. The s suffix keeps the zero bytes, at which a plain literal
// would end.
std::string Header(char type, std::int32_t size = 14, char compression = 0) {
  return "\xFE\xFF\xFE\xFF\1\0\1\0"s + type + compression + std::string(reinterpret_cast<const char*>(&size), 4);
}

// The defaults name an operation that the server answers with success; a test changes the field it
// is about.
struct Target {
  std::string object = "G";
  std::vector<std::string> facets = {};
  std::string operation = "PkvalLogin2";
  Rpc::OperationMode mode = Rpc::OperationMode::Normal;
};

std::string Request(const Target& target = {}, std::int32_t id = 1, char compression = 0) {
  BasicStream body(Context(), Rpc::Util::Encoding_1_0);
  body.writeInt(id);
  body.Write(Rpc::Identity{target.object, ""});
  body.Write(target.facets);
  body.writeString(target.operation);
  body.writeByte(static_cast<std::uint8_t>(target.mode));
  body.writeSize(0);
  body.startWriteEncaps(Rpc::Util::Encoding_1_1, Rpc::FormatType::DefaultFormat);
  const PkvalLogin2::In in{"me", true};
  if (target.operation == "PkvalLogin2") PkvalLogin2::info.in.Write(body, &in);
  // Operations not named here go out with empty parameters.
  if (target.operation == "rpc_isA") body.writeString("::GameSlice::GameServer");
  body.endWriteEncaps();
  return Header(0, 14 + body.size(), compression) + Text(body);
}

// A client that is nothing but a socket.
class Client {
 public:
  explicit Client(const StandInServer& server) : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(server.port());
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    // A server that stays silent makes a read end after ten seconds instead of blocking the test.
    const timeval patience{10, 0};
    ::setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    if (::connect(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) {
      throw std::runtime_error("The server can't be reached.");
    }
  }
  ~Client() { ::close(socket_); }

  // MSG_NOSIGNAL keeps a connection that the server has already closed from ending the process
  // with SIGPIPE. The result isn't looked at, as some cases hang up before the request.
  void Send(const std::string& bytes) { ::send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

  // Fewer bytes when the server hangs up before.
  std::string Receive(std::size_t count) {
    std::string bytes(count, '\0');
    std::size_t received = 0;
    // recv may give less than was asked, so it is called until count is reached. A closed
    // connection gives 0, an error or timeout -1; both end the loop, and max keeps the -1 out of
    // the sum.
    for (ssize_t step = 1; step > 0 && received < count;
         received += static_cast<std::size_t>(std::max<ssize_t>(step, 0)))
      step = ::recv(socket_, bytes.data() + received, count - received, 0);
    bytes.resize(received);
    return bytes;
  }
  // All there is: the server hangs up when it has said everything.
  std::string ReceiveRest() {
    Send(Header(4));
    return Receive(100'000);
  }
  std::string ReceiveFrame() {
    const std::string header = Receive(14);
    std::int32_t size = 14;
    // The size includes the 14 bytes already read. After a short header it stays 14 and nothing
    // more is read.
    if (header.size() == 14) std::memcpy(&size, header.data() + 10, 4);
    return header + Receive(static_cast<std::size_t>(size) - 14);
  }

 private:
  int socket_;
};

const std::string greeting = Header(3);
const std::string closing = Header(4);

// What the server answers to `Request()` unless it is told otherwise: no account, no session, true.
std::string Reply(char compression = 0) {
  // 31 is 14 bytes of header, 4 of request id, 1 of status and 12 of results: their size, the
  // encoding 1.1, a zero int, an empty text and true. So the id stands at offset 14, the status at
  // 18 and the results at 19, where the cases below patch them.
  return Header(2, 31, compression) + "\1\0\0\0\0"s + "\xC\0\0\0\1\1"s + "\0\0\0\0\0\1"s;
}

// Overwrites as many bytes as the patch has, so the length and the later offsets stay the same.
std::string Patched(std::string bytes, std::size_t offset, const std::string& patch) {
  return bytes.replace(offset, patch.size(), patch);
}

}  // namespace

TEST(StandInServer, MisbehavesOnDemand) {
  using Close = Behaviour::Close;
  const std::string huge = "\xFF\xFF\xFF\x7F";
  // received is all that the client gets over the connection, and cutAfter counts the same way: 34
  // is the greeting's 14 bytes and 20 of the reply. calls is how many requests the server records,
  // which it does even if the reply is then withheld or damaged.
  const struct {
    const char* name;
    Behaviour behaviour;
    std::string received;
    int calls = 1;
  } rows[] = {
      {"no fault", {}, greeting + Reply()},
      {"no greeting", {.greeting = FrameFault::Missing}, Reply()},
      {"silence", {.reply = FrameFault::Missing}, greeting},
      {"wrong magic", {.greeting = FrameFault::WrongMagic}, Patched(greeting, 3, "\xFE") + Reply()},
      {"wrong version", {.greeting = FrameFault::WrongProtocol}, Patched(greeting, 4, "\2") + Reply()},
      {"wrong encoding", {.reply = FrameFault::WrongEncoding}, greeting + Patched(Reply(), 6, "\2")},
      {"unknown type", {.reply = FrameFault::UnknownType}, greeting + Patched(Reply(), 8, "\x9")},
      {"too small", {.reply = FrameFault::TooSmall}, greeting + Patched(Reply(), 10, "\xD")},
      {"too large", {.reply = FrameFault::TooLarge}, greeting + Patched(Reply(), 10, huge)},
      {"damaged compression",
       {.reply = FrameFault::DamagedCompression},
       greeting + Patched(Patched(Reply(), 9, "\2"), 14, "\0\1"s)},
      {"bomb", {.reply = FrameFault::CompressionBomb}, greeting + Patched(Patched(Reply(), 9, "\2"), 14, huge)},
      {"reply to nobody", {.reply = FrameFault::ToNobody}, greeting + Patched(Reply(), 14, huge)},
      {"unknown status", {.reply = FrameFault::UnknownStatus}, greeting + Patched(Reply(), 18, "\x8")},
      {"damaged results", {.reply = FrameFault::DamagedResults}, greeting + Patched(Reply(), 19, huge)},
      {"cut in the greeting", {.cutAfter = 5}, greeting.substr(0, 5), 0},
      {"cut before the reply", {.cutAfter = 14}, greeting},
      {"cut in the reply", {.cutAfter = 34}, greeting + Reply().substr(0, 20)},
      {"closed at once", {.close = Close::AtOnce}, greeting + closing, 0},
      {"closed instead of serving", {.close = Close::InsteadOfServing}, greeting + closing, 0},
      {"closed after the reply", {.close = Close::AfterReply}, greeting + Reply() + closing},
      {"slow", {.pause = 1ms}, greeting + Reply()},
  };
  StandInServer server;
  for (const auto& row : rows) {
    SCOPED_TRACE(row.name);
    // Set before the client connects, because the greeting is sent on connecting.
    server.BehaveNext(row.behaviour);
    const auto start = std::chrono::steady_clock::now();
    Client client(server);
    if (row.behaviour.greeting != FrameFault::Missing) {
      const std::string first = client.Receive(14);
      EXPECT_EQ(first, row.received.substr(0, 14));
    }
    client.Send(Request());
    const std::string rest = client.ReceiveRest();
    // The greeting was compared above, so it is left out here. min serves the row cut after 5
    // bytes, since substr throws when it starts behind the end.
    EXPECT_EQ(rest, row.behaviour.greeting == FrameFault::Missing
                        ? row.received
                        : row.received.substr(std::min<std::size_t>(14, row.received.size())));
    // The pause comes between bytes: the slow row gets 45 of them, so at least 44 ms must pass.
    EXPECT_GE(std::chrono::steady_clock::now() - start, row.behaviour.pause * (row.received.size() - 1));
    EXPECT_EQ(server.TakeCalls().size(), row.calls);
  }
}

// The status of a reply, and what it says.
static std::string Outcome(std::string frame) {
  if (frame.size() < 19) return "no reply";
  BasicStream reply(Context(), Rpc::Util::Encoding_1_0,
                    std::span(reinterpret_cast<std::uint8_t*>(frame.data()), frame.size()));
  // In byte 9 a 2 means that what follows the 14 bytes of header is compressed. After the swap the
  // offsets are those of a plain reply, with the status at 18.
  if (frame[9] == 2) {
    BasicStream uncompressed = reply.uncompress(14, 100'000);
    reply.swap(uncompressed);
  }
  reply.pos(18);
  const auto status = static_cast<ReplyStatus>(reply.readByte());
  switch (status) {
    case ReplyStatus::Ok: {
      reply.startReadEncaps();
      PkvalLogin2::Out out;
      PkvalLogin2::info.out.Read(reply, &out);
      reply.endReadEncaps();
      return fmt::format("Ok {} {} {}", out.aid, out.session, out.ret);
    }
    case ReplyStatus::UserException:
      reply.startReadEncaps();
      try {
        reply.throwException();
      } catch (const Rpc::UserException& exception) {
        return fmt::format("User {}", exception.rpc_name());
      }
    case ReplyStatus::ObjectNotExist:
    case ReplyStatus::FacetNotExist:
    case ReplyStatus::OperationNotExist: {
      const auto id = reply.Read<Rpc::Identity>();
      const auto facets = reply.Read<std::vector<std::string>>();
      return fmt::format("{} {} {} {}", static_cast<int>(status), id.name, fmt::join(facets, " "), reply.readString());
    }
    default:
      return fmt::format("{} {}", static_cast<int>(status), reply.readString());
  }
}

TEST(StandInServer, AnswersAsItsHandlersSay) {
  using Handler = std::function<PkvalLogin2::Out(const PkvalLogin2::In&)>;
  const auto raise = [](auto exception) { return [exception](const auto&) -> PkvalLogin2::Out { throw exception; }; };
  const struct {
    Handler handler;
    Target target;
    std::string outcome;
  } rows[] = {
      {{}, {}, "Ok 0  true"},
      {[](const auto& in) { return PkvalLogin2::Out{7, "for " + in.authJson, false}; }, {}, "Ok 7 for me false"},
      {{}, {.object = "H"}, "2 H  PkvalLogin2"},
      {{}, {.facets = {"f"}}, "3 G f PkvalLogin2"},
      {{}, {.operation = "Nothing"}, "4 G  Nothing"},
      {{},
       {.mode = Rpc::OperationMode::Idempotent},
       "5 Rpc::MarshalException\nRpc::MarshalException reason = \"unexpected operation mode. expected = ::Rpc::Normal "
       "received = ::Rpc::Idempotent\""},
      {raise(Rpc::ObjectNotExistException()), {}, "2 G  PkvalLogin2"},
      {raise(Rpc::ObjectNotFoundException()), {}, "User Rpc::ObjectNotFoundException"},
      {raise(Rpc::TimeoutException()), {}, "5 Rpc::TimeoutException\nRpc::TimeoutException"},
      {raise(Rpc::UnknownUserException("mine")), {}, "6 mine"},
      {raise(std::runtime_error("broken")), {}, "7 broken"},
  };
  StandInServer server;
  Client client(server);
  client.Receive(14);
  for (const auto& row : rows) {
    // A handler stays until the next one replaces it. Of the rows without one, the first gets the
    // default answer and the others are refused before a handler runs.
    if (row.handler) server.On<PkvalLogin2>(row.handler);
    client.Send(Request(row.target));
    EXPECT_EQ(Outcome(client.ReceiveFrame()), row.outcome);
  }
  const std::vector<ReceivedCall> calls = server.TakeCalls();
  // Four of the eleven rows, those with a wrong object, facet, operation or mode, aren't recorded.
  // calls[1] is the second row, "for me".
  ASSERT_EQ(calls.size(), 7);
  ASSERT_TRUE(calls[1].As<PkvalLogin2>());
  EXPECT_EQ(calls[1].As<PkvalLogin2>()->authJson, "me");
  EXPECT_FALSE(calls[1].As<GameServer::PkvalLogin>());
}

TEST(StandInServer, AnswersWhatEveryObjectCanBeAsked) {
  const std::pair<const char*, std::string> rows[] = {
      {"rpc_ping", ""},
      {"rpc_id", Wire("::GameSlice::GameServer")},
      {"rpc_ids", "\2" + Wire("::GameSlice::GameServer") + Wire("::Rpc::Object")},
      {"rpc_isA", "\1"},
  };
  StandInServer server;
  Client client(server);
  client.Receive(14);
  for (const auto& [operation, results] : rows) {
    client.Send(Request({.operation = operation}));
    // Behind 14 bytes of header, 4 of id, 1 of status and 6 that open the results, 25 in all,
    // stands the value itself; rpc_ping has none.
    EXPECT_EQ(client.ReceiveFrame().substr(25), results) << operation;
  }
}

// Unless told otherwise, a reply is compressed when the request says that its sender takes that and it pays.
TEST(StandInServer, CompressesLongReplies) {
  const struct {
    std::size_t length;
    char asked;
    bool always;
    // Byte 9 of the reply: 0 when the request didn't offer compression, 2 when the reply is
    // compressed, and 1 when it was offered but the reply is too short to gain by it.
    char compression;
  } rows[] = {{1000, 0, false, 0}, {1000, 1, false, 2}, {10, 1, false, 1}, {1000, 0, true, 2}};
  StandInServer server;
  Client client(server);
  client.Receive(14);
  for (const auto& row : rows) {
    SCOPED_TRACE(&row - rows);
    const std::string session(row.length, 'x');
    server.Behave({.compresses = row.always});
    // Captures session by reference, so the handler must be replaced before the next row's
    // request, as it is.
    server.On<PkvalLogin2>([&](const auto&) { return PkvalLogin2::Out{1, session, true}; });
    client.Send(Request({}, 1, row.asked));
    const std::string reply = client.ReceiveFrame();
    EXPECT_EQ(reply[9], row.compression);
    EXPECT_EQ(Outcome(reply), "Ok 1 " + session + " true");
  }
}

TEST(StandInServer, HangsUpOnClientsThatBreakTheProtocol) {
  // The patches hit the header's fields: 0 magic, 5 protocol, 7 encoding, 8 type, 9 compression,
  // 10 size. The last row has a true size of 20 but ends after the first text of the object's
  // identity.
  const std::pair<std::string, const char*> rows[] = {
      {Patched(Request(), 0, "GET "), "BadMagic"},
      {Patched(Request(), 5, "\1"), "UnsupportedProtocol"},
      {Patched(Request(), 7, "\1"), "UnsupportedEncoding"},
      {Patched(Request(), 8, "\x9"), "UnknownMessage"},
      {Patched(Request(), 10, "\xD"), "IllegalMessageSize"},
      {Patched(Request(), 10, "\xFF\xFF\xFF\x7F"), "MemoryLimit"},
      {Patched(Request(), 9, "\2"), "IllegalMessageSize"},
      {Request({.facets = {"f", "g"}}), "Marshal"},
      {Header(0, 20) + "\1\0\0\0\1x"s, "UnmarshalOutOfBounds"},
  };
  StandInServer server;
  for (const auto& [bytes, fault] : rows) {
    Client client(server);
    client.Send(bytes);
    // The read ends at 14 bytes because the server hangs up, and it does so without a closing
    // frame.
    EXPECT_EQ(client.Receive(100), greeting);
    EXPECT_NE(server.GetTraffic().fault.find(fault), std::string::npos)
        << server.GetTraffic().fault << " for " << fault;
  }
}

TEST(StandInServer, SpeaksToClientsUnasked) {
  using ChannelSlice::GameCallback::OnReady;
  StandInServer server;
  Client client(server);
  client.Receive(14);
  client.Send(greeting);
  // The server takes the frame in its own time, so the test waits for the count instead of reading
  // it at once. The greeting's bytes serve as a heartbeat in both directions.
  ASSERT_TRUE(server.WaitFor([](const Traffic& traffic) { return traffic.heartbeats == 1; }));
  server.SendHeartbeat();
  EXPECT_EQ(client.ReceiveFrame(), greeting);

  server.Call<OnReady>({"me", "callbacks"}, {5, true}, true);
  // 57 is 14 bytes of header, 4 of id, 3 and 10 for the two names, 1 for no facets, 8 for the
  // operation, 2 zero bytes and 15 for the parameters: 6 that open them, an int64 and a bool.
  EXPECT_EQ(client.ReceiveFrame(), Header(0, 57) + "\1\0\0\0"s + Wire("me") + Wire("callbacks") + "\0"s +
                                       Wire("OnReady") + "\0\0"s + "\xF\0\0\0\1\1\5\0\0\0\0\0\0\0\1"s);
  client.Send(Header(2, 19) + "\1\0\0\0\2"s);
  ASSERT_TRUE(server.WaitFor([](const Traffic& traffic) { return !traffic.replies.empty(); }));
  EXPECT_EQ(server.GetTraffic().replies[0], ReplyStatus::ObjectNotExist);

  // Close only sends the closing frame; Cut ends the connection itself, after which the client
  // reads nothing.
  server.Close();
  EXPECT_EQ(client.ReceiveFrame(), closing);
  server.Cut();
  EXPECT_EQ(client.Receive(1), "");
  EXPECT_EQ(server.GetTraffic().openConnections, 0);
}
