#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Rpc {

class Logger;

// Settings by name, such as "Rpc.Default.Timeout". Those that the run time doesn't know, or knows by another name, are
// kept but warned of; a text without a dot, or of another scope, is nobody's business but the caller's. May be used
// from any thread. A copy goes its own way: a communicator has its own.
class Properties {
 public:
  using Values = std::map<std::string, std::string, std::less<>>;

  Properties();  // warns on standard error
  explicit Properties(std::shared_ptr<Logger> logger);
  Properties(const Properties& other);

  // Empty when it isn't set.
  std::string getProperty(std::string_view key) const;
  std::string getPropertyWithDefault(std::string_view key, std::string_view fallback) const;
  // The default also where the value isn't a number, with a warning.
  std::int32_t getPropertyAsInt(std::string_view key) const { return getPropertyAsIntWithDefault(key, 0); }
  std::int32_t getPropertyAsIntWithDefault(std::string_view key, std::int32_t fallback) const;
  // The parts between commas and blanks. Quotes hold a part together; the default where one isn't closed.
  std::vector<std::string> getPropertyAsList(std::string_view key) const {
    return getPropertyAsListWithDefault(key, {});
  }
  std::vector<std::string> getPropertyAsListWithDefault(std::string_view key, std::vector<std::string> fallback) const;
  Values getPropertiesForPrefix(std::string_view prefix) const;

  // An empty value removes it. Throws Rpc::InitializationException for an empty key.
  void setProperty(std::string_view key, std::string value);
  // Sets what options such as "--Rpc.Trace.Network=2" say, with "Rpc" as their prefix, and returns the others.
  std::vector<std::string> parseCommandLineOptions(std::string_view prefix, std::span<const std::string> options);

  // Those that nobody has asked for yet.
  std::vector<std::string> getUnusedProperties() const;

 private:
  struct PropertyValue {
    std::string val;
    mutable bool used = false;
  };

  // "key = value # comment", with a backslash before what is meant as it stands.
  void parseLine(std::string_view line);

  const std::shared_ptr<Logger> logger_;
  mutable std::mutex mutex_;
  std::map<std::string, PropertyValue, std::less<>> properties_;
};

}  // namespace Rpc
