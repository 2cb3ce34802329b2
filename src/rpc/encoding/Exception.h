#pragma once
#include "base/Members.h"

#include <exception>
#include <memory>
#include <string>

// What the run time reports. The classes themselves are in rpc/encoding/Exceptions.h, made from schema/rpc.
namespace Rpc {

class Exception : public std::exception {
 public:
  explicit Exception(std::exception_ptr cause = {}) : cause(std::move(cause)) {}

  std::exception_ptr cause;  // what it was raised for, if anything

  virtual const Type& Description() const = 0;
  std::string_view rpc_name() const { return Description().name; }

  // Whether `other` is of this class, or one derived from it, and agrees in all members that this class has. So a
  // general exception can equal a special one, but not the other way round.
  bool Equals(const Exception& other) const;
  std::int32_t GetHashCode() const;

  // The class, its members each on a line, and the classes of its causes.
  std::string ToString() const;
  // The same in one line.
  const char* what() const noexcept override;

 private:
  mutable std::shared_ptr<const std::string> text_;
};

// Raised on this side. They never travel.
struct LocalException : Exception {
  using Exception::Exception;
};

struct SystemException : Exception {
  using Exception::Exception;
};

// Raised by a server's operation, and travels in its reply.
struct UserException : Exception {
  using Exception::Exception;
  [[noreturn]] virtual void Raise() const = 0;
};

struct UserExceptionClass {
  std::string_view typeId;
  std::unique_ptr<UserException> (*create)();
};

template <class T>
std::unique_ptr<UserException> MakeUserException() {
  return std::make_unique<T>();
}

// Those that can be received.
std::span<const UserExceptionClass> UserExceptionClasses();

}  // namespace Rpc

namespace RpcInternal::Ex {

[[noreturn]] void throwUOE(std::string_view expectedType, std::string_view actualType);
[[noreturn]] void throwMemoryLimitException(std::int64_t requested, std::int64_t maximum);

}  // namespace RpcInternal::Ex
