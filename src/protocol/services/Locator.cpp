#include "protocol/services/Locator.h"

#include "protocol/Services.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Util.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Invocation.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/Retry.h"
#include "rpc/invocation/TextForms.h"

#include <fmt/format.h>

namespace RpcInternal {

using Rpc::Util::identityToString;

// "adapter = ID" or "object = IDENTITY"
static std::string NameOf(const Reference& reference) {
  return reference.adapterId.empty() ? "object = " + identityToString(reference.identity)
                                     : "adapter = " + reference.adapterId;
}

LocatorInfo::LocatorInfo(Rpc::ObjectPrx locator, std::shared_ptr<LocatorTable> table, bool isBackground)
    : locator_(std::move(locator)), table_(std::move(table)), isBackground_(isBackground) {}

void LocatorInfo::getEndpoints(const Rpc::ObjectPrx& proxy, std::function<void(Found)> answer) {
  Resolve(proxy, {}, answer);
}

bool LocatorInfo::IsFresh(const LocatorTable::Entry& entry, std::int32_t timeout) const {
  return timeout < 0 || Time::currentMonotonicTimeMillis() - entry.time <= std::int64_t{timeout} * 1000;
}

// `wellKnown`: the object that is looked for by way of this adapter, if any.
void LocatorInfo::Resolve(const Rpc::ObjectPrx& proxy, const Rpc::ObjectPrx& wellKnown,
                          const std::function<void(Found)>& answer) {
  const Reference& reference = proxy.reference();
  const std::int32_t timeout = (wellKnown ? wellKnown : proxy).reference().locatorCacheTimeout;
  const bool isAdapter = !reference.IsWellKnown();
  const auto& entries = isAdapter ? table_->adapters : table_->objects;
  const auto found = timeout == 0
                         ? entries.end()
                         : entries.find(isAdapter ? reference.adapterId : identityToString(reference.identity));
  if (found == entries.end()) return Ask(proxy, wellKnown, answer);
  const LocatorTable::Entry entry = found->second;
  if (!IsFresh(entry, timeout)) {
    if (!isBackground_) return Ask(proxy, wellKnown, answer);
    Ask(proxy, wellKnown, {});
  }
  if (entry.proxy && entry.proxy.reference().IsIndirect()) return Resolve(entry.proxy, proxy, answer);
  const std::vector<Endpoint>& endpoints = entry.proxy ? entry.proxy.rpc_getEndpoints() : entry.endpoints;
  Trace("found endpoints in locator table", reference, endpoints);
  if (answer) answer({endpoints, true, nullptr});
}

void LocatorInfo::Ask(const Rpc::ObjectPrx& proxy, const Rpc::ObjectPrx& wellKnown, std::function<void(Found)> answer) {
  const Reference& reference = proxy.reference();
  const std::string key = NameOf(reference);
  if (reference.instance->settings.traceLocation > 0) {
    reference.instance->logger->trace(
        "Locator", fmt::format("searching for {} by id\n{}", reference.IsWellKnown() ? "object" : "adapter", key));
  }
  const auto [request, isNew] = requests_.try_emplace(key);
  request->second.waiting.push_back({proxy, std::move(answer)});
  if (wellKnown) request->second.wellKnown.push_back(identityToString(wellKnown.rpc_getIdentity()));
  if (!isNew) return;
  const auto ask = [&]<class Op>(typename Op::In in) {
    BeginCall<Op>(locator_, in, [self = shared_from_this(), key, proxy](CallResult result) {
      Rpc::ObjectPrx found;
      std::exception_ptr failure;
      try {
        found = EndCall<Op>(result).ret;
      } catch (...) {
        failure = std::current_exception();
      }
      self->Answered(key, proxy, found, failure);
    });
  };
  if (reference.IsWellKnown()) {
    ask.operator()<Rpc::Locator::findObjectById>({reference.identity});
  } else {
    ask.operator()<Rpc::Locator::findAdapterById>({reference.adapterId});
  }
}

// What callers hear, and whether the locator doesn't know it.
static std::pair<std::exception_ptr, bool> Classify(const std::exception_ptr& failure, const Reference& reference) {
  const auto notRegistered = [&](std::string kind, std::string id) {
    return std::pair(std::make_exception_ptr(Rpc::NotRegisteredException(std::move(kind), std::move(id), failure)),
                     true);
  };
  try {
    std::rethrow_exception(failure);
  } catch (const Rpc::AdapterNotFoundException&) {
    return notRegistered("object adapter", reference.adapterId);
  } catch (const Rpc::ObjectNotFoundException&) {
    return notRegistered("object", identityToString(reference.identity));
  } catch (...) {
    return {failure, false};
  }
}

void LocatorInfo::Answered(const std::string& key, const Rpc::ObjectPrx& asked, const Rpc::ObjectPrx& proxy,
                           const std::exception_ptr& failure) {
  const Reference& reference = asked.reference();
  const Request request = std::move(requests_.extract(key).mapped());
  const auto [heard, isUnknown] = failure ? Classify(failure, reference) : std::pair(failure, false);
  Remember(asked, proxy, isUnknown, request);
  if (heard && reference.instance->settings.traceLocation > 0) {
    const std::string text =
        isUnknown ? fmt::format("{} not found\n{}", reference.IsWellKnown() ? "object" : "adapter", key)
                  : fmt::format("couldn't contact the locator to retrieve adapter endpoints\n{}\nreason = {}", key,
                                TextOf(failure));
    reference.instance->logger->trace("Locator", text);
  }
  for (const Waiting& waiting : request.waiting) {
    if (!heard) {
      Tell(waiting, proxy);
    } else if (waiting.answer) {
      waiting.answer({{}, false, heard});
    }
  }
}

void LocatorInfo::Remember(const Rpc::ObjectPrx& asked, const Rpc::ObjectPrx& proxy, bool isUnknown,
                           const Request& request) {
  if (isDestroyed_) return;
  const bool isDirect = proxy && !proxy.reference().IsIndirect();
  // An adapter without endpoints has nobody.
  for (const std::string& identity : request.wellKnown) {
    if (!isDirect) table_->objects.erase(identity);
  }
  const Reference& reference = asked.reference();
  const std::int64_t now = Time::currentMonotonicTimeMillis();
  if (reference.IsWellKnown()) {
    const std::string identity = identityToString(reference.identity);
    if (proxy && !proxy.reference().IsWellKnown()) {
      table_->objects[identity] = {now, {}, proxy};
    } else if (isUnknown) {
      table_->objects.erase(identity);
    }
  } else if (isDirect) {
    table_->adapters[reference.adapterId] = {now, proxy.rpc_getEndpoints(), {}};
  } else if (isUnknown) {
    table_->adapters.erase(reference.adapterId);
  }
}

void LocatorInfo::Tell(const Waiting& waiting, const Rpc::ObjectPrx& proxy) {
  const Reference& reference = waiting.proxy.reference();
  std::vector<Endpoint> endpoints;
  if (proxy) {
    const Rpc::EncodingVersion theirs = proxy.rpc_getEncodingVersion(), ours = reference.encoding;
    const bool canBeUsed = !reference.IsWellKnown() || (theirs.major == ours.major && theirs.minor >= ours.minor);
    const bool isAtAdapter = proxy.reference().IsIndirect() && !proxy.reference().IsWellKnown();
    if (canBeUsed && isAtAdapter && reference.IsWellKnown()) return Resolve(proxy, waiting.proxy, waiting.answer);
    if (canBeUsed) endpoints = proxy.rpc_getEndpoints();
  }
  Trace("retrieved endpoints from locator, adding to locator table", reference, endpoints);
  if (waiting.answer) waiting.answer({std::move(endpoints), false, nullptr});
}

void LocatorInfo::clearCache(const Reference& reference) {
  const int level = reference.instance->settings.traceLocation;
  if (!reference.IsWellKnown()) {
    const auto removed = table_->adapters.extract(reference.adapterId);
    if (removed && level > 1) Trace("removed endpoints from locator table\n", reference, removed.mapped().endpoints);
    return;
  }
  const auto removed = table_->objects.extract(identityToString(reference.identity));
  if (!removed) return;
  const Reference& known = removed.mapped().proxy.reference();
  if (known.IsIndirect()) return clearCache(known);
  if (level > 1) Trace("removed endpoints from locator table", reference, known.endpoints);
}

void LocatorInfo::Trace(std::string_view message, const Reference& reference,
                        const std::vector<Endpoint>& endpoints) const {
  if (reference.instance->settings.traceLocation <= 0) return;
  const std::string name = NameOf(reference);
  std::string text;
  if (endpoints.empty()) {
    text = fmt::format("no endpoints configured for {}\n{}", reference.IsWellKnown() ? "object" : "adapter", name);
  } else {
    text = fmt::format("{}\n{}\nendpoints = ", message, name);
    for (const Endpoint& endpoint : endpoints)
      text += endpoint.ToString() + (&endpoint == &endpoints.back() ? "" : ":");
  }
  reference.instance->logger->trace("Locator", text);
}

Rpc::ObjectPrx LocatorInfo::getLocatorRegistry() {
  {
    const std::lock_guard lock(registryMutex_);
    if (registry_) return registry_;
  }
  Rpc::ObjectPrx registry = Call<Rpc::Locator::getRegistry>(locator_, {}).ret;
  if (!registry) return {};
  registry = registry.rpc_locator({}).rpc_endpointSelection(Rpc::EndpointSelectionType::Ordered);
  const std::lock_guard lock(registryMutex_);
  return registry_ = registry;
}

void LocatorInfo::destroy() {
  isDestroyed_ = true;
  table_->adapters.clear();
  table_->objects.clear();
  const std::lock_guard lock(registryMutex_);
  registry_ = {};
}

}  // namespace RpcInternal
