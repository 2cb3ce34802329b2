#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/PropertyNames.h"
#include "rpc/invocation/Reference.h"
#include "rpc/invocation/Services.h"

#include <fmt/format.h>

namespace RpcInternal {

namespace {

constexpr std::string_view kSuffixes[] = {
    "EndpointSelection", "ConnectionCached", "PreferSecure", "LocatorCacheTimeout",
    "InvocationTimeout", "Locator",          "Router",       "CollocationOptimized"};

// Reads what stands below a proxy's property into its reference.
class Reader {
 public:
  Reader(Reference& reference, std::string_view name)
      : reference_(reference), instance_(*reference.instance), name_(name) {}

  void Read() {
    WarnOfUnknown();
    if (const auto locator = Proxy(".Locator")) reference_.locator = instance_.services().getLocator(locator);
    ReadRouter();
    reference_.collocationOptimized = Number(".CollocationOptimized", reference_.collocationOptimized) > 0;
    if (const std::string text = Text(".EndpointSelection"); !text.empty()) {
      reference_.endpointSelection = ReadSelection(text);
    }
    ReadTimeout(".LocatorCacheTimeout", reference_.locatorCacheTimeout, 0);
    ReadTimeout(".InvocationTimeout", reference_.invocationTimeout, 1);
    const std::string prefix = name_ + ".Context.";
    for (const auto& [key, value] : instance_.properties.getPropertiesForPrefix(prefix)) {
      reference_.context[key.substr(prefix.size())] = value;
    }
  }

 private:
  std::string Text(std::string_view suffix) const { return instance_.properties.getProperty(name_ + suffix.data()); }
  std::int32_t Number(std::string_view suffix, std::int32_t fallback) const {
    return instance_.properties.getPropertyAsIntWithDefault(name_ + suffix.data(), fallback);
  }
  Rpc::ObjectPrx Proxy(std::string_view suffix) const {
    return Rpc::ObjectPrx(Reference::FromProperty(reference_.instance, name_ + suffix.data()));
  }

  void ReadRouter() {
    const std::string text = Text(".Router");
    if (text.empty()) return;
    if (name_.ends_with(".Router")) {
      return instance_.logger->warning(
          fmt::format("`{}.Router={}': cannot set a router on a router; setting ignored", name_, text));
    }
    reference_.router = instance_.services().getRouter(Proxy(".Router"));
  }

  // -1 is none; other values are at least `lowest`.
  void ReadTimeout(std::string_view suffix, std::int32_t& timeout, std::int32_t lowest) const {
    const std::string text = Text(suffix);
    if (text.empty()) return;
    timeout = Number(suffix, timeout);
    if (timeout == -1 || timeout >= lowest) return;
    timeout = -1;
    instance_.logger->warning(fmt::format("invalid value for {}{} `{}': defaulting to -1", name_, suffix, text));
  }

  // Names of the run time's own scopes were checked when they were set.
  void WarnOfUnknown() const {
    if (!PropertyNames::ScopeOf(name_ + '.').empty()) return;
    if (instance_.properties.getPropertyAsIntWithDefault("Rpc.Warn.UnknownProperties", 1) <= 0) return;
    std::string unknown;
    const std::string prefix = name_ + '.';
    for (const auto& [key, value] : instance_.properties.getPropertiesForPrefix(prefix)) {
      const std::string_view suffix = std::string_view(key).substr(prefix.size());
      if (suffix.starts_with("Context.") || std::ranges::count(kSuffixes, suffix) > 0) continue;
      unknown += "\n    " + key;
    }
    if (unknown.empty()) return;
    instance_.logger->warning(fmt::format("found unknown properties for proxy '{}':{}", name_, unknown));
  }

  Reference& reference_;
  Instance& instance_;
  const std::string name_;
};

}  // namespace

std::shared_ptr<const Reference> Reference::FromProperty(const std::shared_ptr<Instance>& instance,
                                                         std::string_view name) {
  const auto parsed = Parse(instance, instance->properties.getProperty(name));
  if (!parsed) return {};
  const auto reference = std::make_shared<Reference>(*parsed);
  Reader(*reference, name).Read();
  return reference;
}

}  // namespace RpcInternal
