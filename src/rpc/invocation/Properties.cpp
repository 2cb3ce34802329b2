#include "rpc/invocation/Properties.h"

#include "base/Numbers.h"
#include "rpc/encoding/Exceptions.h"

namespace Rpc {

std::string Properties::getProperty(std::string_view key) const {
  const auto found = properties_.find(key);
  return found == properties_.end() ? std::string() : found->second;
}

void Properties::setProperty(std::string_view key, std::string value) {
  const std::string name(Numbers::Trim(key));
  if (name.empty()) throw InitializationException("Attempt to set property with empty key");
  if (value.empty()) {
    properties_.erase(name);
  } else {
    properties_[name] = std::move(value);
  }
}

}  // namespace Rpc
