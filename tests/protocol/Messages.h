/*
 * Turns one instance into an encapsulation of bytes and back. Both functions take the same steps
 * in the same order: open, the instance, what it left pending, close. Read must be given the
 * encoding that Written used, while the format needs no mention.
 */
#pragma once
#include "rpc/encoding/BasicStream.h"
#include "tests/protocol/Filler.h"

// One instance as it travels, and back.

inline std::vector<std::uint8_t> Written(const Rpc::Object& object,
                                         Rpc::EncodingVersion encoding = Rpc::Util::Encoding_1_1,
                                         Rpc::FormatType format = Rpc::FormatType::CompactFormat) {
  RpcInternal::BasicStream stream(Context());
  stream.startWriteEncaps(encoding, format);
  stream.writeObject(&object);
  stream.writePendingObjects();
  stream.endWriteEncaps();
  return {stream.Bytes().begin(), stream.Bytes().end()};
}

template <class T = Rpc::Object>
std::shared_ptr<T> Read(std::vector<std::uint8_t> bytes, Rpc::EncodingVersion encoding = Rpc::Util::Encoding_1_1) {
  RpcInternal::BasicStream stream(Context(), encoding, bytes);
  std::shared_ptr<T> object;
  stream.startReadEncaps();
  stream.readObject(object);
  // Must come before the encapsulation is closed, as instances still pending lie inside it.
  stream.readPendingObjects();
  stream.endReadEncaps();
  return object;
}
