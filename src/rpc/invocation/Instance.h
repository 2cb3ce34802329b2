#pragma once
#include "rpc/invocation/ImplicitContext.h"
#include "rpc/invocation/Properties.h"
#include "rpc/invocation/Settings.h"
#include "rpc/transport/ConnectionFactory.h"

#include <atomic>
#include <mutex>
#include <set>

namespace RpcInternal {

// What a communicator and its proxies share. It lasts as long as any of them, or a call, but destroyed it only prints.
class Instance {
 public:
  Instance(const Rpc::Properties& properties, std::shared_ptr<Rpc::Logger> logger,
           std::span<const Rpc::ObjectClass* const> classes);

  void destroy();
  void CheckAlive() const;  // throws Rpc::CommunicatorDestroyedException

  Rpc::Properties properties;
  const std::shared_ptr<Rpc::Logger> logger;
  const Settings settings;
  const Endpoint endpointDefaults;                         // what texts of endpoints may leave out
  const std::unique_ptr<ImplicitContext> implicitContext;  // mostly none

 private:
  class Context : public StreamContext {
   public:
    Context(const Instance& instance, const ClassRegistry& classes);
    void Sliced(std::string_view kind, std::string_view typeId) override;
    void UnknownCompactId(std::int32_t compactId) override;

   private:
    bool IsNew(std::string_view id);  // each is told once

    const Instance& instance_;
    std::mutex mutex_;
    std::set<std::string, std::less<>> told_;
  };

  const ClassRegistry classes_;
  std::atomic<bool> isDestroyed_ = false;

 public:
  Context context;
  ConnectionFactory connections;
};

}  // namespace RpcInternal
