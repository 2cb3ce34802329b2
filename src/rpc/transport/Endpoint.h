#pragma once
#include "base/Bytes.h"
#include "rpc/encoding/Values.h"

#include <compare>
#include <optional>
#include <string>
#include <vector>

namespace RpcInternal {

class BasicStream;

// How a server is reached. In texts: "tcp -h 10.0.0.1 -p 4061 -t 60000 -z", or "ws" with the same and "-r /path". One
// that this client can't use is kept as the bytes that a proxy brought.
struct Endpoint {
  enum Type : std::int16_t { Opaque = 0, Tcp = 1, Ws = 4 };

  std::int16_t type = Tcp;  // of an opaque one the number that it travels with
  std::string host{};
  std::int32_t port = 0;
  std::int32_t timeout = -1;  // milliseconds; -1 for none
  bool compress = false;
  std::string connectionId{};  // connections with different ones are never shared; doesn't travel
  std::string sourceAddress{};
  std::string resource{};  // of a WebSocket
  Rpc::EncodingVersion rawEncoding{};
  std::vector<std::uint8_t> rawBytes{};

  // Whether it is kept as bytes. No connection can be made to it then.
  bool IsOpaque() const { return (type != Tcp && type != Ws) || !rawBytes.empty(); }

  // What the text leaves out comes from `defaults`. None for a protocol that this client doesn't speak. Throws
  // Rpc::EndpointParseException with a text that names what is wrong.
  static std::optional<Endpoint> Parse(std::string_view text, const Endpoint& defaults);
  // Throws Rpc::MarshalException where a host or port can't be one.
  static Endpoint Read(BasicStream& stream);
  void Write(BasicStream& stream) const;
  std::string ToString() const;

  auto operator<=>(const Endpoint&) const = default;
};

}  // namespace RpcInternal
