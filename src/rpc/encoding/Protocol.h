#pragma once
#include "base/Bytes.h"
#include "rpc/encoding/Values.h"

#include <array>

// The frame around every message: 14 bytes, then a body that depends on the type.
namespace RpcInternal::Protocol {

inline constexpr std::int32_t headerSize = 14;
inline constexpr std::int32_t typeOffset = 8;         // one byte
inline constexpr std::int32_t compressionOffset = 9;  // one byte
inline constexpr std::int32_t sizeOffset = 10;        // of the frame as it travels
inline constexpr std::int32_t requestIdOffset = 14;   // or the number of requests in a batch

enum class MessageType : std::uint8_t { Request, RequestBatch, Reply, ValidateConnection, CloseConnection };

// The last only says how the frame was sent; the others also whether the sender takes compressed replies.
enum class Compression : std::uint8_t { No, Accepted, Compressed };

// What a reply begins with, behind the number of its request.
enum class ReplyStatus : std::uint8_t {
  Ok,
  UserException,
  ObjectNotExist,
  FacetNotExist,
  OperationNotExist,
  UnknownLocalException,
  UnknownUserException,
  UnknownException,
};

inline constexpr std::array<std::uint8_t, 4> magic{0xFE, 0xFF, 0xFE, 0xFF};

// What a message begins with until its size and id are known.
constexpr std::array<std::uint8_t, headerSize> Header(MessageType type) {
  return {magic[0], magic[1], magic[2], magic[3], 1, 0, 1, 0, static_cast<std::uint8_t>(type)};
}
inline constexpr auto replyHdr = Header(MessageType::Reply);

struct FrameHeader {
  MessageType type;  // as received: who dispatches on it must refuse others than those above
  Compression compression;
  std::int32_t size;
};

// Checks the first 14 bytes of a received frame before anything is done with the rest. What they throw ends the
// connection: Rpc::BadMagicException, Rpc::UnsupportedProtocolException, Rpc::UnsupportedEncodingException,
// Rpc::IllegalMessageSizeException or Rpc::MemoryLimitException, in this order.
FrameHeader checkHeader(ByteSpan bytes, std::int32_t messageSizeMax);
// The same for the first frame of a connection. Throws Rpc::ConnectionNotValidatedException for another type than that.
void checkValidation(ByteSpan bytes);

// Throw Rpc::UnsupportedProtocolException or Rpc::UnsupportedEncodingException.
void checkSupportedProtocol(Rpc::ProtocolVersion version);
void checkSupportedProtocolEncoding(Rpc::EncodingVersion version);
void checkSupportedEncoding(Rpc::EncodingVersion version);

// The newest version that both sides know, where there is one.
Rpc::ProtocolVersion getCompatibleProtocol(Rpc::ProtocolVersion version);
Rpc::EncodingVersion getCompatibleEncoding(Rpc::EncodingVersion version);

}  // namespace RpcInternal::Protocol
