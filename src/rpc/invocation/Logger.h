#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace Rpc {

// Where the run time reports what it does and what went wrong. Called from any thread.
class Logger {
 public:
  virtual ~Logger() = default;
  virtual void trace(std::string_view category, std::string_view message) = 0;
  virtual void warning(std::string_view message) = 0;
  virtual void error(std::string_view message) = 0;
};

// One line a message on standard error: "-- 2026-01-31 14:03:09:042 Client: Network: ...".
class ConsoleLoggerI : public Logger {
 public:
  explicit ConsoleLoggerI(std::string_view prefix);

  void trace(std::string_view category, std::string_view message) override { write("--", category, message); }
  void warning(std::string_view message) override { write("-!", "warning", message); }
  void error(std::string_view message) override { write("!!", "error", message); }

  std::string format(std::string_view marker, std::string_view category, std::string_view message) const;

 private:
  void write(std::string_view marker, std::string_view category, std::string_view message) const;

  std::string formattedPrefix_;
};

}  // namespace Rpc
