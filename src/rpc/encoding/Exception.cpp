#include "rpc/encoding/Exception.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/HashUtil.h"
#include "rpc/encoding/ValueWriter.h"

#include <fmt/format.h>
#include <mutex>
#include <utility>

namespace Rpc {

bool Exception::Equals(const Exception& other) const {
  const Type* theirs = &other.Description();
  while (theirs && theirs != &Description()) theirs = theirs->base;
  return theirs && AreEqual(Description(), dynamic_cast<const void*>(this), dynamic_cast<const void*>(&other));
}

std::int32_t Exception::GetHashCode() const {
  return RpcInternal::HashUtil::GetHashCode(Description(), dynamic_cast<const void*>(this));
}

static std::string DottedName(std::string_view name) {
  std::string dotted(name);
  for (std::size_t at; (at = dotted.find("::")) != std::string::npos;) dotted.replace(at, 2, ".");
  return dotted;
}

// One cause after the other, from the outermost to the first. Behind each name is the place of a stack trace, which is
// empty here.
static void AddCauses(std::string& text, std::exception_ptr cause) {
  while (cause) {
    try {
      std::rethrow_exception(std::exchange(cause, {}));
    } catch (const Exception& exception) {
      text += fmt::format("\nCaused by: {}\n", DottedName(exception.rpc_name()));
      cause = exception.cause;
    } catch (const std::exception& exception) {
      text += fmt::format("\nCaused by: {}\n", exception.what());
    } catch (...) {
      text += "\nCaused by: an unknown exception\n";
    }
  }
}

std::string Exception::ToString() const {
  std::string text = DottedName(rpc_name());
  RpcInternal::ValueWriter::WriteMembers(Description(), dynamic_cast<const void*>(this), text, "\n    ");
  text += '\n';
  AddCauses(text, cause);
  return text;
}

const char* Exception::what() const noexcept {
  static std::mutex mutex;  // an exception may have been handed to several threads
  try {
    const std::lock_guard lock(mutex);
    if (!text_) {
      std::string text(rpc_name());
      RpcInternal::ValueWriter::WriteMembers(Description(), dynamic_cast<const void*>(this), text, " ");
      text_ = std::make_shared<const std::string>(std::move(text));
    }
    return text_->c_str();
  } catch (...) {
    return "an exception without a text";
  }
}

}  // namespace Rpc

namespace RpcInternal::Ex {

void throwUOE(std::string_view expectedType, std::string_view actualType) {
  throw Rpc::UnexpectedObjectException(
      fmt::format("expected element of type `{}' but received '{}'", expectedType, actualType), std::string(actualType),
      std::string(expectedType));
}

void throwMemoryLimitException(std::int64_t requested, std::int64_t maximum) {
  throw Rpc::MemoryLimitException(
      fmt::format("requested {} bytes, maximum allowed is {} bytes (see Rpc.MessageSizeMax)", requested, maximum));
}

}  // namespace RpcInternal::Ex
