#pragma once
#include "rpc/transport/IncomingConnectionFactory.h"

namespace Test {

// Accepts clients on a free port of this device, which the client's own transports never do.
std::shared_ptr<RpcInternal::Acceptor> MakeTcpAcceptor(const RpcInternal::ConnectionShared& shared, int& port);

}  // namespace Test
