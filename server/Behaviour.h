#pragma once
#include <chrono>
#include <cstdint>
#include <optional>
#include <vector>

// What is wrong with a frame that the server sends.
enum class FrameFault {
  None,
  Missing,  // it isn't sent at all
  WrongMagic,
  WrongProtocol,
  WrongEncoding,
  UnknownType,
  TooSmall,            // it claims to be smaller than its header
  TooLarge,            // it claims 2 GB
  DamagedCompression,  // what should be compressed isn't
  CompressionBomb,     // it claims 2 GB once it is decompressed
  ToNobody,            // it answers a request that nobody made
  UnknownStatus,
  DamagedResults,  // the results claim to be longer than the frame
};

// How the server treats a connection. As it stands here it does all as it should.
struct Behaviour {
  enum class Close { Never, AtOnce, InsteadOfServing, AfterReply };

  FrameFault greeting = FrameFault::None;  // the frame that a client waits for before it speaks
  FrameFault reply = FrameFault::None;
  std::chrono::microseconds pause{0};  // after each byte
  // So many bytes are sent, not counting a WebSocket's handshake; the connection breaks when one more should follow.
  std::optional<std::size_t> cutAfter = {};
  Close close = Close::Never;  // announced, as a server does that shuts down
  bool compresses = false;     // replies, also where the client didn't ask for it
};

void Damage(std::vector<std::uint8_t>& frame, FrameFault fault);
