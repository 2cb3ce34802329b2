#include "ui/CoroutineExtension.h"

#include "core/Global.h"
#include "core/LogManager.h"

// Catches inside the started task: it may fail before anybody waits for it, or when nobody does any more.
static Task Guard(Task method, std::shared_ptr<std::exception_ptr> failure) {
  try {
    co_await method;
  } catch (const std::exception& error) {
    *failure = std::current_exception();
    if (Global::LogManager()) {
      Global::LogManager()->AddLog(LOG_TYPE::EXCEPTION, std::string("Coroutine Error _ ") + error.what());
    }
  }
}

Task CoroutineExtension::Function::SetCoroutine(Ref<Component> obj, Task method,
                                                std::function<void(const std::exception&)> exceptionAction) {
  const auto failure = std::make_shared<std::exception_ptr>();
  co_await StartTask(obj, Guard(method, failure));
  if (!*failure || !exceptionAction) co_return;
  try {
    std::rethrow_exception(*failure);
  } catch (const std::exception& error) {
    exceptionAction(error);
  }
}
