#include "protocol/services/MetricsAdmin.h"

#include "protocol/Services.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/encoding/Util.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Logger.h"

#include <fmt/format.h>

namespace RpcMX {

static constexpr std::string_view kPrefix = "RpcMX.Metrics.";

MetricsAdminI::MetricsAdminI(RpcInternal::Instance& instance, std::span<const MetricsKind> kinds,
                             std::function<void()> updated)
    : ObjectImpl(MetricsAdmin::getMetricsView::info.interfaceId),
      instance_(instance),
      kinds_(kinds),
      updated_(std::move(updated)) {
  using namespace MetricsAdmin;
  On<getMetricsViewNames>([this](const auto&, const Rpc::Current&) {
    const std::lock_guard lock(mutex_);
    getMetricsViewNames::Out out{disabledViews_, {}};
    for (const auto& [name, view] : views_) out.ret.Items().push_back(name);
    return out;
  });
  On<enableMetricsView>([this](const auto& in, const Rpc::Current&) { Enable(in.name, true); });
  On<disableMetricsView>([this](const auto& in, const Rpc::Current&) { Enable(in.name, false); });
  On<getMetricsView>([this](const getMetricsView::In& in, const Rpc::Current&) {
    const std::lock_guard lock(mutex_);
    const View* const view = FindView(in.view);
    getMetricsView::Out out{RpcInternal::Time::currentMonotonicTimeMillis(), {}};
    if (!view) return out;
    for (const auto& [kind, map] : *view) out.ret.Items()[kind] = map->getMetrics();
    return out;
  });
  On<getMapMetricsFailures>([this](const getMapMetricsFailures::In& in, const Rpc::Current&) {
    const std::lock_guard lock(mutex_);
    const auto map = FindMap(in.view, in.map);
    return getMapMetricsFailures::Out{map ? map->getFailures() : List<MetricsFailures>()};
  });
  On<getMetricsFailures>([this](const getMetricsFailures::In& in, const Rpc::Current&) {
    const std::lock_guard lock(mutex_);
    const auto map = FindMap(in.view, in.map);
    return getMetricsFailures::Out{map ? map->getFailures(in.id) : MetricsFailures()};
  });
}

// Null for one that is disabled.
const MetricsAdminI::View* MetricsAdminI::FindView(const std::string& name) const {
  const auto view = views_.find(name);
  if (view != views_.end()) return &view->second;
  if (std::ranges::count(disabledViews_, name) == 0) throw UnknownMetricsView();
  return nullptr;
}

std::shared_ptr<MetricsMap> MetricsAdminI::FindMap(const std::string& name, const std::string& kind) const {
  const View* const view = FindView(name);
  if (!view) return {};
  const auto map = view->find(kind);
  return map == view->end() ? nullptr : map->second;
}

void MetricsAdminI::Enable(const std::string& name, bool isEnabled) {
  {
    const std::lock_guard lock(mutex_);
    FindView(name);
    instance_.properties.setProperty(fmt::format("{}{}.Disabled", kPrefix, name), isEnabled ? "0" : "1");
  }
  updateViews();
}

std::vector<std::shared_ptr<MetricsMap>> MetricsAdminI::getMaps(std::string_view kind) const {
  const std::lock_guard lock(mutex_);
  std::vector<std::shared_ptr<MetricsMap>> maps;
  for (const auto& [name, view] : views_) {
    if (const auto map = view.find(kind); map != view.end()) maps.push_back(map->second);
  }
  return maps;
}

void MetricsAdminI::updateViews() {
  bool hasChanged = false;
  {
    const std::lock_guard lock(mutex_);
    std::map<std::string, View> views;
    disabledViews_.clear();
    for (const auto& [key, value] : instance_.properties.getPropertiesForPrefix(kPrefix)) {
      const std::string rest = key.substr(kPrefix.size());
      const std::string name = rest.substr(0, rest.find('.', 1));
      if (views.contains(name) || std::ranges::count(disabledViews_, name) > 0) continue;
      const std::string prefix = fmt::format("{}{}.", kPrefix, name);
      WarnOfUnknown(prefix);
      if (instance_.properties.getPropertyAsInt(prefix + "Disabled") > 0) {
        disabledViews_.push_back(name);
        continue;
      }
      View& view = views[name];
      if (const auto known = views_.find(name); known != views_.end()) view = known->second;  // maps that fit stay
      for (const MetricsKind& kind : kinds_) hasChanged |= UpdateMap(prefix, kind, view);
    }
    hasChanged |= std::ranges::any_of(views_, [&](const auto& view) { return !views.contains(view.first); });
    views_.swap(views);
  }
  if (hasChanged) updated_();
}

// Whether that changed anything.
bool MetricsAdminI::UpdateMap(const std::string& viewPrefix, const MetricsKind& kind, View& view) const {
  const Rpc::Properties& properties = instance_.properties;
  const std::string mapsPrefix = viewPrefix + "Map.";
  const bool areNamed = !properties.getPropertiesForPrefix(mapsPrefix).empty();
  const std::string prefix = areNamed ? fmt::format("{}{}.", mapsPrefix, kind.name) : viewPrefix;
  const auto own = properties.getPropertiesForPrefix(prefix);
  const auto known = view.find(kind.name);
  const bool isWanted = !own.empty() && properties.getPropertyAsInt(prefix + "Disabled") <= 0;
  if (!isWanted) return known != view.end() && (view.erase(known), true);
  if (known != view.end() && known->second->getProperties() == own) return false;
  if (areNamed) {
    WarnOfUnknown(prefix);
    for (const MetricsKind& below : kind.subMaps) WarnOfUnknown(fmt::format("{}Map.{}.", prefix, below.name));
  }
  try {
    view.insert_or_assign(std::string(kind.name), MetricsMap::create(prefix, properties, kind));
  } catch (const std::exception& error) {
    instance_.logger->warning(fmt::format("unexpected exception while creating metrics map:\n{}", error.what()));
    if (known != view.end()) view.erase(known);
  }
  return true;
}

void MetricsAdminI::WarnOfUnknown(const std::string& prefix) const {
  constexpr std::string_view kSuffixes[] = {"Disabled", "GroupBy", "Accept.*", "Reject.*", "RetainDetached", "Map.*"};
  if (instance_.properties.getPropertyAsIntWithDefault("Rpc.Warn.UnknownProperties", 1) <= 0) return;
  std::string unknown;
  for (const auto& [key, value] : instance_.properties.getPropertiesForPrefix(prefix)) {
    const std::string_view suffix = std::string_view(key).substr(prefix.size());
    const auto isIt = [&](auto known) { return RpcUtilInternal::StringUtil::match(suffix, known, false); };
    if (std::ranges::none_of(kSuffixes, isIt)) unknown += "\n    " + key;
  }
  if (unknown.empty()) return;
  instance_.logger->warning(
      fmt::format("found unknown RpcMX properties for `{}':{}", prefix.substr(0, prefix.size() - 1), unknown));
}

void MetricsAdminI::PropertiesChanged(const std::map<std::string, std::string>& changes) {
  if (std::ranges::none_of(changes, [](const auto& change) { return change.first.starts_with("RpcMX."); })) return;
  try {
    updateViews();
  } catch (const std::exception& error) {
    instance_.logger->warning(
        fmt::format("unexpected exception while updating metrics view configuration:\n{}", error.what()));
  }
}

}  // namespace RpcMX
