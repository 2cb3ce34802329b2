#include "rpc/invocation/Instance.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/StringUtil.h"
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
  if (instance_.settings.traceSlicing <= 0 || !IsNew(typeId)) return;
  instance_.logger->trace("Slicing",
                          fmt::format("unknown {} type `{}'", kind, RpcUtilInternal::StringUtil::escapeString(typeId)));
}

void Instance::Context::UnknownCompactId(std::int32_t compactId) {
  const std::string id = fmt::to_string(compactId);
  if (IsNew(id)) instance_.logger->warning("no exist compact_id:" + id);
}

bool Instance::Context::IsNew(std::string_view id) {
  constexpr std::size_t kMost = 1000;  // peers must not fill the memory with them
  const std::lock_guard lock(mutex_);
  return told_.size() < kMost && told_.emplace(id).second;
}

static TransportSettings ForTransport(const Settings& settings, const std::shared_ptr<Rpc::Logger>& logger) {
  const auto orOwn = [](std::int32_t override) { return override == Settings::kOwn ? 0 : override; };
  return {.acm = settings.clientACM,
          .overrideConnectTimeout = orOwn(settings.overrideConnectTimeout),
          .overrideCloseTimeout = orOwn(settings.overrideCloseTimeout),
          .compressionLevel = settings.compressionLevel,
          .addresses = settings.addresses,
          .proxy = settings.networkProxy,
          .tcpRcvSize = settings.tcpRcvSize,
          .tcpSndSize = settings.tcpSndSize,
          .udpRcvSize = settings.udpRcvSize,
          .udpSndSize = settings.udpSndSize,
          .webSocket = {settings.webSocketProtocol, settings.webSocketAccept},
          .traceLevels = {settings.traceNetwork, settings.traceProtocol, settings.traceRetry},
          .trace = [logger](std::string_view category, std::string_view text) { logger->trace(category, text); },
          .warning = [logger](std::string_view text) { logger->warning(text); },
          .warnConnections = settings.warnConnections > 0,
          .warnDatagrams = settings.warnDatagrams > 0};
}

Instance::Instance(const Rpc::Properties& properties, std::shared_ptr<Rpc::Logger> logger,
                   std::span<const Rpc::ObjectClass* const> classes)
    : properties(properties),
      logger(std::move(logger)),
      settings(this->properties, *this->logger),
      endpointDefaults{.type = Endpoint::TypeOf(settings.defaultProtocol),
                       .host = settings.defaultHost,
                       .timeout = settings.defaultTimeout,
                       .sourceAddress = settings.defaultSourceAddress},
      implicitContext(ImplicitContext::create(this->properties.getProperty("Rpc.ImplicitContext"))),
      classes_(classes),
      context(*this, classes_),
      connections(context, ForTransport(settings, this->logger)) {}

void Instance::destroy() {
  const bool isFirst = !isDestroyed_.exchange(true);
  connections.destroy();
  if (!isFirst || properties.getPropertyAsInt("Rpc.Warn.UnusedProperties") <= 0) return;
  std::string text = "The following properties were set but never read:";
  const std::vector<std::string> unused = properties.getUnusedProperties();
  for (const std::string& name : unused) text += "\n    " + name;
  if (!unused.empty()) logger->warning(text);
}

void Instance::CheckAlive() const {
  if (isDestroyed_) throw Rpc::CommunicatorDestroyedException();
}

}  // namespace RpcInternal
