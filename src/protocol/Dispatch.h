#pragma once
#include "protocol/Operation.h"
#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/Current.h"

#include <functional>

// What requests can reach. All may throw what the caller shall hear.
struct ServedObjects {
  // Empty where there is no such object.
  std::function<std::string_view(const Rpc::Identity& id)> interfaceOf;
  // Gives the results. The parameters are whole, but may lack instances.
  std::function<std::shared_ptr<const void>(const Rpc::Current& current, const ::Operation& operation,
                                            std::shared_ptr<void> in)>
      call;
  // Told of each request that failed, also where nobody waits for a reply.
  std::function<void(const Rpc::Current& current, std::exception_ptr failure)> failed = {};
  // In place of `interfaceOf`, for objects with facets. Throws Rpc::FacetNotExistException.
  std::function<std::string_view(const Rpc::Identity& id, const std::string& facet)> facetOf = {};
};

// Serves a request that is positioned behind its number, `requestId`. The reply lacks only size and compression; a
// request with the number 0 has none. Throws where it can't be read whom the request is for.
std::optional<RpcInternal::BasicStream> Dispatch(RpcInternal::BasicStream& request, std::int32_t requestId,
                                                 const ServedObjects& objects,
                                                 std::shared_ptr<RpcInternal::Connection> connection = {});
