#pragma once
#include "rpc/invocation/BatchRequestQueue.h"
#include "rpc/invocation/ImplicitContext.h"
#include "rpc/invocation/Properties.h"
#include "rpc/invocation/Settings.h"
#include "rpc/transport/ConnectionFactory.h"

#include <atomic>
#include <mutex>
#include <set>

namespace RpcInternal {

class Instance;
class LocalObjects;
struct Reference;
class Route;
class Services;
using MakeServices = std::unique_ptr<Services> (*)(Instance& instance);

// What a communicator and its proxies share. It lasts as long as any of them, or a call, but destroyed it only prints.
class Instance : public std::enable_shared_from_this<Instance> {
 public:
  Instance(const Rpc::Properties& properties, std::shared_ptr<Rpc::Logger> logger,
           std::span<const Rpc::ObjectClass* const> classes, MakeServices makeServices,
           Rpc::BatchRequestInterceptor batchRequestInterceptor);
  ~Instance();

  // What properties ask for beyond calls. Throws what ends the communicator's start.
  void finishSetup();
  void destroy();
  void CheckAlive() const;  // throws Rpc::CommunicatorDestroyedException

  Services& services();  // made with the first use
  // How new proxies reach their objects where they don't say it. Both are none as a rule, and after the end.
  struct Routes {
    std::shared_ptr<Route> locator, router;
  };
  Routes defaultRoutes() const;
  void SetDefaultRoutes(Routes routes);
  // Objects of this process that calls may reach directly, until they end.
  void Add(std::weak_ptr<LocalObjects> objects);
  std::vector<std::shared_ptr<LocalObjects>> AllLocal() const;
  void shutdown();  // nobody reaches them any more
  std::shared_ptr<LocalObjects> FindLocal(const Reference& reference) const;
  std::int32_t NextLocalRequestId() { return static_cast<std::int32_t>(localRequests_++ % 0x7FFF'FFFF) + 1; }

  Rpc::Properties properties;
  std::shared_ptr<Rpc::Logger> logger;  // changes only in `finishSetup`
  const Settings settings;
  const Endpoint endpointDefaults;                         // what texts of endpoints may leave out
  const std::unique_ptr<ImplicitContext> implicitContext;  // mostly none
  const Rpc::BatchRequestInterceptor batchRequestInterceptor;

 private:
  class Context : public StreamContext {
   public:
    Context(Instance& instance, const ClassRegistry& classes);
    void writeProxy(BasicStream& stream, const void* proxy) override;
    void readProxy(BasicStream& stream, void* proxy) override;
    void Sliced(std::string_view kind, std::string_view typeId) override;
    void UnknownCompactId(std::int32_t compactId) override;

   private:
    bool IsNew(std::string_view id);  // each is told once

    Instance& instance_;
    std::mutex mutex_;
    std::set<std::string, std::less<>> told_;
  };

  const ClassRegistry classes_;
  std::atomic<bool> isDestroyed_ = false;
  const MakeServices makeServices_;
  std::once_flag servicesMade_;
  std::unique_ptr<Services> services_;
  mutable std::mutex mutex_;  // guards what follows; the flags save looking into what is mostly empty
  std::atomic<bool> hasRoutes_ = false, hasLocal_ = false;
  Routes routes_;
  std::vector<std::weak_ptr<LocalObjects>> local_;
  std::atomic<std::uint32_t> localRequests_ = 0;

 public:
  Context context;
  ConnectionFactory connections;
};

}  // namespace RpcInternal
