#include "rpc/invocation/Communicator.h"

#include "rpc/encoding/BasicStream.h"
#include "rpc/invocation/Instance.h"

namespace Rpc {

Communicator::Communicator(const InitializationData& data)
    : instance_(std::make_shared<RpcInternal::Instance>(
          data.properties,
          data.logger ? data.logger : std::make_shared<ConsoleLoggerI>(data.properties.getProperty("Rpc.ProgramName")),
          data.classes)) {}

void Communicator::destroy() { instance_->destroy(); }

ObjectPrx Communicator::stringToProxy(std::string_view text) const {
  instance_->CheckAlive();
  return ObjectPrx(RpcInternal::Reference::Parse(instance_, text));
}

ObjectPrx Communicator::streamToProxy(RpcInternal::BasicStream& stream) const {
  auto identity = stream.Read<Identity>();
  if (identity == Identity{}) return {};
  return ObjectPrx(
      std::make_shared<RpcInternal::Reference>(RpcInternal::Reference::Read(instance_, std::move(identity), stream)));
}

void Communicator::proxyToStream(const ObjectPrx& proxy, RpcInternal::BasicStream& stream) {
  stream.Write(proxy ? proxy.rpc_getIdentity() : Identity{});
  if (proxy) proxy.reference().Write(stream);
}

}  // namespace Rpc
