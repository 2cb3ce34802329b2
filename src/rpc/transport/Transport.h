#pragma once
#include "base/Bytes.h"

#include <exception>
#include <memory>
#include <string>

namespace RpcInternal {

class NetworkThread;
struct Address;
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
  // The user hears nothing more.
  virtual void Close() = 0;
  virtual std::string_view protocol() const = 0;  // for traces
  virtual std::string ToString() const = 0;       // the addresses of both sides
};

std::shared_ptr<Transport> MakeTcpTransport(NetworkThread& network, const Address& address,
                                            const std::string& sourceAddress);

}  // namespace RpcInternal
