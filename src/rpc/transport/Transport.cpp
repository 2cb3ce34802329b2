/*
 * Gives a transport that doesn't override `Info` a default-made ConnectionInfo, never null.
 */
#include "rpc/transport/Transport.h"

#include "rpc/transport/ConnectionInfo.h"

namespace RpcInternal {

std::shared_ptr<Rpc::ConnectionInfo> Transport::Info() const { return std::make_shared<Rpc::ConnectionInfo>(); }

}  // namespace RpcInternal
