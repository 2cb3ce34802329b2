#pragma once
#include <map>
#include <string>
#include <string_view>

namespace Rpc {

// Settings by name, such as "Rpc.Default.Timeout". A communicator reads them once, when it is made; which there are
// is in Settings.cpp.
class Properties {
 public:
  // Empty when it isn't set.
  std::string getProperty(std::string_view key) const;
  // An empty value removes it. Throws Rpc::InitializationException for an empty key.
  void setProperty(std::string_view key, std::string value);

  const std::map<std::string, std::string, std::less<>>& All() const { return properties_; }

 private:
  std::map<std::string, std::string, std::less<>> properties_;
};

}  // namespace Rpc
