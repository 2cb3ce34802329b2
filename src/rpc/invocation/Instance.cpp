#include "rpc/invocation/Instance.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Logger.h"

#include <fmt/format.h>

namespace RpcInternal {

Instance::Context::Context(const Instance& instance, const ClassRegistry& classes)
    : StreamContext(classes), instance_(instance) {
  const Settings& settings = instance.settings;
  overrideXorString = settings.overrideXorString > 0;
  scrambling = StringScrambling(settings.stringModulus, settings.stringAddend);
  typeScope = settings.typeScope;
  operationPrefix = settings.operationPrefix;
  defaultEncoding = settings.defaultEncoding;
  defaultFormat = settings.defaultSlicedFormat > 0 ? Rpc::FormatType::SlicedFormat : Rpc::FormatType::CompactFormat;
  messageSizeMax = settings.messageSizeMax;
}

void Instance::Context::Sliced(std::string_view kind, std::string_view typeId) {
  if (instance_.settings.traceSlicing <= 0) return;
  {
    const std::lock_guard lock(mutex_);
    if (!traced_.emplace(typeId).second) return;
  }
  instance_.logger->trace("Slicing", fmt::format("unknown {} type `{}'", kind, typeId));
}

static TransportSettings ForTransport(const Settings& settings, const std::shared_ptr<Rpc::Logger>& logger) {
  TransportSettings result;
  result.acm = {static_cast<double>(settings.acmTimeout), static_cast<ACM::Close>(settings.acmClose),
                static_cast<ACM::Heartbeat>(settings.acmHeartbeat)};
  result.compressionLevel = settings.compressionLevel;
  result.webSocket = {settings.webSocketProtocol, settings.webSocketAccept};
  if (settings.traceNetwork > 0 || settings.traceProtocol > 0 || settings.traceRetry > 0) {
    const std::map<std::string, std::int32_t, std::less<>> levels{
        {"Network", settings.traceNetwork}, {"Protocol", settings.traceProtocol}, {"Retry", settings.traceRetry}};
    result.trace = [levels, logger](std::string_view category, std::string_view text) {
      const auto level = levels.find(category);
      if (level != levels.end() && level->second > 0) logger->trace(category, text);
    };
  }
  result.warning = [logger](std::string_view text) { logger->warning(text); };
  return result;
}

Instance::Instance(const Rpc::Properties& properties, std::shared_ptr<Rpc::Logger> logger,
                   std::span<const Rpc::ObjectClass* const> classes)
    : logger(std::move(logger)),
      settings(properties, *this->logger),
      endpointDefaults{.host = settings.defaultHost,
                       .timeout = settings.defaultTimeout,
                       .sourceAddress = settings.defaultSourceAddress},
      classes_(classes),
      context(*this, classes_),
      connections(context, ForTransport(settings, this->logger)) {}

void Instance::destroy() {
  isDestroyed_ = true;
  connections.destroy();
}

void Instance::CheckAlive() const {
  if (isDestroyed_) throw Rpc::CommunicatorDestroyedException();
}

}  // namespace RpcInternal
