#pragma once
#include "rpc/encoding/Current.h"
#include "rpc/invocation/Settings.h"
#include "rpc/transport/Endpoint.h"

#include <map>
#include <memory>
#include <mutex>
#include <optional>

namespace RpcInternal {

class BatchRequestQueue;
class Connection;
class Instance;
class Route;

// What a proxy points at and how that is reached. Many proxies may share one, so it never changes.
struct Reference {
  enum Mode : std::uint8_t { ModeTwoway, ModeOneway, ModeBatchOneway, ModeDatagram, ModeBatchDatagram };

  // With the instance's defaults.
  explicit Reference(std::shared_ptr<Instance> instance);

  std::shared_ptr<Instance> instance;
  Rpc::Identity identity;
  std::string facet;
  Mode mode = ModeTwoway;
  bool secure = false;
  Rpc::ProtocolVersion protocol = Rpc::Util::currentProtocol;
  Rpc::EncodingVersion encoding;
  std::vector<Endpoint> endpoints;
  std::string adapterId;  // instead of endpoints: a locator knows where it is
  Rpc::EndpointSelectionType endpointSelection;
  std::int32_t invocationTimeout;  // -1 for none, -2 for that of the connection
  Rpc::Context context;
  bool collocationOptimized;               // objects of this process are called directly
  std::int32_t locatorCacheTimeout;        // seconds; -1 for ever
  std::shared_ptr<Route> locator, router;  // mostly none
  // For endpoints that others find.
  std::string connectionId{};
  std::optional<std::int32_t> timeout{};
  std::shared_ptr<Connection> only{};  // no other one may take its requests

  // "name -t -e 1.1:tcp -h host -p 4061". Throws what names the fault; none for an empty text.
  static std::shared_ptr<const Reference> Parse(const std::shared_ptr<Instance>& instance, std::string_view text);
  // What that property says, with those below it: NAME.Locator, .Router, .CollocationOptimized, .EndpointSelection,
  // .LocatorCacheTimeout, .InvocationTimeout, .Context.KEY.
  static std::shared_ptr<const Reference> FromProperty(const std::shared_ptr<Instance>& instance,
                                                       std::string_view name);
  std::string ToString() const;

  // Behind the identity.
  static Reference Read(const std::shared_ptr<Instance>& instance, Rpc::Identity identity, BasicStream& stream);
  void Write(BasicStream& stream) const;

  bool IsBatch() const { return mode == ModeBatchOneway || mode == ModeBatchDatagram; }
  bool IsIndirect() const { return endpoints.empty(); }
  bool IsWellKnown() const { return IsIndirect() && adapterId.empty(); }  // by its identity alone

  // Those that a request can go to, in the order in which to try them.
  std::vector<Endpoint> Reachable(std::vector<Endpoint> from) const;

  bool operator==(const Reference& other) const;

  // What goes on by way of it: the connection that took the last request, and those that wait for their batch.
  class Live {
   public:
    Live() = default;
    Live(const Live&) {}  // who changes a reference begins anew
    std::shared_ptr<Connection> GetConnection() const;
    void SetConnection(const std::shared_ptr<Connection>& connection) const;
    BatchRequestQueue& Batch() const;

   private:
    mutable std::mutex mutex_;
    mutable std::weak_ptr<Connection> connection_;
    mutable std::shared_ptr<BatchRequestQueue> batch_;  // made for the first request
  } live;
};

}  // namespace RpcInternal
