/*
 * Plays the server's side of a connection on the loopback device, one blocking step at a time. A
 * Listener accepts the client and hands out a Peer, which reads and writes raw bytes or whole
 * protocol messages. Underneath, asynchronous operations are run by Finish until they end or time
 * is up, so a client that stays silent fails the test instead of hanging it. What the client
 * reports from other threads goes through Events, which Request fills with short texts for the
 * test to compare.
 */
#include "tests/rpc/transport/Peer.h"

#include "rpc/encoding/Exception.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/write.hpp>

namespace Test {

using asio::ip::tcp;
using RpcInternal::Protocol::headerSize;
using RpcInternal::Protocol::MessageType;

// The longest that a single wait may take, both for an event and for a network operation.
static constexpr std::chrono::seconds kPatience(10);

void Events::Add(std::string event) {
  const std::lock_guard lock(mutex_);
  events_.push_back(std::move(event));
  added_.notify_one();
}

std::string Events::Next() {
  std::unique_lock lock(mutex_);
  // The condition is checked before waiting, so an event added earlier is found at once and a
  // spurious wakeup does no harm.
  if (!added_.wait_for(lock, kPatience, [&] { return !events_.empty(); })) return "nothing";
  std::string event = std::move(events_.front());
  events_.pop_front();
  return event;
}

// One operation at a time, on the caller's thread.
static std::error_code Finish(asio::io_context& context, std::optional<std::error_code>& result) {
  // A context that has run out of work counts as stopped, and without a restart the next run would
  // return immediately.
  context.restart();
  // Returns as soon as the operation is done, so the full time passes only when nothing happens.
  context.run_for(kPatience);
  if (!result) throw std::runtime_error("The client let a test wait too long.");
  return *result;
}

struct Peer::Socket {
  // Declared before the socket, which needs it for as long as it exists and is destroyed first.
  asio::io_context context;
  tcp::socket socket{context};

  // Fills all of the bytes or returns an error, also when the client closes halfway.
  std::error_code Read(std::span<std::uint8_t> bytes) {
    std::optional<std::error_code> result;
    asio::async_read(socket, asio::buffer(bytes.data(), bytes.size()),
                     [&](auto error, std::size_t) { result = error; });
    return Finish(context, result);
  }
};

// Constructor, move and destructor are defined here, where Socket is complete, as the unique_ptr
// must be able to delete it.
Peer::Peer(std::unique_ptr<Socket> socket) : socket_(std::move(socket)) {}
Peer::Peer(Peer&&) noexcept = default;
Peer::~Peer() = default;

// The size in the header includes the header itself, so the body is what remains: a size of 20
// behind a header of 14 bytes leaves 6 to read.
Message Peer::Read() {
  std::vector<std::uint8_t> header(headerSize);
  if (const auto error = socket_->Read(header)) throw std::system_error(error);
  const auto frame = RpcInternal::Protocol::checkHeader(header, 100'000'000);
  Message message{frame.type, static_cast<int>(frame.compression), frame.size, {}};
  message.body.resize(static_cast<std::size_t>(frame.size - headerSize));
  if (const auto error = socket_->Read(message.body)) throw std::system_error(error);
  return message;
}

std::vector<std::uint8_t> Peer::ReadBytes(std::size_t count) {
  std::vector<std::uint8_t> bytes(count);
  if (const auto error = socket_->Read(bytes)) throw std::system_error(error);
  return bytes;
}

// Waits for one byte and takes the error as the answer. A byte that does arrive is consumed and
// gives false, and silence throws in Finish.
bool Peer::HasHungUp() {
  std::uint8_t byte = 0;
  return static_cast<bool>(socket_->Read({&byte, 1}));
}

// An error of the write itself is dropped, so a client that has already closed doesn't end the
// test here. Running out of time still throws.
void Peer::Write(ByteSpan bytes) {
  std::optional<std::error_code> result;
  asio::async_write(socket_->socket, asio::buffer(bytes.data(), bytes.size()),
                    [&](auto error, std::size_t) { result = error; });
  Finish(socket_->context, result);
}

void Peer::Write(MessageType type, ByteSpan body) {
  ByteWriter message;
  message.WriteBytes(RpcInternal::Protocol::Header(type));
  // Puts the total size into the finished header before the body is appended. A body of 6 bytes
  // behind 14 of header gives 20.
  message.Rewrite(RpcInternal::Protocol::sizeOffset, headerSize + static_cast<std::int32_t>(body.size()));
  message.WriteBytes(body);
  Write(message.Bytes());
}

void Peer::Reply(int id, std::string_view text) {
  ByteWriter body;
  body.Write(id);
  body.WriteText(text);
  Write(MessageType::Reply, body.Bytes());
}

struct Listener::Socket {
  asio::io_context context;
  // Port 0 lets the system pick a free one, so that tests running side by side don't collide.
  // Endpoint() asks for the port that was chosen.
  tcp::acceptor acceptor{context, {asio::ip::make_address("127.0.0.1"), 0}};
};

Listener::Listener() : socket_(std::make_unique<Socket>()) {}
Listener::~Listener() = default;

RpcInternal::Endpoint Listener::Endpoint() const {
  return {.host = "127.0.0.1", .port = socket_->acceptor.local_endpoint().port()};
}

Peer Listener::Accept() {
  // The new socket gets a context of its own, so the Peer can outlive this listener. Only the
  // accepting runs on the listener's context.
  auto socket = std::make_unique<Peer::Socket>();
  std::optional<std::error_code> result;
  socket_->acceptor.async_accept(socket->socket, [&](auto error) { result = error; });
  if (const auto error = Finish(socket_->context, result)) throw std::system_error(error);
  // Small writes go out at once instead of being gathered, which matters to tests that send an
  // answer in pieces.
  socket->socket.set_option(tcp::no_delay(true));
  return Peer(std::move(socket));
}

// Doesn't wait: without a client the accept fails immediately. A client that is found is taken
// from the queue and disconnected on return.
bool Listener::HasVisitor() {
  socket_->acceptor.non_blocking(true);
  std::error_code error;
  tcp::socket socket(socket_->context);
  socket_->acceptor.accept(socket, error);
  return !error;
}

Request::Request(Events& events, std::string name, std::string_view text, bool expectsReply)
    : OutgoingRequest(Context()), events_(events), name_(std::move(name)) {
  this->expectsReply = expectsReply;
  message.writeBlob(RpcInternal::Protocol::Header(MessageType::Request));
  message.writeInt(0);  // for the number
  message.writeBlob(ToBytes(text));
}

void Request::Completed(RpcInternal::BasicStream reply) {
  // Skips what has already been read of the reply, so that just the text is left.
  const ByteSpan rest = reply.Bytes().subspan(static_cast<std::size_t>(reply.pos()));
  events_.Add(fmt::format("{} completed: {}", name_, ToText(rest)));
}

void Request::Failed(std::exception_ptr reason, RpcInternal::Fate fate) {
  // Indexed by the value of Fate, so the order here must follow that enumeration.
  constexpr std::string_view kFates[] = {"refused", "not sent", "unserved", "sent"};
  events_.Add(fmt::format("{} failed as {}: {}", name_, kFates[static_cast<int>(fate)], NameOf(reason)));
}

std::string NameOf(const std::exception_ptr& exception) {
  try {
    // Rethrowing is how the type behind an exception_ptr is found out. A null pointer must not be
    // rethrown and gives "none".
    if (exception) std::rethrow_exception(exception);
    return "none";
  } catch (const Rpc::Exception& known) {
    return std::string(known.rpc_name());
  } catch (const std::exception& other) {
    return other.what();
  }
}

}  // namespace Test
