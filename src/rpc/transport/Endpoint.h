#pragma once
#include "base/Bytes.h"
#include "rpc/encoding/Values.h"

#include <compare>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace RpcInternal {

class BasicStream;
class StreamContext;

inline constexpr int largestDatagram = 65'507;  // bytes
inline constexpr int datagramHeaders = 28;      // of IP and UDP, in front of each

// How a server is reached. In texts: "tcp -h 10.0.0.1 -p 4061 -t 60000 -z", "ws" with the same and "-r /path", or
// "udp", which only takes requests that expect no reply. One that this client can't use is kept as the bytes that a
// proxy brought.
struct Endpoint {
  enum Type : std::int16_t { Opaque = 0, Tcp = 1, Udp = 3, Ws = 4 };

  std::int16_t type = Tcp;  // of an opaque one the number that it travels with
  std::string host{};
  std::int32_t port = 0;
  std::int32_t timeout = -1;  // milliseconds; -1 for none
  bool compress = false;
  std::string connectionId{};  // connections with different ones are never shared; doesn't travel
  std::string sourceAddress{};
  std::string resource{};        // of a WebSocket
  std::string mcastInterface{};  // what follows is for "udp", and doesn't travel
  std::int32_t mcastTtl = -1;    // -1 for the system's
  bool connects = false;         // a server hears only whoever spoke first
  Rpc::EncodingVersion rawEncoding{};
  std::vector<std::uint8_t> rawBytes{};

  // Whether it is kept as bytes. No connection can be made to it then.
  bool IsOpaque() const { return (type != Tcp && type != Udp && type != Ws) || !rawBytes.empty(); }
  bool IsDatagram() const { return type == Udp; }
  // What the bytes of an opaque one mean, where this client speaks its protocol.
  Endpoint Known(StreamContext& context) const;

  // The type of "tcp", or Opaque for a protocol that this client doesn't speak.
  static std::int16_t TypeOf(std::string_view protocol);

  // What the text leaves out comes from `defaults`. None for a protocol that this client doesn't speak. Throws
  // Rpc::EndpointParseException with a text that names what is wrong. `warn` is told of options that mean nothing now.
  using Warn = std::function<void(std::string_view text)>;
  static std::optional<Endpoint> Parse(std::string_view text, const Endpoint& defaults, bool isServer = false,
                                       const Warn& warn = {});
  // Those that an adapter serves, separated by colons. Throws for one that it can't.
  static std::vector<Endpoint> ParseAll(std::string_view text, const Endpoint& defaults);
  // Where the first of several ends: at a colon that isn't between double quotes, or with the text.
  static std::size_t EndOfFirst(std::string_view text);
  // Throws Rpc::MarshalException where a host or port can't be one.
  static Endpoint Read(BasicStream& stream);
  void Write(BasicStream& stream) const;
  std::string_view protocol() const;  // "tcp"
  std::string ToString() const;

  auto operator<=>(const Endpoint&) const = default;
};

}  // namespace RpcInternal
