#include "server/StandInServer.h"

#include <charconv>
#include <csignal>
#include <cstdio>

namespace {

constexpr const char* usage =
    "Plays the game server for clients on this machine, until it is told to stop.\n"
    "  --port N   where it listens; without it the system chooses\n"
    "  --help     shows this text\n";

volatile std::sig_atomic_t isToldToStop = 0;

// None for anything but 0 to 65535.
std::optional<std::uint16_t> ReadPort(std::string_view text) {
  std::uint16_t port = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return port;
}

int Run(std::uint16_t port) {
  std::signal(SIGINT, [](int) { isToldToStop = 1; });
  std::signal(SIGTERM, [](int) { isToldToStop = 1; });
  StandInServer server(port);
  fmt::print("The server listens on 127.0.0.1:{}.\n", server.port());
  std::fflush(stdout);
  for (int calls = 0; !isToldToStop;) {
    server.WaitFor([&](const Traffic& traffic) { return traffic.calls > calls; }, std::chrono::milliseconds(100));
    for (const ReceivedCall& call : server.TakeCalls()) {
      fmt::print("{}: {}{}\n", call.connection, call.operation->name, call.operation->BeginText(call.in.get()));
      ++calls;
    }
    std::fflush(stdout);
  }
  return 0;
}

}  // namespace

int main(int count, char** arguments) {
  const std::vector<std::string_view> words(arguments + 1, arguments + count);
  if (words == std::vector<std::string_view>{"--help"}) {
    std::fputs(usage, stdout);
    return 0;
  }
  std::optional<std::uint16_t> port;
  if (words.empty()) port = 0;
  if (words.size() == 2 && words[0] == "--port") port = ReadPort(words[1]);
  if (!port) {
    std::fputs(usage, stderr);
    return 2;
  }
  try {
    return Run(*port);
  } catch (const std::exception& exception) {
    fmt::print(stderr, "The server can't listen on port {}: {}\n", *port, exception.what());
    return 1;
  }
}
