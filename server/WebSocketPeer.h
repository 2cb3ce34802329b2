#pragma once
#include "base/Bytes.h"

#include <vector>

// The server's side of a WebSocket. It shares no code with the client's, and knows the default values of
// "Peer.WebSocketProtocol" and "Peer.WebSocketAccept".
class WebSocketPeer {
 public:
  bool IsOpen() const { return isOpen_; }
  bool HasClosed() const { return hasClosed_; }  // the client said goodbye

  // Adds what was in the frames to `input`, and what the client must be answered to `output`. Throws std::runtime_error
  // for what no client may send.
  void Take(ByteSpan arrived, std::vector<std::uint8_t>& input, std::vector<std::uint8_t>& output);

  static void AddFrame(std::vector<std::uint8_t>& output, int opcode, ByteSpan payload);

 private:
  bool TakeRequest(std::vector<std::uint8_t>& output);
  bool TakeFrame(std::vector<std::uint8_t>& input, std::vector<std::uint8_t>& output);

  std::vector<std::uint8_t> arrived_;  // not yet taken
  bool isOpen_ = false;
  bool hasAnsweredPing_ = false;
  bool hasClosed_ = false;
};
