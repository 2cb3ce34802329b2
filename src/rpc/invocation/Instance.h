#pragma once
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

  const std::shared_ptr<Rpc::Logger> logger;
  const Settings settings;
  const Endpoint endpointDefaults;  // what texts of endpoints may leave out

 private:
  class Context : public StreamContext {
   public:
    Context(const Instance& instance, const ClassRegistry& classes);
    void Sliced(std::string_view kind, std::string_view typeId) override;

   private:
    const Instance& instance_;
    std::mutex mutex_;
    std::set<std::string, std::less<>> traced_;
  };

  const ClassRegistry classes_;
  std::atomic<bool> isDestroyed_ = false;

 public:
  Context context;
  ConnectionFactory connections;
};

}  // namespace RpcInternal
