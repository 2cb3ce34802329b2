#include "rpc/invocation/Logger.h"

#include "base/DateTime.h"

#include <cstdio>
#include <fmt/format.h>

namespace Rpc {

std::string ConsoleLoggerI::format(std::string_view marker, std::string_view category, std::string_view message) const {
  const std::string time = DateTime::Now().ToText("yyyy-MM-dd HH:mm:ss:fff");
  const std::string text =
      fmt::format("{} {} {}{}{}: {}", marker, time, prefix_, prefix_.empty() ? "" : ": ", category, message);
  std::string indented;
  for (const char character : text) {
    indented += character;
    if (character == '\n') indented += "   ";
  }
  return indented;
}

void ConsoleLoggerI::write(std::string_view marker, std::string_view category, std::string_view message) const {
  const std::string line = format(marker, category, message) + '\n';
  std::fwrite(line.data(), 1, line.size(), stderr);  // in one piece, so that the lines of two threads don't mix
}

const std::shared_ptr<Logger>& Util::getProcessLogger() {
  static const std::shared_ptr<Logger> logger = std::make_shared<ConsoleLoggerI>("client");
  return logger;
}

}  // namespace Rpc
