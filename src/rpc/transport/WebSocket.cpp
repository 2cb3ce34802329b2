/*
 * Builds and checks the client's handshake, writes masked frames and takes a server's frames
 * apart. The functions for writing keep no state: the caller carries the key from MakeKey to
 * CheckAnswer, and the mask and position from AddHeader through each call of AddMasked. Reader
 * does keep state between calls, so that a frame may be cut anywhere; it collects headers and
 * control frames in a fixed buffer, but hands data on straight from the caller's bytes.
 */
#include "rpc/transport/WebSocket.h"

#include "base/Encoding.h"
#include "base/Random.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/HttpParser.h"

#include <fmt/format.h>

namespace RpcInternal::WebSocket {

namespace {

// The top bits of a frame's first and second byte.
constexpr std::uint8_t kFinal = 0x80, kMasked = 0x80;
constexpr std::uint8_t k16Bits = 126, k64Bits = 127;  // in place of a length: it follows in so many bits

template <class... Values>
[[noreturn]] void Fail(fmt::format_string<Values...> text, Values&&... values) {
  throw Rpc::ProtocolException(fmt::format(text, std::forward<Values>(values)...));
}

// Most significant byte first, as the protocol wants it: 300 in 2 bytes becomes 0x01, 0x2C.
void AddNumber(std::vector<std::uint8_t>& bytes, std::uint64_t number, int size) {
  for (int i = size - 1; i >= 0; --i) bytes.push_back(static_cast<std::uint8_t>(number >> (8 * i)));
}

}  // namespace

// The same key must go to UpgradeRequest and to CheckAnswer, as the server's answer is derived
// from it.
std::string MakeKey() {
  std::array<std::uint8_t, 16> bytes;
  SecureRandomBytes(bytes);
  return ToBase64(bytes);
}

std::string UpgradeRequest(std::string_view host, std::int32_t port, std::string_view resource, std::string_view key,
                           const Names& names) {
  return fmt::format(
      "GET {} HTTP/1.1\r\n"
      "Host: {}:{}\r\n"
      "Upgrade: websocket\r\n"
      "Connection: Upgrade\r\n"
      "Sec-WebSocket-Protocol: {}\r\n"
      "Sec-WebSocket-Version: 13\r\n"
      "Sec-WebSocket-Key: {}\r\n\r\n",
      resource, host, port, names.protocol, key);
}

std::map<std::string, std::string> CheckAnswer(std::string_view head, std::string_view key, const Names& names) {
  const HttpParser answer(head);
  if (answer.version() != "1.1") Fail("unsupported HTTP version");
  if (answer.status() != 101) {
    Fail("unexpected status value {}{}{}", answer.status(), answer.reason().empty() ? "" : ":\n", answer.reason());
  }
  const auto upgrade = answer.getHeader("Upgrade", true);
  if (!upgrade) Fail("missing value for Upgrade field");
  if (*upgrade != "websocket") Fail("invalid value `{}' for Upgrade field", *upgrade);
  const auto connection = answer.getHeader("Connection", true);
  if (!connection) Fail("missing value for Connection field");
  // The field can list several values, such as "keep-alive, upgrade", so it is searched rather
  // than compared.
  if (connection->find("upgrade") == connection->npos) Fail("invalid value `{}' for Connection field", *connection);
  const auto protocol = answer.getHeader("Sec-WebSocket-Protocol", true);
  // A server may leave this field out, but may not name another protocol.
  if (protocol && *protocol != names.protocol) Fail("invalid value `{}' for WebSocket protocol", *protocol);
  const auto accept = answer.getHeader("Sec-WebSocket-Accept", false);
  if (!accept) Fail("missing value for Sec-WebSocket-Accept");
  // Only a peer that has read this very key and knows the agreed text can give this hash.
  if (*accept != ToBase64(Sha1(ToBytes(std::string(key) + names.accept)))) {
    Fail("invalid value `{}' for Sec-WebSocket-Accept", *accept);
  }
  return answer.getHeaders();
}

// A size of 100 fits the second byte, for a header of 6 bytes with the mask; 300 takes 2 more
// bytes and makes 8; 70000 takes 8 more and makes 14, which is `longestHeader`. The size is that
// of the whole payload, even if it is added in parts.
Mask AddHeader(std::vector<std::uint8_t>& frames, Opcode opcode, std::size_t size) {
  frames.push_back(kFinal | static_cast<std::uint8_t>(opcode));
  if (size < k16Bits) {
    frames.push_back(static_cast<std::uint8_t>(kMasked | size));
  } else {
    const bool isShort = size <= std::numeric_limits<std::uint16_t>::max();
    frames.push_back(kMasked | (isShort ? k16Bits : k64Bits));
    AddNumber(frames, size, isShort ? 2 : 8);
  }
  Mask mask;
  SecureRandomBytes(mask);
  frames.insert(frames.end(), mask.begin(), mask.end());
  return mask;
}

// The position keeps the mask in step across parts: after a part of 3 bytes, the next one is added
// with position 3 and begins with mask[3], then mask[0].
void AddMasked(std::vector<std::uint8_t>& frames, ByteSpan part, const Mask& mask, std::size_t position) {
  const std::size_t start = frames.size();
  frames.resize(start + part.size());
  for (std::size_t i = 0; i < part.size(); ++i) frames[start + i] = part[i] ^ mask[(position + i) % mask.size()];
}

// Reading

std::optional<Reader::Piece> Reader::Next(ByteSpan& bytes) {
  // Between frames. Otherwise the bytes go on with the payload of a data frame, whose header is
  // done with.
  if (dataLeft_ == 0) {
    // Two bytes tell how long the header is. Sizes given to `Hold` count from the start of the
    // frame, so the later calls add to what is there.
    if (!Hold(bytes, 2)) return {};
    CheckStart();
    if (!Hold(bytes, HeaderSize())) return {};
    const std::size_t size = PayloadSize();
    const auto opcode = static_cast<Opcode>(held_[0] & 0x0F);
    switch (opcode) {
      case Opcode::Continuation:
      case Opcode::Binary:
        if (size == 0) Fail("payload length is 0");
        isMessageComplete_ = (held_[0] & kFinal) != 0;
        dataLeft_ = size;
        // The header isn't needed any more, and the next frame is held from the start.
        size_ = 0;
        break;
      case Opcode::Text:
        Fail("text frames not supported");
      case Opcode::Close:
      case Opcode::Ping:
      case Opcode::Pong: {
        // This also bounds what `held_` must take: a header and at most 125 bytes.
        if (size > longestControl) Fail("invalid control frame, payload length is {}", size);
        const std::size_t header = HeaderSize();
        // The next call repeats the checks above on the bytes held, and gets back to this point.
        if (!Hold(bytes, header + size)) return {};
        // Forgets the frame but leaves its bytes in place, where the piece points, until the next
        // call writes over them.
        size_ = 0;
        return Piece{opcode, ByteSpan(held_).subspan(header, size)};
      }
      default:
        Fail("unsupported opcode: {}", static_cast<int>(opcode));
    }
  }
  if (bytes.empty()) return {};
  // Not copied: the piece is part of the caller's bytes, and a frame that arrives in parts yields
  // several pieces.
  const ByteSpan payload = bytes.first(std::min(bytes.size(), dataLeft_));
  bytes = bytes.subspan(payload.size());
  dataLeft_ -= payload.size();
  return Piece{Opcode::Binary, payload};
}

// Whether so many bytes of the frame are held now.
bool Reader::Hold(ByteSpan& bytes, std::size_t size) {
  // More may be held already. If 3 bytes of a 4-byte header came first, the next call asks for 2
  // again, which succeeds at once, and then for 4, which takes one byte.
  if (size_ >= size) return true;
  const ByteSpan part = bytes.first(std::min(bytes.size(), size - size_));
  std::ranges::copy(part, held_.begin() + static_cast<std::ptrdiff_t>(size_));
  size_ += part.size();
  bytes = bytes.subspan(part.size());
  return size_ == size;
}

// Control frames may come between the frames of one message, so they pass here and leave
// `isMessageComplete_` alone. Refusing the mask bit also lets HeaderSize and PayloadSize use the
// second byte as it is.
void Reader::CheckStart() const {
  const auto opcode = static_cast<Opcode>(held_[0] & 0x0F);
  if (opcode == Opcode::Continuation && isMessageComplete_) Fail("invalid continuation frame, previous frame FIN set");
  if (opcode == Opcode::Binary && !isMessageComplete_) Fail("invalid data frame, no FIN on previous frame");
  if (held_[1] & kMasked) Fail("invalid masking");
}

std::size_t Reader::HeaderSize() const { return held_[1] == k16Bits ? 4 : held_[1] == k64Bits ? 10 : 2; }

std::size_t Reader::PayloadSize() const {
  const std::size_t header = HeaderSize();
  if (header == 2) return held_[1];
  std::uint64_t size = 0;
  // Most significant byte first: 0x01, 0x2C gives 300.
  for (std::size_t i = 2; i < header; ++i) size = size << 8 | held_[i];
  if (size > std::numeric_limits<std::int32_t>::max()) {
    Fail("invalid WebSocket payload length: {}", static_cast<std::int64_t>(size));
  }
  return size;
}

}  // namespace RpcInternal::WebSocket
