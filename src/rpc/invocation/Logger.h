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
  virtual std::string getPrefix() const { return {}; }  // the program's name in its lines, if it has one
};

// One line a message on standard error: "-- 2026-01-31 14:03:09:042 Client: Network: ...".
class ConsoleLoggerI : public Logger {
 public:
  explicit ConsoleLoggerI(std::string_view prefix) : prefix_(prefix) {}

  void trace(std::string_view category, std::string_view message) override { write("--", category, message); }
  void warning(std::string_view message) override { write("-!", "warning", message); }
  void error(std::string_view message) override { write("!!", "error", message); }
  std::string getPrefix() const override { return prefix_; }

  std::string format(std::string_view marker, std::string_view category, std::string_view message) const;

 private:
  void write(std::string_view marker, std::string_view category, std::string_view message) const;

  const std::string prefix_;
};

namespace Util {
// For what belongs to no communicator, or comes before it.
const std::shared_ptr<Logger>& getProcessLogger();
}  // namespace Util

}  // namespace Rpc
