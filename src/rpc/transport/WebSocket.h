#pragma once
#include "base/Bytes.h"

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

// The client's side of the WebSocket protocol (RFC 6455), without the connection that carries it. All failures are
// Rpc::ProtocolException.
namespace RpcInternal::WebSocket {

// What both peers must agree on: the name of the protocol within, and what takes the place of the standard's GUID.
constexpr std::string_view defaultProtocol = "rpc.peer.socket";
constexpr std::string_view defaultAccept = "CD590DCD-BE59-496F-A7BA-FA37B26F1BFB";
struct Names {
  std::string protocol{defaultProtocol};
  std::string accept{defaultAccept};
};

std::string MakeKey();
std::string UpgradeRequest(std::string_view host, std::int32_t port, std::string_view resource, std::string_view key,
                           const Names& names);
// Returns the headers.
std::map<std::string, std::string> CheckAnswer(std::string_view head, std::string_view key, const Names& names);

enum class Opcode : std::uint8_t { Continuation = 0, Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10 };

constexpr std::size_t longestHeader = 14;
constexpr std::size_t longestControl = 125;

using Mask = std::array<std::uint8_t, 4>;

// Adds the header of a whole frame, and returns the new mask for its payload.
Mask AddHeader(std::vector<std::uint8_t>& frames, Opcode opcode, std::size_t size);
// Adds a part of the payload, which begins so many bytes behind the header.
void AddMasked(std::vector<std::uint8_t>& frames, ByteSpan part, const Mask& mask, std::size_t position);

// Takes a server's frames apart, however their bytes arrive.
class Reader {
 public:
  struct Piece {
    Opcode opcode;  // Binary for all data
    ByteSpan payload;
  };
  // The next piece of data, or control frame, which it takes off the front of `bytes`. None once it needs more. The
  // payload lasts until the next call.
  std::optional<Piece> Next(ByteSpan& bytes);

 private:
  bool Hold(ByteSpan& bytes, std::size_t size);
  void CheckStart() const;
  std::size_t HeaderSize() const;
  std::size_t PayloadSize() const;

  std::array<std::uint8_t, longestHeader + longestControl> held_{};  // of a frame that isn't complete
  std::size_t size_ = 0;                                             // of what is held
  std::size_t dataLeft_ = 0;                                         // of a data frame's payload
  bool isMessageComplete_ = true;
};

}  // namespace RpcInternal::WebSocket
