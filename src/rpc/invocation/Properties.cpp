#include "rpc/invocation/Properties.h"

#include "base/Numbers.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/PropertyNames.h"

#include <fmt/format.h>

namespace Rpc {

static constexpr std::string_view kBlanks = " \t\r\n";

Properties::Properties() : Properties(Util::getProcessLogger()) {}
Properties::Properties(std::shared_ptr<Logger> logger) : logger_(std::move(logger)) {}

Properties::Properties(const Properties& other) : logger_(other.logger_) {
  const std::lock_guard lock(other.mutex_);
  properties_ = other.properties_;
}

std::string Properties::getProperty(std::string_view key) const { return getPropertyWithDefault(key, {}); }

std::string Properties::getPropertyWithDefault(std::string_view key, std::string_view fallback) const {
  const std::lock_guard lock(mutex_);
  const auto found = properties_.find(key);
  if (found == properties_.end()) return std::string(fallback);
  found->second.used = true;
  return found->second.val;
}

std::int32_t Properties::getPropertyAsIntWithDefault(std::string_view key, std::int32_t fallback) const {
  const std::string text = getProperty(key);
  if (text.empty()) return fallback;
  if (const auto number = Numbers::Read<std::int32_t>(text)) return *number;
  logger_->warning(fmt::format("numeric property {} set to non-numeric value, defaulting to {}", key, fallback));
  return fallback;
}

std::vector<std::string> Properties::getPropertyAsListWithDefault(std::string_view key,
                                                                  std::vector<std::string> fallback) const {
  const std::string text = getProperty(key);
  if (text.empty()) return fallback;
  if (auto parts = RpcUtilInternal::StringUtil::splitString(text, ", \t\r\n")) return std::move(*parts);
  logger_->warning(fmt::format("mismatched quotes in property {}'s value, returning default value", key));
  return fallback;
}

Properties::Values Properties::getPropertiesForPrefix(std::string_view prefix) const {
  const std::lock_guard lock(mutex_);
  Values values;
  for (auto at = properties_.lower_bound(prefix); at != properties_.end() && at->first.starts_with(prefix); ++at) {
    at->second.used = true;
    values.emplace(at->first, at->second.val);
  }
  return values;
}

void Properties::setProperty(std::string_view key, std::string value) {
  key = Numbers::Trim(key);
  if (key.empty()) throw InitializationException("Attempt to set property with empty key");
  auto [name, warning] = RpcInternal::PropertyNames::Check(key);
  if (!warning.empty()) logger_->warning(warning);
  const std::lock_guard lock(mutex_);
  if (value.empty()) {
    properties_.erase(name);
  } else {
    properties_[std::move(name)].val = std::move(value);
  }
}

std::vector<std::string> Properties::parseCommandLineOptions(std::string_view prefix,
                                                             std::span<const std::string> options) {
  std::string marker = fmt::format("--{}", prefix);
  if (!prefix.empty() && !prefix.ends_with('.')) marker += '.';
  std::vector<std::string> others;
  for (const std::string& option : options) {
    if (!option.starts_with(marker)) {
      others.push_back(option);
    } else {
      parseLine(option.substr(2) + (option.find('=') == option.npos ? "=1" : ""));
    }
  }
  return others;
}

// Blanks count only between other characters, but escaped ones also around a value.
void Properties::parseLine(std::string_view line) {
  std::string key, value, blanks, escapedBlanks;
  bool isValue = false;
  const auto add = [&](std::string_view text) {
    std::string& part = isValue ? value : key;
    part += isValue && value.empty() ? escapedBlanks : blanks;
    part += text;
    blanks.clear();
    escapedBlanks.clear();
  };
  for (std::size_t i = 0; i < line.size() && line[i] != '#'; ++i) {
    const bool isEmpty = isValue ? value.empty() : key.empty();
    if (line[i] == '\\' && i + 1 < line.size()) {
      const std::string_view both = line.substr(i++, 2);
      if (both[1] != ' ') {
        add(both.find_first_of("\\#=", 1) == 1 ? both.substr(1) : both);
      } else if (isValue || !isEmpty) {
        blanks += ' ';
        if (isValue) escapedBlanks += ' ';
      }
    } else if (kBlanks.find(line[i]) != kBlanks.npos) {
      if (!isEmpty) blanks += line[i];
    } else if (line[i] == '=' && !isValue) {
      blanks.clear();
      isValue = true;
    } else {
      add(line.substr(i, 1));
    }
  }
  value += escapedBlanks;
  if (isValue && !key.empty()) return setProperty(key, std::move(value));
  if (isValue || !key.empty()) logger_->warning(fmt::format("invalid config file entry: \"{}\"", line));
}

std::vector<std::string> Properties::getUnusedProperties() const {
  const std::lock_guard lock(mutex_);
  std::vector<std::string> unused;
  for (const auto& [key, property] : properties_) {
    if (!property.used) unused.push_back(key);
  }
  return unused;
}

}  // namespace Rpc
