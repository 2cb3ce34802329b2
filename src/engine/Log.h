#pragma once
#include "engine/Event.h"

#include <exception>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

namespace Engine {

enum class LogKind { Message, Warning, Error, Exception };

struct LogEntry {
  LogKind kind;
  std::string text;
  std::string stack;  // where it happened, as far as that is known
};

// The error log. Every entry goes to standard error and then to the listeners of LogEvent, inside the call.
// Other threads may log too: their entries reach the listeners at the start of the next frame.
void Log(LogKind kind, std::string_view text, std::string_view stack = {});
inline void LogMessage(std::string_view text) { Log(LogKind::Message, text); }
inline void LogWarning(std::string_view text) { Log(LogKind::Warning, text); }
inline void LogError(std::string_view text) { Log(LogKind::Error, text); }

Event<const LogEntry&>& LogEvent();

// Writes a line to standard error and does nothing else.
void WriteLogLine(std::string_view line);

// Reports an exception that ended a task, as `ReportHookError` does for hooks.
void ReportTaskError(const Component& owner, const std::exception_ptr& error);

// Brings the entries to the listeners; the world has one.
class LogBook {
 public:
  Event<const LogEntry&> event;

  void Add(LogEntry entry);
  void HandOver();

 private:
  void Raise(const LogEntry& entry);

  const std::thread::id gameThread_ = std::this_thread::get_id();
  bool isRaising_ = false;
  std::mutex mutex_;
  std::vector<LogEntry> handedOver_;  // from other threads
};

}  // namespace Engine
