#include "rpc/invocation/Communicator.h"

#include "rpc/encoding/BasicStream.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Services.h"

namespace Rpc {

Communicator::Communicator(const InitializationData& data)
    : instance_(std::make_shared<RpcInternal::Instance>(
          data.properties,
          data.logger ? data.logger : std::make_shared<ConsoleLoggerI>(data.properties.getProperty("Rpc.ProgramName")),
          data.classes, data.services, data.batchRequestInterceptor)) {
  instance_->context.observer = data.observer;
  try {
    instance_->finishSetup();
  } catch (...) {
    instance_->destroy();
    throw;
  }
}

void Communicator::destroy() { instance_->destroy(); }

ObjectPrx Communicator::stringToProxy(std::string_view text) const {
  instance_->CheckAlive();
  return ObjectPrx(RpcInternal::Reference::Parse(instance_, text));
}

ObjectPrx Communicator::propertyToProxy(std::string_view name) const {
  instance_->CheckAlive();
  return ObjectPrx(RpcInternal::Reference::FromProperty(instance_, name));
}

Properties& Communicator::getProperties() const { return instance_->properties; }
const std::shared_ptr<Logger>& Communicator::getLogger() const { return instance_->logger; }

ObjectPrx Communicator::getAdmin() const {
  instance_->CheckAlive();
  const bool isWanted = !instance_->properties.getPropertiesForPrefix("Rpc.Admin.").empty();
  return isWanted ? instance_->services().getAdmin() : ObjectPrx();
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
