#pragma once
#include "base/Members.h"

#include <string>

// Prints values of the protocol for logs, each member as "name = value" behind `separator`.
namespace RpcInternal::ValueWriter {

// Those of the base types first. An instance that was printed before on the way down is "(recursive)".
void WriteMembers(const Type& type, const void* object, std::string& text, std::string_view separator);

}  // namespace RpcInternal::ValueWriter
