#include "protocol/Classes.h"
#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"

using RpcInternal::BasicStream;
namespace Protocol = RpcInternal::Protocol;

// Any bytes as a whole frame that a connection received: its header, its compressed body, and the reply in it with the
// results or the exception of a call.
static void ReadReply(std::span<std::uint8_t> frame) {
  static const RpcInternal::ClassRegistry classes(ProtocolClasses());
  static RpcInternal::StreamContext context(classes);
  const auto header = Protocol::checkHeader(frame, context.messageSizeMax);
  BasicStream received(context, Rpc::Util::Encoding_1_0, frame);
  BasicStream message = header.compression == Protocol::Compression::Compressed
                            ? received.uncompress(Protocol::headerSize, context.messageSizeMax)
                            : std::move(received);
  message.pos(Protocol::requestIdOffset);
  message.readInt();
  const std::uint8_t status = message.readByte();
  message.startReadEncaps();
  if (status == 1) message.throwException();
  std::shared_ptr<Rpc::Object> result;
  message.readObject(result);
  message.readPendingObjects();
  message.endReadEncaps();
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  std::vector<std::uint8_t> frame(data, data + size);
  try {
    ReadReply(frame);
  } catch (const Rpc::LocalException&) {
  } catch (const Rpc::UserException&) {
  }
  return 0;
}
