/*
 * Remembers a router's client endpoints and the identities it was told of, so that the router is
 * asked only for what isn't known yet. Answers come through callbacks, at once from memory or
 * after a remote call. Nothing is locked: all of it depends on running on one thread.
 */
#include "protocol/services/Router.h"

#include "protocol/Services.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Invocation.h"
#include "rpc/invocation/TextForms.h"

namespace RpcInternal {

using Rpc::Util::identityToString;

void RouterInfo::getEndpoints(const Rpc::ObjectPrx& /*proxy*/, std::function<void(Found)> answer) {
  // The second value tells an answer from memory (true) from one just fetched (false).
  if (clientEndpoints_) return answer({*clientEndpoints_, true, nullptr});
  BeginCall<Rpc::Router::getClientProxy>(
      router_, {}, [self = shared_from_this(), answer = std::move(answer)](CallResult result) {
        try {
          const Rpc::ObjectPrx client = EndCall<Rpc::Router::getClientProxy>(result).ret;
          // With the time that the router's own connection has.
          const int timeout = result.connection() ? result.connection()->endpoint().timeout : -1;
          // Of several calls under way the first reply counts. The test also keeps a late reply
          // from replacing the empty list that destroy() leaves.
          if (!self->clientEndpoints_) {
            self->clientEndpoints_ = client ? client.rpc_timeout(timeout > 0 ? timeout : -1).rpc_getEndpoints()
                                            : self->router_.rpc_getEndpoints();
          }
        } catch (...) {
          return answer({{}, false, std::current_exception()});
        }
        // Outside the try block, so that an exception from the callback itself doesn't lead to a
        // second answer.
        answer({*self->clientEndpoints_, false, nullptr});
      });
}

void RouterInfo::addProxy(const Rpc::ObjectPrx& proxy, std::function<void(std::exception_ptr)> answer) {
  const std::string identity = identityToString(proxy.rpc_getIdentity());
  if (identities_.contains(identity)) return answer(nullptr);
  BeginCall<Rpc::Router::addProxies>(
      router_, {{proxy}}, [self = shared_from_this(), identity, answer = std::move(answer)](CallResult result) {
        try {
          std::vector<std::string> evicted;
          for (const Rpc::ObjectPrx& each : EndCall<Rpc::Router::addProxies>(result).ret) {
            evicted.push_back(identityToString(each.rpc_getIdentity()));
          }
          self->Added(identity, evicted);
        } catch (...) {
          return answer(std::current_exception());
        }
        answer(nullptr);
      });
}

// Replies can arrive in another order than the router worked in. Say it adds A, then adds B and
// evicts A, but B's reply comes first: A isn't in identities_ yet and is noted as evicted. A's own
// reply then uses up that note instead of inserting A, and the next addProxy() for A asks the
// router again. Erasing by iterator removes one note, not all equal ones.
void RouterInfo::Added(const std::string& identity, const std::vector<std::string>& evicted) {
  const auto early = evictedIdentities_.find(identity);
  if (early != evictedIdentities_.end()) {
    evictedIdentities_.erase(early);
  } else {
    identities_.insert(identity);
  }
  for (const std::string& each : evicted) {
    if (identities_.erase(each) == 0) evictedIdentities_.insert(each);
  }
}

void RouterInfo::clearCache(const Reference& reference) { identities_.erase(identityToString(reference.identity)); }

void RouterInfo::destroy() {
  // An empty list, not none: getEndpoints() then answers at once without endpoints instead of
  // calling the router.
  clientEndpoints_.emplace();
  identities_.clear();
}

}  // namespace RpcInternal
