#pragma once
#include "rpc/encoding/StreamContext.h"
#include "rpc/invocation/Reference.h"

namespace Rpc {

// Leads to an object of a server, whatever its interface, or to none. A proxy never changes: the operations that take
// a value give another one. Copies are cheap and may be used on any thread.
class ObjectPrx {
 public:
  ObjectPrx() = default;
  explicit ObjectPrx(std::shared_ptr<const RpcInternal::Reference> reference) : reference_(std::move(reference)) {}
  explicit operator bool() const { return reference_ != nullptr; }

  const Identity& rpc_getIdentity() const { return reference().identity; }
  const std::vector<RpcInternal::Endpoint>& rpc_getEndpoints() const { return reference().endpoints; }
  const Context& rpc_getContext() const { return reference().context; }
  std::int32_t rpc_getInvocationTimeout() const { return reference().invocationTimeout; }
  EncodingVersion rpc_getEncodingVersion() const { return reference().encoding; }
  bool rpc_isTwoway() const { return reference().mode == RpcInternal::Reference::ModeTwoway; }
  // The connection that took the last call over this proxy or a copy of it, if it still exists.
  std::shared_ptr<RpcInternal::Connection> rpc_getCachedConnection() const { return reference().live.GetConnection(); }

  ObjectPrx rpc_context(Context context) const;
  ObjectPrx rpc_facet(std::string_view facet) const;
  ObjectPrx rpc_twoway() const;
  ObjectPrx rpc_encodingVersion(EncodingVersion encoding) const;
  ObjectPrx rpc_endpointSelection(EndpointSelectionType selection) const;
  // Milliseconds for a whole call; -1 for none, -2 for that of the connection.
  ObjectPrx rpc_invocationTimeout(std::int32_t timeout) const;
  // Milliseconds for the connection; -1 for none.
  ObjectPrx rpc_timeout(std::int32_t timeout) const;
  // Who is asked where the object is, or through whom it is reached; none for nobody.
  ObjectPrx rpc_locator(const ObjectPrx& locator) const;
  ObjectPrx rpc_router(const ObjectPrx& router) const;
  // Seconds for which the locator's answer is good; -1 for ever, 0 not at all.
  ObjectPrx rpc_locatorCacheTimeout(std::int32_t timeout) const;
  // Proxies with different ids never share a connection.
  ObjectPrx rpc_connectionId(std::string_view id) const;
  // Its requests go over that connection or fail: none makes a new one.
  ObjectPrx rpc_fixed(const std::shared_ptr<RpcInternal::Connection>& connection) const;

  std::string ToString() const { return reference_ ? reference_->ToString() : ""; }
  bool operator==(const ObjectPrx& other) const;

  // Throws where there is none.
  const RpcInternal::Reference& reference() const;

 private:
  template <class Change>
  ObjectPrx With(const Change& change) const;

  std::shared_ptr<const RpcInternal::Reference> reference_;
};

}  // namespace Rpc

template <>
struct TypeFor<Rpc::ObjectPrx> {
  static constexpr InstanceAccess access{[](const void* proxy) -> const void* {
                                           const auto& known = *static_cast<const Rpc::ObjectPrx*>(proxy);
                                           return known ? &known.reference() : nullptr;
                                         },
                                         [](const void* from, void* to) {
                                           *static_cast<Rpc::ObjectPrx*>(to) =
                                               *static_cast<const Rpc::ObjectPrx*>(from);
                                         }};
  static constexpr Type type{
      .name = RpcInternal::proxyTypeName, .kind = Kind::Instance, .size = sizeof(Rpc::ObjectPrx), .instance = &access};
};
