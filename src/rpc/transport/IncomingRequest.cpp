#include "rpc/transport/IncomingRequest.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"

namespace RpcInternal {

// Identity, facet and operation.
static void SkipTarget(BasicStream& request) {
  request.Read<Rpc::Identity>();
  for (std::int32_t facets = request.readAndCheckSeqSize(1); facets > 0; --facets) request.readString();
  request.readString();
}

std::vector<IncomingRequest> SplitBatch(BasicStream& batch) {
  constexpr std::int32_t kSmallest = 13;  // an empty name, category, facet, operation, mode, context, and encapsulation
  const std::int32_t count = batch.readInt();
  if (count < 0 || count > (batch.size() - batch.pos()) / kSmallest) throw Rpc::UnmarshalOutOfBoundsException();
  std::vector<IncomingRequest> requests;
  for (std::int32_t i = 0; i < count; ++i) {
    const auto start = static_cast<std::size_t>(batch.pos());
    SkipTarget(batch);
    batch.readByte();  // the mode
    for (std::int32_t left = batch.readAndCheckSeqSize(2); left > 0; --left) {
      batch.readString();
      batch.readString();
    }
    batch.skipEncaps();
    BasicStream request(batch.context(), Rpc::Util::currentProtocolEncoding);
    request.writeBlob(batch.Bytes().first(static_cast<std::size_t>(batch.pos())).subspan(start));
    request.prepareWrite();
    requests.push_back({.stream = std::move(request)});
  }
  return requests;
}

BasicStream Refusal(BasicStream& request, std::int32_t requestId) {
  const std::int32_t target = request.pos();
  SkipTarget(request);
  BasicStream reply(request.context(), Rpc::Util::Encoding_1_0);
  reply.writeBlob(Protocol::replyHdr);
  reply.writeInt(requestId);
  reply.writeByte(static_cast<std::uint8_t>(Protocol::ReplyStatus::ObjectNotExist));
  reply.writeBlob(
      request.Bytes().first(static_cast<std::size_t>(request.pos())).subspan(static_cast<std::size_t>(target)));
  return reply;
}

}  // namespace RpcInternal
