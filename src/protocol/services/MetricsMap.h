#pragma once
#include "base/Regex.h"
#include "protocol/Metrics.h"
#include "rpc/invocation/Properties.h"

#include <functional>
#include <list>

namespace RpcMX {

// What is known of something that is counted, by attributes such as "id" or "remoteHost".
class MetricsHelper {
 public:
  virtual ~MetricsHelper() = default;
  // Throws std::out_of_range for an attribute that it doesn't have.
  std::string resolve(std::string_view attribute) const;
  // What a record counts of it from the start.
  virtual void initMetrics(Metrics& /*metrics*/) const {}

 protected:
  virtual std::optional<std::string> Find(std::string_view attribute) const = 0;
};

// What can be counted, with the records that it takes.
struct MetricsKind {
  std::string_view name;
  std::shared_ptr<Rpc::Object> (*create)();
  List<std::shared_ptr<Metrics>> InvocationMetrics::* parentMember = nullptr;  // of those within another kind
  std::span<const MetricsKind> subMaps = {};
};

// Groups of things of one kind, each with a record. Properties say what belongs in and how it is grouped.
class MetricsMap : public std::enable_shared_from_this<MetricsMap> {
 public:
  class Entry;
  struct Config;

  // Throws std::invalid_argument for an expression that is none.
  static std::shared_ptr<MetricsMap> create(const std::string& prefix, const Rpc::Properties& properties,
                                            const MetricsKind& kind);

  // What stood below the prefix: another map is needed when that changes.
  const Rpc::Properties::Values& getProperties() const;

  // The group of a thing, which joins it; none where it doesn't belong in. One that is in a group already, `previous`,
  // isn't counted twice.
  std::shared_ptr<Entry> getMatching(const MetricsHelper& helper, const std::shared_ptr<Entry>& previous = {});

  // Copies, for who looks at them.
  List<std::shared_ptr<Metrics>> getMetrics() const;
  List<MetricsFailures> getFailures() const;
  MetricsFailures getFailures(const std::string& id) const;

 private:
  explicit MetricsMap(std::shared_ptr<const Config> config) : config_(std::move(config)) {}
  std::shared_ptr<MetricsMap> createSubMap(std::string_view name) const;
  void Detached(const std::shared_ptr<Entry>& entry);

  const std::shared_ptr<const Config> config_;
  mutable std::recursive_mutex mutex_;  // guards its entries too
  std::map<std::string, std::shared_ptr<Entry>> objects_;
  std::list<std::shared_ptr<Entry>> detachedQueue_;  // the oldest first
};

// One group. Whoever is counted in it may keep it longer than its map does, and then counts nothing any more.
class MetricsMap::Entry : public std::enable_shared_from_this<Entry> {
 public:
  Entry(std::weak_ptr<MetricsMap> map, std::shared_ptr<Metrics> object)
      : map_(std::move(map)), object_(std::move(object)) {}

  void attach(const MetricsHelper& helper);
  void detach(std::int64_t lifetime);  // microseconds
  void failed(std::string_view exceptionName);
  void execute(const std::function<void(Metrics&)>& update);
  // The group of something that belongs to a thing of this group.
  std::shared_ptr<Entry> getMatching(std::string_view subMap, const MetricsHelper& helper);

  std::shared_ptr<MetricsMap> getMap() const { return map_.lock(); }
  const std::string& getId() const { return object_->id; }
  bool isDetached() const { return object_->current == 0; }
  std::shared_ptr<Metrics> clone() const;
  const std::map<std::string, std::int32_t>& failures() const { return failures_; }

 private:
  const std::weak_ptr<MetricsMap> map_;
  const std::shared_ptr<Metrics> object_;
  std::map<std::string, std::int32_t> failures_;  // by exception
  std::map<std::string, std::shared_ptr<MetricsMap>, std::less<>> subMaps_;
};

}  // namespace RpcMX
