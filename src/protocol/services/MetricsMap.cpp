#include "protocol/services/MetricsMap.h"

#include "rpc/encoding/StringUtil.h"
#include "rpc/invocation/Logger.h"

#include <fmt/format.h>
#include <utility>

namespace RpcMX {

std::string MetricsHelper::resolve(std::string_view attribute) const {
  if (auto value = Find(attribute)) return std::move(*value);
  if (attribute.empty() || attribute == "none") return {};
  throw std::out_of_range(std::string(attribute));
}

struct MetricsMap::Config {
  using Rules = std::map<std::string, Regex>;

  Config(const std::string& prefix, const Rpc::Properties& properties, const MetricsKind& kind);
  void ReadGroupBy(std::string_view expression);
  void ReadSubMaps(const std::string& prefix, const Rpc::Properties& properties);
  bool Accepts(const MetricsHelper& helper) const;
  std::optional<std::string> KeyOf(const MetricsHelper& helper) const;

  const MetricsKind& kind;
  const Rpc::Properties::Values properties;
  const int retain;  // groups that nobody is in any more; 0 keeps all of them
  mutable std::mutex rulesMutex;
  Rules accept, reject;
  std::vector<std::string> attributes, separators;
  std::map<std::string, std::shared_ptr<const Config>, std::less<>> subMaps;
};

static MetricsMap::Config::Rules ReadRules(const std::string& prefix, const Rpc::Properties& properties) {
  MetricsMap::Config::Rules rules;
  for (const auto& [key, value] : properties.getPropertiesForPrefix(prefix)) {
    rules.emplace(key.substr(prefix.size()), Regex(value));
  }
  return rules;
}

MetricsMap::Config::Config(const std::string& prefix, const Rpc::Properties& all, const MetricsKind& kind)
    : kind(kind),
      properties(all.getPropertiesForPrefix(prefix)),
      retain(all.getPropertyAsIntWithDefault(prefix + "RetainDetached", 10)),
      accept(ReadRules(prefix + "Accept.", all)),
      reject(ReadRules(prefix + "Reject.", all)) {
  ReadGroupBy(all.getPropertyWithDefault(prefix + "GroupBy", "id"));
  ReadSubMaps(prefix, all);
}

// "remoteHost:remotePort": names of attributes, and what stands between them.
void MetricsMap::Config::ReadGroupBy(std::string_view expression) {
  const auto isAlphanumeric = [](unsigned char c) { return std::isalnum(c) != 0; };
  if (expression.empty()) return;
  bool isAttribute = isAlphanumeric(static_cast<unsigned char>(expression.front()));
  if (!isAttribute) attributes.emplace_back();
  std::string token;
  for (const char character : expression) {
    const bool isName = isAlphanumeric(static_cast<unsigned char>(character)) || character == '.';
    if (isName != isAttribute) {
      (isAttribute ? attributes : separators).push_back(std::exchange(token, {}));
      isAttribute = isName;
    }
    token += character;
  }
  (isAttribute ? attributes : separators).push_back(token);
}

// Those that are named, or all of them with the configuration of this map.
void MetricsMap::Config::ReadSubMaps(const std::string& prefix, const Rpc::Properties& all) {
  const std::string subMapsPrefix = prefix + "Map.";
  const bool areNamed = !all.getPropertiesForPrefix(subMapsPrefix).empty();
  for (const MetricsKind& subMap : kind.subMaps) {
    const std::string own = fmt::format("{}{}.", subMapsPrefix, subMap.name);
    if (areNamed && all.getPropertiesForPrefix(own).empty()) continue;
    subMaps.emplace(subMap.name, std::make_shared<const Config>(areNamed ? own : prefix, all, subMap));
  }
}

// A rule on what the thing doesn't have has no effect.
bool MetricsMap::Config::Accepts(const MetricsHelper& helper) const {
  const std::lock_guard lock(rulesMutex);
  const auto matches = [&](const std::string& attribute, const Regex& rule, bool otherwise) {
    try {
      return rule.IsIn(helper.resolve(attribute));
    } catch (const std::out_of_range&) {
      return otherwise;
    }
  };
  return std::ranges::all_of(accept, [&](const auto& rule) { return matches(rule.first, rule.second, true); }) &&
         std::ranges::none_of(reject, [&](const auto& rule) { return matches(rule.first, rule.second, false); });
}

std::optional<std::string> MetricsMap::Config::KeyOf(const MetricsHelper& helper) const {
  try {
    if (attributes.size() == 1) return helper.resolve(attributes.front());
    std::string key;
    for (std::size_t i = 0; i < attributes.size(); ++i) {
      key += helper.resolve(attributes[i]);
      if (i < separators.size()) key += separators[i];
    }
    return key;
  } catch (const std::out_of_range&) {
    return {};
  }
}

std::shared_ptr<MetricsMap> MetricsMap::create(const std::string& prefix, const Rpc::Properties& properties,
                                               const MetricsKind& kind) {
  return std::shared_ptr<MetricsMap>(new MetricsMap(std::make_shared<const Config>(prefix, properties, kind)));
}

const Rpc::Properties::Values& MetricsMap::getProperties() const { return config_->properties; }

std::shared_ptr<MetricsMap> MetricsMap::createSubMap(std::string_view name) const {
  const auto config = config_->subMaps.find(name);
  return config == config_->subMaps.end() ? nullptr : std::shared_ptr<MetricsMap>(new MetricsMap(config->second));
}

std::shared_ptr<MetricsMap::Entry> MetricsMap::getMatching(const MetricsHelper& helper,
                                                           const std::shared_ptr<Entry>& previous) {
  if (!config_->Accepts(helper)) return {};
  const auto key = config_->KeyOf(helper);
  if (!key) return {};
  const std::lock_guard lock(mutex_);
  if (previous && previous->getId() == *key) return previous;
  std::shared_ptr<Entry>& entry = objects_[*key];
  if (!entry) {
    const auto record = std::static_pointer_cast<Metrics>(config_->kind.create());
    record->id = *key;
    entry = std::make_shared<Entry>(shared_from_this(), record);
  }
  entry->attach(helper);
  return entry;
}

void MetricsMap::Detached(const std::shared_ptr<Entry>& entry) {
  if (config_->retain == 0) return;
  detachedQueue_.remove_if([&](const auto& each) { return each == entry || !each->isDetached(); });
  if (std::ssize(detachedQueue_) == config_->retain) {
    objects_.erase(detachedQueue_.front()->getId());
    detachedQueue_.pop_front();
  }
  detachedQueue_.push_back(entry);
}

List<std::shared_ptr<Metrics>> MetricsMap::getMetrics() const {
  const std::lock_guard lock(mutex_);
  std::vector<std::shared_ptr<Metrics>> metrics;
  for (const auto& [id, entry] : objects_) metrics.push_back(entry->clone());
  return metrics;
}

List<MetricsFailures> MetricsMap::getFailures() const {
  const std::lock_guard lock(mutex_);
  std::vector<MetricsFailures> failures;
  for (const auto& [id, entry] : objects_) {
    if (!entry->failures().empty()) failures.push_back({id, entry->failures()});
  }
  return failures;
}

MetricsFailures MetricsMap::getFailures(const std::string& id) const {
  const std::lock_guard lock(mutex_);
  const auto entry = objects_.find(id);
  if (entry == objects_.end() || entry->second->failures().empty()) return {};
  return {id, entry->second->failures()};
}

void MetricsMap::Entry::execute(const std::function<void(Metrics&)>& update) {
  const auto map = getMap();
  if (!map) return;
  const std::lock_guard lock(map->mutex_);
  update(*object_);
}

void MetricsMap::Entry::attach(const MetricsHelper& helper) {
  execute([&](Metrics& record) {
    ++record.total;
    ++record.current;
    helper.initMetrics(record);
  });
}

void MetricsMap::Entry::detach(std::int64_t lifetime) {
  const auto map = getMap();
  if (!map) return;
  const std::lock_guard lock(map->mutex_);
  object_->totalLifetime += lifetime;
  if (--object_->current == 0) map->Detached(shared_from_this());
}

void MetricsMap::Entry::failed(std::string_view exceptionName) {
  execute([&](Metrics& record) {
    ++record.failures;
    ++failures_[std::string(exceptionName)];
  });
}

std::shared_ptr<MetricsMap::Entry> MetricsMap::Entry::getMatching(std::string_view name, const MetricsHelper& helper) {
  const auto map = getMap();
  if (!map) return {};
  std::shared_ptr<MetricsMap> subMap;
  {
    const std::lock_guard lock(map->mutex_);
    const auto known = subMaps_.find(name);
    subMap = known == subMaps_.end() ? map->createSubMap(name) : known->second;
    if (!subMap) return {};
    subMaps_.try_emplace(std::string(name), subMap);
  }
  return subMap->getMatching(helper);
}

std::shared_ptr<Metrics> MetricsMap::Entry::clone() const {
  const auto copy = std::static_pointer_cast<Metrics>(Rpc::DeepCopy(static_cast<const Rpc::Object&>(*object_)));
  for (const auto& [name, subMap] : subMaps_) {
    static_cast<InvocationMetrics&>(*copy).*subMap->config_->kind.parentMember = subMap->getMetrics();
  }
  return copy;
}

}  // namespace RpcMX
