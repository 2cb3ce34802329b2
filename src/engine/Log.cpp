/*
 * Writes each entry to standard error at once, then gives it to the LogBook of the current world,
 * if there is one. The book raises its event directly on the thread that created it; entries from
 * other threads wait behind a mutex until HandOver. The reporters at the end turn an exception
 * into such an entry.
 */
#include "engine/Log.h"

#include "engine/World.h"

#include <cstdio>
#include <fmt/format.h>

namespace Engine {

namespace {

// In the order of LogKind, whose number is the index.
constexpr std::string_view kKinds[] = {"", "warning: ", "error: ", "exception: "};

// Works only inside a catch block: with no exception in flight, `throw;` ends the program.
std::string DescribeCurrentException() {
  try {
    throw;
  } catch (const std::exception& error) {
    return error.what();
  } catch (...) {
    return "an exception of an unknown type";
  }
}

}  // namespace

void WriteLogLine(std::string_view line) {
  const std::string whole = fmt::format("{}\n", line);  // in one piece, also when several threads write
  std::fwrite(whole.data(), 1, whole.size(), stderr);
}

void Log(LogKind kind, std::string_view text, std::string_view stack) {
  WriteLogLine(fmt::format("{}{}{}{}", kKinds[static_cast<int>(kind)], text, stack.empty() ? "" : "\n", stack));
  if (World::Exists()) World::Current().log.Add({kind, std::string(text), std::string(stack)});
}

Event<const LogEntry&>& LogEvent() { return World::Current().log.event; }

void LogBook::Add(LogEntry entry) {
  if (std::this_thread::get_id() == gameThread_) {
    Raise(entry);
    return;
  }
  const std::scoped_lock lock(mutex_);
  handedOver_.push_back(std::move(entry));
}

void LogBook::HandOver() {
  std::vector<LogEntry> entries;
  {
    // The lock covers only the swap. Listeners run without it, so other threads can go on logging
    // meanwhile.
    const std::scoped_lock lock(mutex_);
    entries.swap(handedOver_);
  }
  for (const LogEntry& entry : entries) Raise(entry);
}

// What a listener logs itself is written down, but not told to the listeners again.
void LogBook::Raise(const LogEntry& entry) {
  if (isRaising_) return;
  isRaising_ = true;
  try {
    event(entry);
  } catch (...) {
    WriteLogLine(fmt::format("exception: a listener of the log failed: {}", DescribeCurrentException()));
  }
  isRaising_ = false;
}

void ReportHookError(const Component& component, std::string_view hook) {
  const Ref<SceneObject> host = component.Host();
  Log(LogKind::Exception, DescribeCurrentException(),
      fmt::format("  in {} of {}{}", hook, component.Type().name, host ? " on '" + host->Name() + "'" : ""));
}

void ReportTaskError(const Component& owner, const std::exception_ptr& error) {
  try {
    // Makes the stored exception the current one, which ReportHookError reads; `error` must not be
    // null.
    std::rethrow_exception(error);
  } catch (...) {
    ReportHookError(owner, "a task");
  }
}

}  // namespace Engine
