#pragma once
#include "rpc/encoding/Current.h"
#include "rpc/invocation/Settings.h"
#include "rpc/transport/Endpoint.h"

#include <map>
#include <memory>
#include <mutex>

namespace RpcInternal {

class Connection;
class Instance;

// What a proxy points at and how that is reached. Many proxies may share one, so it never changes.
struct Reference {
  // Batches and datagrams aren't supported, but a proxy for them can be passed on.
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
  std::string adapterId;  // instead of endpoints; calls need these
  Rpc::EndpointSelectionType endpointSelection;
  std::int32_t invocationTimeout;  // -1 for none, -2 for that of the connection
  Rpc::Context context;

  // "name -t -e 1.1:tcp -h host -p 4061". Throws what names the fault; none for an empty text.
  static std::shared_ptr<const Reference> Parse(const std::shared_ptr<Instance>& instance, std::string_view text);
  std::string ToString() const;

  // Behind the identity.
  static Reference Read(const std::shared_ptr<Instance>& instance, Rpc::Identity identity, BasicStream& stream);
  void Write(BasicStream& stream) const;

  // Those that a request can go to, in the order in which to try them.
  std::vector<Endpoint> Reachable() const;

  bool operator==(const Reference& other) const;

  // The connection that took the last request.
  class Last {
   public:
    Last() = default;
    Last(const Last&) {}  // who changes a reference begins anew
    std::shared_ptr<Connection> Get() const;
    void Set(const std::shared_ptr<Connection>& connection) const;

   private:
    mutable std::mutex mutex_;
    mutable std::weak_ptr<Connection> connection_;
  } lastConnection;
};

}  // namespace RpcInternal
