/*
 * Gives a communicator its locators, routers, plug-ins and administration. Start() sets them up in
 * a fixed order, as later steps use what earlier ones have put into the instance. getLocator() and
 * getRouter() keep one info for each distinct proxy under mutex_, while getAdmin() makes its
 * adapter once under adminMutex_ and then registers the process with the default locator.
 * destroy() detaches the observer and the log first, then the plug-ins, and posts the end of the
 * routes to the connections.
 */
#include "protocol/services/ProtocolServices.h"

#include "base/Guid.h"
#include "protocol/Services.h"
#include "protocol/services/AdminFacets.h"
#include "protocol/services/CommunicatorObserver.h"
#include "protocol/services/Locator.h"
#include "protocol/services/LoggerAdmin.h"
#include "protocol/services/PluginManager.h"
#include "protocol/services/Router.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Invocation.h"
#include "rpc/invocation/Retry.h"

#include <fmt/format.h>

namespace RpcInternal {

namespace {

// This program has none yet.
constexpr std::span<const Rpc::PluginFactory> pluginFactories{};

// Hyphens before bytes 4, 6, 8 and 10 give groups of 8, 4, 4 and 4 hex digits, and the remaining
// bytes form the last group.
std::string NewName() {
  const Guid guid = Guid::New();
  std::string text;
  for (std::size_t i = 0; i < guid.bytes.size(); ++i) {
    // The format is chosen while running, so it can't be checked at compile time; fmt::runtime
    // says so.
    text += fmt::format(fmt::runtime(i == 4 || i == 6 || i == 8 || i == 10 ? "-{:02x}" : "{:02x}"), guid.bytes[i]);
  }
  return text;
}

// Lets an observer ask for its observers to be renewed. It holds the instance by plain reference,
// and destroy() takes it away from the observer before anything else.
class ObserverUpdaterI : public Rpc::Instrumentation::ObserverUpdater {
 public:
  explicit ObserverUpdaterI(Instance& instance) : instance_(instance) {}
  void updateConnectionObservers() override {
    instance_.connections.updateObservers();
    for (const auto& objects : instance_.AllLocal()) objects->updateConnectionObservers();
  }
  void updateThreadObservers() override { instance_.connections.updateObservers(); }

 private:
  Instance& instance_;
};

class ServicesI final : public Services {
 public:
  explicit ServicesI(Instance& instance) : instance_(instance), plugins_(instance, pluginFactories) {}

  std::shared_ptr<Route> getLocator(const Rpc::ObjectPrx& locator) override;
  std::shared_ptr<Route> getRouter(const Rpc::ObjectPrx& router) override;
  void Start() override;
  void destroy() override;
  Rpc::ObjectPrx getAdmin() override;

 private:
  bool IsAdminEnabled() const;
  void CreateFacets();
  void RegisterProcess(const Rpc::ObjectPrx& admin) const;
  const Rpc::Properties& Properties() const { return instance_.properties; }

  Instance& instance_;
  Rpc::PluginManagerI plugins_;

  std::mutex mutex_;  // guards what follows
  std::vector<std::shared_ptr<LocatorInfo>> locators_;
  std::map<std::string, std::shared_ptr<LocatorTable>> locatorTables_;  // by identity and encoding
  std::vector<std::shared_ptr<RouterInfo>> routers_;

