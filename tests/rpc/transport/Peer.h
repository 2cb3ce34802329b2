#pragma once
#include "rpc/encoding/Protocol.h"
#include "rpc/transport/ConnectionFactory.h"
#include "tests/rpc/encoding/Wire.h"

#include <condition_variable>
#include <deque>

// A server that does what a test tells it, step by step on the test's thread.
namespace Test {

// What happened on other threads, in order.
class Events {
 public:
  void Add(std::string event);
  std::string Next();  // "nothing" after some seconds

 private:
  std::mutex mutex_;
  std::condition_variable added_;
  std::deque<std::string> events_;
};

struct Message {
  RpcInternal::Protocol::MessageType type;
  int compression = 0;
  int size = 0;
  std::vector<std::uint8_t> body;  // behind the header

  int Id() const { return ByteReader(body).Read<std::int32_t>(); }
};

class Peer {
 public:
  struct Socket;
  explicit Peer(std::unique_ptr<Socket> socket);
  Peer(Peer&&) noexcept;
  ~Peer();  // hangs up

  // All give up after some seconds, and then throw.
  Message Read();
  std::vector<std::uint8_t> ReadBytes(std::size_t count);
  bool HasHungUp();
  void Write(ByteSpan bytes);
  void Write(RpcInternal::Protocol::MessageType type, ByteSpan body = {});
  void Validate() { Write(RpcInternal::Protocol::MessageType::ValidateConnection); }
  void Reply(int id, std::string_view text);

 private:
  std::unique_ptr<Socket> socket_;
};

class Listener {
 public:
  Listener();
  ~Listener();

  RpcInternal::Endpoint Endpoint() const;
  Peer Accept();
  bool HasVisitor();  // who connected and wasn't accepted yet

 private:
  struct Socket;
  std::unique_ptr<Socket> socket_;
};

// Tells what becomes of it as "1 sent", "1 completed: text", "1 failed as not sent: Rpc::TimeoutException", or "as
// refused", "as unserved" or "as sent".
class Request : public RpcInternal::OutgoingRequest {
 public:
  Request(Events& events, std::string name, std::string_view text = "", bool expectsReply = true);

  void Sent() override { events_.Add(name_ + " sent"); }
  void Completed(RpcInternal::BasicStream reply) override;
  void Failed(std::exception_ptr reason, RpcInternal::Fate fate) override;

 private:
  Events& events_;
  const std::string name_;
};

std::string NameOf(const std::exception_ptr& exception);

}  // namespace Test
