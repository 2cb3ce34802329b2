#include "rpc/invocation/Connecting.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/Retry.h"
#include "rpc/invocation/Services.h"

namespace RpcInternal {

using Answer = ConnectionFactory::Answer;

static void Connect(const Rpc::ObjectPrx& proxy, std::vector<Endpoint> endpoints, Answer answer) {
  const Reference& reference = proxy.reference();
  std::vector<Endpoint> reachable = reference.Reachable(std::move(endpoints));
  if (reachable.empty()) {
    return answer(nullptr, false, std::make_exception_ptr(Rpc::NoEndpointException(proxy.ToString())));
  }
  reference.instance->connections.Connect(std::move(reachable), std::move(answer),
                                          reference.endpointSelection == Rpc::EndpointSelectionType::Random);
}

// As the proxy would have its own.
static std::vector<Endpoint> Adopt(const Reference& reference, std::vector<Endpoint> endpoints) {
  for (Endpoint& endpoint : endpoints) {
    endpoint.connectionId = reference.connectionId;
    if (reference.timeout) endpoint.timeout = *reference.timeout;
  }
  return endpoints;
}

// Endpoints that the locator only remembered get a second chance: it is asked anew.
static void Locate(const Rpc::ObjectPrx& proxy, bool isSecondTry, Answer answer) {
  proxy.reference().locator->getEndpoints(proxy, [=](Route::Found found) {
    if (found.failure) return answer(nullptr, false, found.failure);
    const bool mayTryAgain = found.isCached && !isSecondTry;
    const bool hasAny = !found.endpoints.empty();
    Connect(proxy, Adopt(proxy.reference(), std::move(found.endpoints)),
            [=](std::shared_ptr<Connection> connection, bool compress, const std::exception_ptr& failure) {
              if (!failure || !hasAny) return answer(std::move(connection), compress, failure);
              const Reference& reference = proxy.reference();
              reference.locator->clearCache(reference);
              if (!mayTryAgain) return answer(nullptr, false, failure);
              if (reference.instance->settings.traceRetry > 1) {
                reference.instance->logger->trace("Retry",
                                                  "connection to cached endpoints failed\nremoving endpoints from "
                                                  "cache and trying one more time\n" +
                                                      TextOf(failure));
              }
              Locate(proxy, true, answer);
            });
  });
}

static void ConnectDirectly(const Rpc::ObjectPrx& proxy, Answer answer) {
  const Reference& reference = proxy.reference();
  const bool isLocated = reference.endpoints.empty() && reference.locator;
  isLocated ? Locate(proxy, false, std::move(answer)) : Connect(proxy, reference.endpoints, std::move(answer));
}

// The router hears of each proxy before the first request for it.
static Answer Introduce(const Rpc::ObjectPrx& proxy, Answer answer) {
  return [proxy, answer = std::move(answer)](const std::shared_ptr<Connection>& connection, bool compress,
                                             const std::exception_ptr& failure) {
    if (failure) return answer(nullptr, false, failure);
    proxy.reference().router->addProxy(
        proxy, [=](const std::exception_ptr& failure) { answer(failure ? nullptr : connection, compress, failure); });
  };
}

void GetConnection(const Rpc::ObjectPrx& proxy, Answer answer) {
  if (const auto& only = proxy.reference().only) return answer(only, only->endpoint().compress, nullptr);
  if (!proxy.reference().router) return ConnectDirectly(proxy, std::move(answer));
  proxy.reference().router->getEndpoints(proxy,
                                         [proxy, answer = Introduce(proxy, std::move(answer))](Route::Found found) {
                                           if (found.failure) return answer(nullptr, false, found.failure);
                                           if (found.endpoints.empty()) return ConnectDirectly(proxy, answer);
                                           Connect(proxy, Adopt(proxy.reference(), std::move(found.endpoints)), answer);
                                         });
}

}  // namespace RpcInternal
