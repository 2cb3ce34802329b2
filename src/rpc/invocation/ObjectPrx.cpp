#include "rpc/invocation/ObjectPrx.h"

#include "rpc/encoding/StringUtil.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Services.h"

#include <fmt/format.h>

namespace Rpc {

const RpcInternal::Reference& ObjectPrx::reference() const {
  if (!reference_) throw std::logic_error("This proxy leads to no object.");
  return *reference_;
}

// The same proxy where that changes nothing, so that it keeps its connection.
template <class Change>
ObjectPrx ObjectPrx::With(const Change& change) const {
  auto changed = std::make_shared<RpcInternal::Reference>(reference());
  change(*changed);
  return *changed == *reference_ ? *this : ObjectPrx(std::move(changed));
}

static void Check(bool isAllowed, std::string_view operation, std::int32_t value) {
  if (!isAllowed) throw ArgumentError(fmt::format("invalid value passed to {}: {}", operation, value));
}

ObjectPrx ObjectPrx::rpc_context(Context context) const {
  return With([&](auto& reference) { reference.context = std::move(context); });
}
ObjectPrx ObjectPrx::rpc_facet(std::string_view facet) const {
  return With([&](auto& reference) { reference.facet = facet; });
}
ObjectPrx ObjectPrx::rpc_twoway() const {
  return With([](auto& reference) { reference.mode = RpcInternal::Reference::ModeTwoway; });
}
ObjectPrx ObjectPrx::rpc_encodingVersion(EncodingVersion encoding) const {
  return With([&](auto& reference) { reference.encoding = encoding; });
}
ObjectPrx ObjectPrx::rpc_endpointSelection(EndpointSelectionType selection) const {
  return With([&](auto& reference) { reference.endpointSelection = selection; });
}
ObjectPrx ObjectPrx::rpc_invocationTimeout(std::int32_t timeout) const {
  Check(timeout > 0 || timeout == -1 || timeout == -2, "rpc_invocationTimeout", timeout);
  return With([&](auto& reference) { reference.invocationTimeout = timeout; });
}
ObjectPrx ObjectPrx::rpc_timeout(std::int32_t timeout) const {
  Check(timeout > 0 || timeout == -1, "rpc_timeout", timeout);
  return With([&](auto& reference) {
    for (auto& endpoint : reference.endpoints) endpoint.timeout = timeout;
    if (reference.IsIndirect()) reference.timeout = timeout;
  });
}
ObjectPrx ObjectPrx::rpc_locator(const ObjectPrx& locator) const {
  return With([&](auto& reference) {
    reference.locator = locator ? reference.instance->services().getLocator(locator) : nullptr;
  });
}
ObjectPrx ObjectPrx::rpc_router(const ObjectPrx& router) const {
  return With(
      [&](auto& reference) { reference.router = router ? reference.instance->services().getRouter(router) : nullptr; });
}
ObjectPrx ObjectPrx::rpc_locatorCacheTimeout(std::int32_t timeout) const {
  Check(timeout >= -1, "rpc_locatorCacheTimeout", timeout);
  return With([&](auto& reference) { reference.locatorCacheTimeout = timeout; });
}
ObjectPrx ObjectPrx::rpc_fixed(const std::shared_ptr<RpcInternal::Connection>& connection) const {
  return With([&](auto& reference) { reference.only = connection; });
}

ObjectPrx ObjectPrx::rpc_connectionId(std::string_view id) const {
  return With([&](auto& reference) {
    for (auto& endpoint : reference.endpoints) endpoint.connectionId = id;
    if (reference.IsIndirect()) reference.connectionId = id;
  });
}

bool ObjectPrx::operator==(const ObjectPrx& other) const {
  if (!reference_ || !other.reference_) return reference_ == other.reference_;
  return *reference_ == *other.reference_;
}

}  // namespace Rpc
