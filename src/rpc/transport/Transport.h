#pragma once
#include "base/Bytes.h"

#include <exception>
#include <memory>
#include <string>

namespace Rpc {
struct ConnectionInfo;
}

namespace RpcInternal {

struct Address;
struct ConnectionShared;
struct Endpoint;

// Moves the bytes of one connection. It is used on the network thread only, and tells its user there, never from within
// one of these functions. One that adds a protocol of its own can stand on another: its user's functions take the bytes
// of the one below.
class Transport {
 public:
  class User {
   public:
    virtual void Opened() = 0;
    virtual void Received(ByteSpan bytes) = 0;  // as they come: parts of messages, or several
    virtual void WasWriting() = 0;              // some bytes of what is being written have gone
    virtual void Written() = 0;
    virtual void Broken(std::exception_ptr reason) = 0;  // also where the peer hung up; nothing follows

   protected:
    ~User() = default;
  };

  virtual ~Transport() = default;

  virtual void Open(User& user) = 0;
  // The bytes must stay where they are until they are written, or `Close` was called. One call at a time.
  virtual void Write(std::span<const ByteSpan> parts) = 0;
  // The connection ends in good order soon, and why. This is for protocols with a goodbye of their own.
  virtual void Closing(const std::exception_ptr&) {}
  // The user hears nothing more.
  virtual void Close() = 0;
  virtual std::string_view protocol() const = 0;  // for traces
  virtual std::string ToString() const = 0;       // the addresses of both sides
  virtual std::shared_ptr<Rpc::ConnectionInfo> Info() const;
};

// What is shared must outlive whoever uses these.
std::shared_ptr<Transport> MakeTcpTransport(const ConnectionShared& shared, const Address& address,
                                            const std::string& sourceAddress);
// Each message is a datagram of its own.
std::shared_ptr<Transport> MakeUdpTransport(const ConnectionShared& shared, const Endpoint& endpoint,
                                            const Address& address);
// Receives from anybody, and never answers. Throws Rpc::SocketException. `endpoint` gets the port that it is bound to.
std::shared_ptr<Transport> BindUdpTransport(const ConnectionShared& shared, Endpoint& endpoint);
// On top of another one, which isn't open yet.
std::shared_ptr<Transport> MakeWebSocketTransport(std::shared_ptr<const ConnectionShared> shared,
                                                  const Endpoint& endpoint, std::shared_ptr<Transport> below);

}  // namespace RpcInternal
