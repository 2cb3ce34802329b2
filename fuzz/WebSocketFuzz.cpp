#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/HttpParser.h"
#include "rpc/transport/WebSocket.h"

namespace WebSocket = RpcInternal::WebSocket;

// Any bytes as the head of a server's answer, and as its frames: in parts, as the first byte says.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  if (size == 0) return 0;
  const std::size_t partSize = data[0] + 1u;
  const ByteSpan bytes(data + 1, size - 1);
  try {
    if (const auto end = RpcInternal::HttpParser::isCompleteMessage(bytes)) {
      WebSocket::CheckAnswer(ToText(bytes.first(*end)), "key", {});
    }
  } catch (const Rpc::ProtocolException&) {
  }
  std::size_t payload = 0;
  try {
    WebSocket::Reader reader;
    for (std::size_t at = 0; at < bytes.size(); at += partSize) {
      ByteSpan part = bytes.subspan(at, std::min(partSize, bytes.size() - at));
      while (const auto piece = reader.Next(part)) payload += piece->payload.size();
      if (!part.empty()) __builtin_trap();  // it would be lost
    }
  } catch (const Rpc::ProtocolException&) {
  }
  if (payload > size) __builtin_trap();
  return 0;
}
