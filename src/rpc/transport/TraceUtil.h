#pragma once
#include <exception>
#include <string>

namespace RpcInternal {

class BasicStream;

namespace TraceUtil {

std::string_view getMessageTypeAsString(std::uint8_t type);
// The frame of a message, and whom it is for: a line each. Parameters, results and the values of a context are left
// out.
std::string PrintMessage(const BasicStream& message);
std::string ToText(const std::exception_ptr& exception);
std::string NameOf(const std::exception_ptr& exception);  // of its class

}  // namespace TraceUtil
}  // namespace RpcInternal
