#pragma once
#include "engine/Task.h"

#include <exception>
#include <functional>

// Keeps a task waiting until whoever completes the awaited work clears the flag.
struct CoroutineOperation : WaitObject {
  bool isWaiting = true;
  bool keepWaiting() const override { return isWaiting; }
};

namespace CoroutineExtension {

struct Function {
  // A routine that runs `method` on `obj` and waits for its end. An exception of `method` goes to the log and to
  // `exceptionAction`, and nowhere else. Stopping the routine doesn't stop `method`.
  static Task SetCoroutine(Ref<Component> obj, Task method,
                           std::function<void(const std::exception&)> exceptionAction = {});
};

}  // namespace CoroutineExtension
