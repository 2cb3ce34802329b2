#pragma once
#include "rpc/encoding/BasicStream.h"

#include <functional>
#include <memory>

namespace RpcInternal {

class Connection;

// A request of the peer: the stream is positioned behind its number. Who serves it calls `reply` with a finished reply
// message, from any thread; a one-way request has none. The connection isn't closed in good order before that, or
// before all copies of `reply` are gone.
struct IncomingRequest {
  BasicStream stream;
  std::int32_t requestId = 0;  // 0: no reply
  std::function<void(BasicStream reply)> reply{};
  std::shared_ptr<Connection> connection{};  // none for one from within this process
};

// The requests of a batch, each of which is one of its own that nobody waits for. The stream is positioned at their
// number.
std::vector<IncomingRequest> SplitBatch(BasicStream& batch);

// What a peer is told that asks for an object where nobody serves.
BasicStream Refusal(BasicStream& request, std::int32_t requestId);

}  // namespace RpcInternal