  std::mutex adminMutex_;  // guards what follows
  std::vector<std::pair<std::string, std::shared_ptr<ObjectImpl>>> facets_;
  // Null unless the "Logger" facet was wanted.
  std::shared_ptr<LoggerAdminI> loggerAdmin_;
  // Null until getAdmin() has activated one; adminIdentity_ means something only while this is
  // set.
  std::shared_ptr<ObjectAdapter> adminAdapter_;
  Rpc::Identity adminIdentity_;
};

std::shared_ptr<Route> ServicesI::getLocator(const Rpc::ObjectPrx& locator) {
  if (!locator) return {};
  instance_.CheckAlive();
  // Proxies that differ only in their own locator or in their mode become equal here and so share
  // one info.
  const Rpc::ObjectPrx own = locator.rpc_locator({}).rpc_twoway();  // nobody knows where that one is
  const std::lock_guard lock(mutex_);
  const auto known = std::ranges::find(locators_, own, [](const auto& info) { return info->getProxy(); });
  if (known != locators_.end()) return *known;
  const Rpc::EncodingVersion encoding = own.rpc_getEncodingVersion();
  const Rpc::Identity& identity = own.rpc_getIdentity();
  // Locators that differ in other ways, such as their endpoints, still share a table if identity
  // and encoding agree. One named "Main" without a category, at encoding 1.1, has the key "/Main
  // 1.1". A new key gives a null pointer, which the next line fills.
  auto& table =
      locatorTables_[fmt::format("{}/{} {}.{}", identity.category, identity.name, encoding.major, encoding.minor)];
  if (!table) table = std::make_shared<LocatorTable>();
  const bool isBackground = Properties().getPropertyAsInt("Rpc.BackgroundLocatorCacheUpdates") > 0;
  return locators_.emplace_back(std::make_shared<LocatorInfo>(own, table, isBackground));
}

std::shared_ptr<Route> ServicesI::getRouter(const Rpc::ObjectPrx& router) {
  if (!router) return {};
  instance_.CheckAlive();
  // Reduced like a locator, so that the comparison below ignores the proxy's own router and mode.
  const Rpc::ObjectPrx own = router.rpc_router({}).rpc_twoway();
  const std::lock_guard lock(mutex_);
  const auto known = std::ranges::find(routers_, own, [](const auto& info) { return info->getProxy(); });
  return known != routers_.end() ? *known : routers_.emplace_back(std::make_shared<RouterInfo>(own));
}

void ServicesI::Start() {
  // While pluginFactories is empty, an entry for this language has no factory to match, and
  // Start() ends here with an exception.
  plugins_.loadPlugins();
  if (IsAdminEnabled()) CreateFacets();
  // Read after CreateFacets(), which may have put its own observer in place of the one that was
  // there; the updater has to go to the one in use.
  if (const auto& observer = instance_.context.observer) {
    observer->setObserverUpdater(std::make_shared<ObserverUpdaterI>(instance_));
    instance_.connections.updateObservers();
  }
  const auto proxyOf = [this](std::string_view property) {
    return Rpc::ObjectPrx(Reference::FromProperty(instance_.shared_from_this(), property));
  };
  const auto router = getRouter(proxyOf("Rpc.Default.Router"));
  instance_.SetDefaultRoutes({.locator = getLocator(proxyOf("Rpc.Default.Locator")), .router = router});
  // The default routes are set by now, so plug-ins can rely on them in initialize(). With 0 they
  // stay loaded but uninitialized.
  if (Properties().getPropertyAsIntWithDefault("Rpc.InitPlugins", 1) > 0) plugins_.initializePlugins();
  // With a value above 0 the admin object is made by the first call of getAdmin() instead.
  if (Properties().getPropertyAsInt("Rpc.Admin.DelayCreation") <= 0) getAdmin();
}

void ServicesI::destroy() {
  if (const auto& observer = instance_.context.observer) observer->setObserverUpdater({});
  if (loggerAdmin_) loggerAdmin_->destroy();
  plugins_.destroy();
  // Swapped out under the lock, so that the members are empty at once and the lock isn't held
  // while the infos are destroyed.
  decltype(locators_) locators;
  decltype(routers_) routers;
  {
    const std::lock_guard lock(mutex_);
    locators.swap(locators_);
    routers.swap(routers_);
    locatorTables_.clear();
  }
  // The copies in the lambda keep the infos alive until it has run. RouterInfo has no lock of its
  // own and expects its functions on the network thread.
  instance_.connections.Post([locators, routers] {
    for (const auto& locator : locators) locator->destroy();
    for (const auto& router : routers) router->destroy();
  });
  const std::lock_guard lock(adminMutex_);
  adminAdapter_.reset();
}

// The administration

bool ServicesI::IsAdminEnabled() const {
  // An explicit value decides alone: "0" turns the administration off even with endpoints. "1"
  // without endpoints creates the facets, but getAdmin() still returns a null proxy.
  const std::string text = Properties().getProperty("Rpc.Admin.Enabled");
  return text.empty() ? !Properties().getProperty("Rpc.Admin.Endpoints").empty()
                      : Properties().getPropertyAsInt("Rpc.Admin.Enabled") > 0;
}

void ServicesI::CreateFacets() {
  const std::vector<std::string> filter = Properties().getPropertyAsList("Rpc.Admin.Facets");
  // An empty list means no restriction, not that no facet is wanted.
  const auto isWanted = [&](std::string_view name) { return filter.empty() || std::ranges::count(filter, name) > 0; };
  if (isWanted("Process")) facets_.emplace_back("Process", std::make_shared<ProcessI>(instance_));
  if (isWanted("Logger")) {
    // The new logger is given the present one before it takes its place in the instance; whoever
    // reads instance_.logger afterwards gets the new one.
    const auto logger = std::make_shared<LoggerAdminLoggerI>(instance_, instance_.logger);
    loggerAdmin_ = logger->getFacet();
    instance_.logger = logger;
    facets_.emplace_back("Logger", loggerAdmin_);
  }
  std::shared_ptr<PropertiesAdminI> properties;
  if (isWanted("Properties")) {
    properties = std::make_shared<PropertiesAdminI>(instance_);
    facets_.emplace_back("Properties", properties);
  }
  if (!isWanted("Metrics")) return;
  // Takes the observer from the initialization data along, since the next line replaces it in the
  // context.
  const auto observer = std::make_shared<CommunicatorObserverI>(instance_, instance_.context.observer);
  instance_.context.observer = observer;
  facets_.emplace_back("Metrics", observer->getFacet());
  // Without the "Properties" facet there is nothing to register the callback with, and the metrics
  // aren't told of changes.
  if (!properties) return;
  properties->addUpdateCallback(
      [metrics = observer->getFacet()](const auto& changes) { metrics->PropertiesChanged(changes); });
}

Rpc::ObjectPrx ServicesI::getAdmin() {
  std::shared_ptr<ObjectAdapter> adapter;
  {
    const std::lock_guard lock(adminMutex_);
    instance_.CheckAlive();
    // Later calls get a new proxy for the same identity and don't register again.
    if (adminAdapter_) return adminAdapter_->createProxy(adminIdentity_);
    if (!IsAdminEnabled() || Properties().getProperty("Rpc.Admin.Endpoints").empty()) return {};
    adapter = ObjectAdapter::create(instance_, "Rpc.Admin");
    adapter->ServeOnlyThisDevice();
    const std::string name = Properties().getProperty("Rpc.Admin.InstanceName");
    adminIdentity_ = {"admin", name.empty() ? NewName() : name};
    for (const auto& [facet, object] : facets_) adapter->addFacet(object, adminIdentity_, facet);
    adapter->activate();
    // Set last: if adding a facet or activating throws, the member stays null and no half-made
    // adapter is handed out.
    adminAdapter_ = adapter;
  }
  // The lock is released by now, because registering makes remote calls; other callers of
  // getAdmin() needn't wait for them.
  const Rpc::ObjectPrx admin = adapter->createProxy(adminIdentity_);
  RegisterProcess(admin);
  return admin;
}

// So that others find the process by way of the locator.
void ServicesI::RegisterProcess(const Rpc::ObjectPrx& admin) const {
  const std::string server = Properties().getProperty("Rpc.Admin.ServerId");
  // The cast gives null for an empty route too, so one test covers both. Without a locator or a
  // server id there is nothing to register.
  const auto locator = std::dynamic_pointer_cast<LocatorInfo>(instance_.defaultRoutes().locator);
  if (!locator || server.empty()) return;
  const auto trace = [&](std::string text) {
    if (instance_.settings.traceLocation > 0) instance_.logger->trace("Locator", text);
  };
  const std::string failed = fmt::format("couldn't register server `{}' with the locator registry:\n", server);
  try {
    const Rpc::ObjectPrx registry = locator->getLocatorRegistry();
    if (!registry) return;
    Call<Rpc::LocatorRegistry::setServerProcessProxy>(registry, {server, admin.rpc_facet("Process")});
  } catch (const Rpc::ServerNotFoundException&) {
    trace(failed + "the server is not known to the locator registry");
    // Told apart from local exceptions because the registry did answer: the id in
    // "Rpc.Admin.ServerId" is what it doesn't know.
    throw Rpc::InitializationException(fmt::format("Locator knows nothing about server `{}'", server));
  } catch (const Rpc::LocalException&) {
    trace(failed + TextOf(std::current_exception()));
    // Passed on after tracing, so getAdmin() fails, and Start() too if it made the call.
    throw;
  }
  trace(fmt::format("registered server `{}' with the locator registry", server));
}

}  // namespace

}  // namespace RpcInternal

std::unique_ptr<RpcInternal::Services> ProtocolServices(RpcInternal::Instance& instance) {
  return std::make_unique<RpcInternal::ServicesI>(instance);
}
