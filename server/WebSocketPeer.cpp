/*
 * Turns the bytes of one client's connection into the contents of its WebSocket frames, and writes
 * the answers the protocol asks for. Bytes gather in `arrived_` until a whole request or frame is
 * there, so they may arrive cut up in any way. The first request opens the connection and is
 * answered together with a ping; after that frames are taken until the client says goodbye.
 * Anything unexpected throws, which leaves it to the caller to end the connection.
 */
#include "server/WebSocketPeer.h"

#include "base/Encoding.h"

static const std::string protocolName = "rpc.peer.socket";
// Hashed together with the client's key, so a client that checks the answer must use the same
// constant. It isn't the one in RFC 6455.
static const std::string acceptConstant = "CD590DCD-BE59-496F-A7BA-FA37B26F1BFB";

static constexpr std::string_view ping = "Are you there?";  // each client is asked once

static void Require(bool isRight, const char* what) {
  if (!isRight) throw std::runtime_error(std::string("A WebSocket client sent a wrong ") + what);
}

void WebSocketPeer::Take(ByteSpan arrived, std::vector<std::uint8_t>& input, std::vector<std::uint8_t>& output) {
  arrived_.insert(arrived_.end(), arrived.begin(), arrived.end());
  // Frames that came along with the end of the request are taken in the same call.
  if (!isOpen_ && !TakeRequest(output)) return;
  while (!hasClosed_ && TakeFrame(input, output)) {
  }
}

// Whether it has come whole.
bool WebSocketPeer::TakeRequest(std::vector<std::uint8_t>& output) {
  const std::string_view text = ToText(arrived_);
  const std::size_t end = text.find("\r\n\r\n");
  // Checked before the search result is used, so a client that never sends the blank line can't
  // make the buffer grow without end.
  Require(text.size() < 8192, "request: it is too long.");
  if (end == text.npos) return false;

  std::map<std::string, std::string> headers;
  std::size_t line = text.find("\r\n") + 2;
  Require(text.starts_with("GET /") && text.substr(0, line).ends_with(" HTTP/1.1\r\n"), "request line.");
  while (line < end) {
    // A line without a colon finds one in a later line or none, and both lie beyond `next`. For
    // the last header `next` equals `end`, which ends the loop.
    const std::size_t colon = text.find(": ", line), next = text.find("\r\n", line);
    Require(colon < next, "header.");
    headers[std::string(text.substr(line, colon - line))] = text.substr(colon + 2, next - colon - 2);
    line = next + 2;
  }
  // A missing header reads as an empty string and fails these comparisons. Names and values must
  // match in case too.
  Require(headers["Upgrade"] == "websocket" && headers["Connection"] == "Upgrade", "upgrade.");
  Require(headers["Sec-WebSocket-Version"] == "13", "version.");
  Require(headers["Sec-WebSocket-Protocol"] == protocolName, "protocol.");
  const std::string key = headers["Sec-WebSocket-Key"];
  Require(FromBase64(key).size() == 16, "key.");

  const std::string answer =
      "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
      "Sec-WebSocket-Protocol: " +
      protocolName + "\r\nSec-WebSocket-Accept: " + ToBase64(Sha1(ToBytes(key + acceptConstant))) + "\r\n\r\n";
  output.insert(output.end(), answer.begin(), answer.end());
  AddFrame(output, 9, ToBytes(ping));
  // `text` looks into `arrived_` and is invalid from here on. The 4 is the blank line's length;
  // what follows it are frames.
  arrived_.erase(arrived_.begin(), arrived_.begin() + static_cast<std::ptrdiff_t>(end + 4));
  return isOpen_ = true;
}

// Whether there was a whole one.
bool WebSocketPeer::TakeFrame(std::vector<std::uint8_t>& input, std::vector<std::uint8_t>& output) {
  if (arrived_.size() < 2) return false;
  Require(arrived_[1] >= 128, "frame: it isn't masked.");
  std::size_t size = arrived_[1] - 128u, at = 2;
  // Up to 125 is the size itself; 126 and 127 announce two or eight bytes with the size, highest
  // first. After 126, the bytes 1 and 44 mean 300.
  if (size > 125) {
    const std::size_t width = size == 126 ? 2 : 8;
    if (arrived_.size() < at + width) return false;
    size = 0;
    for (std::size_t i = 0; i < width; ++i) size = size * 256 + arrived_[at++];
  }
  Require(size < (1u << 30), "frame: it is too long.");
  // Nothing is changed before the frame is whole. Otherwise the next call, which starts again at
  // its first byte, would unmask the same payload twice.
  if (arrived_.size() < at + 4 + size) return false;
  const std::size_t payload = at + 4;
  for (std::size_t i = 0; i < size; ++i) arrived_[payload + i] ^= arrived_[at + i % 4];

  const ByteSpan bytes = ByteSpan(arrived_).subspan(payload, size);
  // The first byte is 128 for a final frame plus the opcode. Text and split messages end in the
  // default case and throw.
  switch (arrived_[0]) {
    case 0x82:
      input.insert(input.end(), bytes.begin(), bytes.end());
      break;
    case 0x88:
      // A goodbye must carry just its two-byte code, and is accepted only once the ping has been
      // answered.
      Require(size == 2 && hasAnsweredPing_, "goodbye.");
      hasClosed_ = true;
      break;
    case 0x89:
      AddFrame(output, 10, bytes);
      break;
    default:
      Require(arrived_[0] == 0x8A && ToText(bytes) == ping, "kind of frame.");
      hasAnsweredPing_ = true;
  }
  arrived_.erase(arrived_.begin(), arrived_.begin() + static_cast<std::ptrdiff_t>(payload + size));
  return true;
}

// Frames to the client are not masked. A payload of 300 bytes gets the size bytes 126, 1, 44; one
// of 125 gets just 125.
void WebSocketPeer::AddFrame(std::vector<std::uint8_t>& output, int opcode, ByteSpan payload) {
  output.push_back(static_cast<std::uint8_t>(128 + opcode));
  const std::size_t size = payload.size(), width = size < 126 ? 0 : size < 65536 ? 2 : 8;
  output.push_back(static_cast<std::uint8_t>(width == 0 ? size : width == 2 ? 126 : 127));
  for (std::size_t i = width; i > 0; --i) output.push_back(static_cast<std::uint8_t>(size >> (i * 8 - 8)));
  output.insert(output.end(), payload.begin(), payload.end());
}
