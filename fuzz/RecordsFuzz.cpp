#include "protocol/Classes.h"
#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/Exceptions.h"

#include <cstdlib>

using RpcInternal::BasicStream;

// Instances of unknown classes that refer to each other in a circle are never freed.
extern "C" const char* __lsan_default_options() { return "detect_leaks=0"; }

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

// Reads any bytes as an instance of any class; the first byte chooses the encoding. What could be read is written, and
// must come back as the same.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const RpcInternal::ClassRegistry classes(ProtocolClasses());
  static RpcInternal::StreamContext context(classes);
  context.overrideXorString = false;
  context.defaultFormat = Rpc::FormatType::SlicedFormat;  // which can hold unknown ones too
  if (size == 0) return 0;
  const Rpc::EncodingVersion encoding{1, static_cast<std::uint8_t>(data[0] & 1)};
  std::vector<std::uint8_t> bytes(data + 1, data + size);
  std::shared_ptr<Rpc::Object> object;
  try {
    object = Read(context, bytes, encoding);
  } catch (const Rpc::LocalException&) {
    return 0;
  }
  std::vector<std::uint8_t> written = Written(context, object.get(), encoding);
  if (Written(context, Read(context, written, encoding).get(), encoding) != written) std::abort();
  return 0;
}
