#pragma once
#include "protocol/ObjectAdapter.h"

namespace RpcInternal {

// Ends the communicator's adapters, and prints.
class ProcessI : public ObjectImpl {
 public:
  explicit ProcessI(Instance& instance);
};

// Reads and changes the communicator's properties. Passwords among them can be set, but not read.
class PropertiesAdminI : public ObjectImpl {
 public:
  using Changes = std::map<std::string, std::string>;  // an empty value for one that was removed
  explicit PropertiesAdminI(Instance& instance);

  // Called after each change, on the thread of whoever made it.
  void addUpdateCallback(std::function<void(const Changes& changes)> updated);

 private:
  void SetProperties(const Changes& newProperties);
  void Trace(const Changes& added, const Changes& changed, const Changes& removed) const;

  Instance& instance_;
  std::recursive_mutex mutex_;  // a callback may set properties too
  std::vector<std::function<void(const Changes&)>> updateCallbacks_;
};

}  // namespace RpcInternal
