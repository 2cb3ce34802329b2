#include "rpc/invocation/Instance.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/invocation/Communicator.h"
#include "rpc/invocation/LocalObjects.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/Services.h"

#include <fmt/format.h>

namespace RpcInternal {

Instance::Context::Context(Instance& instance, const ClassRegistry& classes)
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

void Instance::Context::writeProxy(BasicStream& stream, const void* proxy) {
  Rpc::Communicator::proxyToStream(*static_cast<const Rpc::ObjectPrx*>(proxy), stream);
}

void Instance::Context::readProxy(BasicStream& stream, void* proxy) {
  auto& read = *static_cast<Rpc::ObjectPrx*>(proxy);
  auto identity = stream.Read<Rpc::Identity>();
  read = identity == Rpc::Identity{} ? Rpc::ObjectPrx()
                                     : Rpc::ObjectPrx(std::make_shared<Reference>(
                                           Reference::Read(instance_.shared_from_this(), std::move(identity), stream)));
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

static TransportSettings ForTransport(const Instance& instance) {
  const Settings& settings = instance.settings;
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
          .trace = [&](std::string_view category, std::string_view text) { instance.logger->trace(category, text); },
          .warning = [&](std::string_view text) { instance.logger->warning(text); },
          .warnConnections = settings.warnConnections > 0,
          .warnDatagrams = settings.warnDatagrams > 0};
}

Instance::Instance(const Rpc::Properties& properties, std::shared_ptr<Rpc::Logger> logger,
                   std::span<const Rpc::ObjectClass* const> classes, MakeServices makeServices,
                   Rpc::BatchRequestInterceptor batchRequestInterceptor)
    : properties(properties),
      logger(std::move(logger)),
      settings(this->properties, *this->logger),
      endpointDefaults{.type = Endpoint::TypeOf(settings.defaultProtocol),
                       .host = settings.defaultHost,
                       .timeout = settings.defaultTimeout,
                       .sourceAddress = settings.defaultSourceAddress},
      implicitContext(ImplicitContext::create(this->properties.getProperty("Rpc.ImplicitContext"))),
      batchRequestInterceptor(std::move(batchRequestInterceptor)),
      classes_(classes),
      makeServices_(makeServices),
      context(*this, classes_),
      connections(context, ForTransport(*this)) {}

Instance::~Instance() = default;

void Instance::finishSetup() {
  constexpr std::string_view kAskFor[] = {"Rpc.Default.Locator", "Rpc.Default.Router", "Rpc.Admin.", "Rpc.Plugin.",
                                          "Rpc.PluginLoadOrder"};
  const auto isAsked = [this](std::string_view prefix) { return !properties.getPropertiesForPrefix(prefix).empty(); };
  const bool isObserved = context.observer && makeServices_;  // the services tell an observer what to watch
  if (isObserved || std::ranges::any_of(kAskFor, isAsked)) services().Start();
}

Services& Instance::services() {
  std::call_once(servicesMade_, [this] {
    if (!makeServices_) throw Rpc::FeatureNotSupportedException("This communicator was made without services.");
    services_ = makeServices_(*this);
  });
  return *services_;
}

Instance::Routes Instance::defaultRoutes() const {
  if (!hasRoutes_) return {};
  const std::lock_guard lock(mutex_);
  return routes_;
}

void Instance::SetDefaultRoutes(Routes routes) {
  const std::lock_guard lock(mutex_);
  hasRoutes_ = routes.locator || routes.router;
  std::swap(routes_, routes);
}

void Instance::Add(std::weak_ptr<LocalObjects> objects) {
  const std::lock_guard lock(mutex_);
  std::erase_if(local_, [](const auto& each) { return each.expired(); });
  local_.push_back(std::move(objects));
  hasLocal_ = true;
}

std::vector<std::shared_ptr<LocalObjects>> Instance::AllLocal() const {
  std::vector<std::shared_ptr<LocalObjects>> all;
  const std::lock_guard lock(mutex_);
  for (const auto& weak : local_) {
    if (auto objects = weak.lock()) all.push_back(std::move(objects));
  }
  return all;
}

void Instance::shutdown() {
  for (const auto& objects : AllLocal()) objects->deactivate();
}

std::shared_ptr<LocalObjects> Instance::FindLocal(const Reference& reference) const {
  if (!hasLocal_ || !reference.collocationOptimized) return {};
  for (auto& objects : AllLocal()) {
    if (objects->isLocal(reference)) return std::move(objects);
  }
  return {};
}

void Instance::destroy() {
  const bool isFirst = !isDestroyed_.exchange(true);
  if (isFirst) shutdown();
  if (isFirst && services_) services_->destroy();
  connections.destroy();
  SetDefaultRoutes({});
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
