#pragma once
#include "protocol/ObjectAdapter.h"
#include "protocol/services/MetricsMap.h"

namespace RpcMX {

// The views that properties describe, "RpcMX.Metrics.VIEW.GroupBy" and the like: each counts the same things by groups
// of its own.
class MetricsAdminI : public ObjectImpl {
 public:
  // `updated` is told when the maps of some kinds have changed.
  MetricsAdminI(RpcInternal::Instance& instance, std::span<const MetricsKind> kinds, std::function<void()> updated);

  std::vector<std::shared_ptr<MetricsMap>> getMaps(std::string_view kind) const;  // of all views
  void updateViews();
  void PropertiesChanged(const std::map<std::string, std::string>& changes);

 private:
  using View = std::map<std::string, std::shared_ptr<MetricsMap>, std::less<>>;  // by kind

  bool UpdateMap(const std::string& viewPrefix, const MetricsKind& kind, View& view) const;
  void WarnOfUnknown(const std::string& prefix) const;
  const View* FindView(const std::string& name) const;
  std::shared_ptr<MetricsMap> FindMap(const std::string& name, const std::string& kind) const;
  void Enable(const std::string& name, bool isEnabled);

  RpcInternal::Instance& instance_;
  const std::span<const MetricsKind> kinds_;
  const std::function<void()> updated_;
  mutable std::mutex mutex_;  // guards what follows
  std::map<std::string, View> views_;
  std::vector<std::string> disabledViews_;
};

}  // namespace RpcMX
