#include "rpc/invocation/BatchRequestQueue.h"

#include "rpc/encoding/Protocol.h"

namespace RpcInternal {

std::unique_ptr<BatchRequestQueue::Batch> BatchRequestQueue::Add(const BasicStream& request, std::string_view operation,
                                                                 const Rpc::BatchRequestInterceptor& interceptor,
                                                                 std::int32_t sizeMax) {
  constexpr std::int32_t kHeader = Protocol::headerSize + 4;
  const std::lock_guard lock(mutex_);
  std::unique_ptr<Batch> full;
  if (sizeMax > 0 && (batch_ ? batch_->message.size() : kHeader) + request.size() >= sizeMax) full = std::move(batch_);
  const std::int32_t queued = batch_ ? batch_->count : 0, queuedSize = batch_ ? batch_->message.size() : kHeader;
  if (interceptor && !interceptor(operation, request.size(), queued, queuedSize)) return full;
  if (!batch_) {
    batch_.reset(new Batch{BasicStream(request.context(), Rpc::Util::currentProtocolEncoding)});
    batch_->message.writeBlob(Protocol::Header(Protocol::MessageType::RequestBatch));
    batch_->message.writeInt(0);
  }
  batch_->message.writeBlob(request.Bytes());
  ++batch_->count;
  return full;
}

std::unique_ptr<BatchRequestQueue::Batch> BatchRequestQueue::Take() {
  const std::lock_guard lock(mutex_);
  return std::move(batch_);
}

}  // namespace RpcInternal
