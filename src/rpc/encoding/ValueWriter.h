#pragma once
#include "base/Members.h"

#include <optional>
#include <string>

// Prints values of the protocol for logs, each member as "name = value" behind `separator`.
namespace RpcInternal::ValueWriter {

// Those of the base types first. An instance that was printed before on the way down is "(recursive)".
void WriteMembers(const Type& type, const void* object, std::string& text, std::string_view separator);

// A value that stands on one line, enumerators by name; none for lists and what has members.
std::optional<std::string> SingleLine(const Type& type, const void* value);

}  // namespace RpcInternal::ValueWriter
