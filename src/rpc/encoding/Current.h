#pragma once
#include "rpc/encoding/Values.h"

#include <map>
#include <memory>

namespace RpcInternal {
class Connection;
}

namespace Rpc {

// What travels with a request beside its parameters.
using Context = std::map<std::string, std::string>;

// What a served request is about, for the operation that serves it.
struct Current {
  std::shared_ptr<RpcInternal::Connection> con;  // it came on this one
  Identity id;
  std::string facet;
  std::string operation;
  OperationMode mode = OperationMode::Normal;
  Context ctx;
  std::int32_t requestId = 0;
  EncodingVersion encoding;  // of its parameters

  bool operator==(const Current&) const = default;
};

}  // namespace Rpc
