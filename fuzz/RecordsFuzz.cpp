#include "protocol/Classes.h"
#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/Exceptions.h"

#include <cstdlib>

using RpcInternal::BasicStream;

static std::vector<std::uint8_t> Written(RpcInternal::StreamContext& context, const Rpc::Object* object,
                                         Rpc::EncodingVersion encoding) {
  BasicStream stream(context, encoding);
  stream.writeObject(object);
  stream.writePendingObjects();
  return {stream.Bytes().begin(), stream.Bytes().end()};
}

static std::shared_ptr<Rpc::Object> Read(RpcInternal::StreamContext& context, std::span<std::uint8_t> bytes,
                                         Rpc::EncodingVersion encoding) {
  BasicStream stream(context, encoding, bytes);
  std::shared_ptr<Rpc::Object> object;
  stream.readObject(object);
  stream.readPendingObjects();
  return object;
}

// Reads any bytes as an instance of any class; the first byte chooses the encoding, and the format in which what could
// be read is written again. That must come back as the same.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const RpcInternal::ClassRegistry classes(ProtocolClasses());
  static RpcInternal::StreamContext context(classes);
  context.overrideXorString = false;
  if (size == 0) return 0;
  context.defaultFormat = data[0] & 2 ? Rpc::FormatType::CompactFormat : Rpc::FormatType::SlicedFormat;
  const Rpc::EncodingVersion encoding{1, static_cast<std::uint8_t>(data[0] & 1)};
  std::vector<std::uint8_t> bytes(data + 1, data + size);
  std::vector<std::uint8_t> written;
  try {
    written = Written(context, Read(context, bytes, encoding).get(), encoding);
  } catch (const Rpc::LocalException&) {  // also for an unknown class, which the compact format can't hold
    return 0;
  }
  if (Written(context, Read(context, written, encoding).get(), encoding) != written) std::abort();
  return 0;
}
