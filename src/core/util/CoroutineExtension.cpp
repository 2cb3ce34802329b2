/*
 * Runs a task on a component and stops its standard exceptions here: each is logged if there is a
 * log manager, then passed to the caller's action if one was given.
 */
#include "core/util/CoroutineExtension.h"

#include "core/Global.h"
#include "core/LogManager.h"

Task CoroutineExtension::Function::SetCoroutine(Ref<Component> obj, Task method,
                                                std::function<void(const std::exception&)> exceptionAction) {
  try {
    co_await StartTask(obj, method);
  } catch (const std::exception& error) {
    if (Global::LogManager()) {
      Global::LogManager()->AddLog(LOG_TYPE::EXCEPTION, std::string("Coroutine Error _ ") + error.what());
    }
    if (exceptionAction) exceptionAction(error);
  }
}
