#pragma once
#include "rpc/invocation/ObjectPrx.h"
#include "rpc/transport/ConnectionFactory.h"

namespace RpcInternal {

// Finds a connection for the requests of a proxy: to its own endpoints, or to those that its router or locator knows.
// Runs on the network thread, and so does the answer, once.
void GetConnection(const Rpc::ObjectPrx& proxy, ConnectionFactory::Answer answer);

}  // namespace RpcInternal
