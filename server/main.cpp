/*
 * Runs the game server as a program of its own: reads the options, starts accounts, server and, if
 * wanted, content, then prints the calls that arrive. The server answers on its own thread; the
 * main thread alternates between orders from standard input and waiting for calls. A signal only
 * sets a flag, which the loop looks at in each round, so everything ends by the ordinary
 * destructors.
 */
#include "base/Numbers.h"
#include "server/Accounts.h"
#include "server/ComeFar.h"
#include "server/ContentServer.h"
#include "server/StandInServer.h"

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <poll.h>
#include <sstream>
#include <unistd.h>

namespace {

constexpr const char* usage =
    "Plays the game server for clients on this machine, until it is told to stop.\n"
    "  --port N           where it listens; without it the system chooses\n"
    "  --account FOLDER   where it keeps the players' accounts; without it each run begins anew\n"
    "  --days N           sets its clock N days ahead\n"
    "  --development      lets clients sign in by name alone, without the platform's login\n"
    "  --content FOLDER   also serves the content there over HTTP, with a version document and a server list\n"
    "  --content-port N   where it does that; without it the system chooses\n"
    "  --no-rivals        nobody but clients takes part in battles and chats\n"
    "  --advanced         new characters are ready for the hardest raid\n"
    "  --delay MS         holds back what rooms send\n"
    "  --help             shows this text\n"
    "From its standard input it takes `cut NAME SECONDS`: breaks a player's connection to a battle for so long.\n";

// The handlers do nothing but write this, since little else is allowed in a signal handler.
volatile std::sig_atomic_t isToldToStop = 0;

// An empty folder or a port of 0 means that the option wasn't given.
struct Options {
  std::uint16_t port = 0;
  std::string account;
  int days = 0;
  bool isDevelopment = false, hasRivals = true, isAdvanced = false;
  int delay = 0;
  std::string content;
  std::uint16_t contentPort = 0;
};

// None where there is anything else.
std::optional<Options> ReadOptions(const std::vector<std::string_view>& words) {
  Options options;
  for (auto word = words.begin(); word != words.end(); ++word) {
    const std::string_view name = *word;
    if (name == "--development" || name == "--no-rivals" || name == "--advanced") {
      // Each line changes its option only for its own name, so `--advanced --development` leaves
      // both set.
      options.isDevelopment |= name == "--development";
      options.hasRivals &= name != "--no-rivals";
      options.isAdvanced |= name == "--advanced";
      continue;
    }
    // All other options take the next word as their value, so a name at the end of the line is
    // refused.
    if (++word == words.end()) return {};
    if (name == "--content") {
      options.content = *word;
    } else if (name == "--account") {
      options.account = *word;
    } else if (name == "--days" || name == "--delay") {
      const auto number = Numbers::Read<int>(*word);
      // Text that isn't a number is refused just like a negative one.
      if (!number || *number < 0) return {};
      (name == "--days" ? options.days : options.delay) = *number;
    } else if (name == "--port" || name == "--content-port") {
      const auto port = Numbers::Read<std::uint16_t>(*word);
      if (!port) return {};
      (name == "--port" ? options.port : options.contentPort) = *port;
    } else {
      return {};
    }
  }
  return options;
}

// Lines of the standard input, without waiting for them.
class Orders {
 public:
  std::vector<std::string> Take() {
    pollfd input{STDIN_FILENO, POLLIN, 0};
    char text[256];
    // A timeout of 0 makes poll return at once, and read is called only when it won't block.
    while (!hasEnded_ && poll(&input, 1, 0) > 0) {
      const ssize_t count = read(STDIN_FILENO, text, sizeof text);
      // At the end of the input poll keeps reporting it as ready, so without this flag the loop
      // would never finish.
      hasEnded_ = count <= 0;
      if (count > 0) unread_.append(text, static_cast<std::size_t>(count));
    }
    std::vector<std::string> lines;
    // A line is handed out once its line break is there. From "cut Anna 5\ncu" comes one order,
    // and "cu" waits for the rest.
    for (std::size_t end; (end = unread_.find('\n')) != std::string::npos; unread_.erase(0, end + 1)) {
      lines.push_back(unread_.substr(0, end));
    }
    return lines;
  }

 private:
  std::string unread_;
  bool hasEnded_ = false;
};

void Obey(const std::string& order, Accounts& accounts, StandInServer& server) {
  std::istringstream words(order);
  std::string verb, name;
  int seconds = 0;
  // The name is a single word. "cut Anna" fails for want of a number, "cut Anna -1" for its sign;
  // 0 seconds is accepted, and words after the number are ignored.
  if (words >> verb >> name >> seconds && verb == "cut" && seconds >= 0) {
    accounts.CutOff(server, name, seconds);
  } else {
    fmt::print("There is no order \"{}\".\n", order);
  }
}

int Run(const Options& options) {
  // Checked before anything starts, so that a wrong folder ends the program with a message instead
  // of a server without content.
  if (!options.content.empty() && !std::filesystem::is_directory(options.content)) {
    throw std::runtime_error(fmt::format("there is no folder {}. The release build makes one.", options.content));
  }
  std::signal(SIGINT, [](int) { isToldToStop = 1; });
  std::signal(SIGTERM, [](int) { isToldToStop = 1; });
  // Made before the server and so destroyed after it, since the server's handlers need the
  // accounts as long as its thread runs.
  Accounts accounts({.tables = CONTENT_FOLDER "/tables",
                     .folder = options.account,
                     .developmentLogin = options.isDevelopment,
                     .prepare = options.isAdvanced ? BeReadyForRaids : nullptr,
                     .clock = ClockAhead(options.days),
                     .hasRivals = options.hasRivals});
  if (!accounts.Warning().empty()) fmt::print("{}\n", accounts.Warning());
  StandInServer server(options.port);
  accounts.Serve(server);
  server.SetDelay(std::chrono::milliseconds(options.delay));
  // Asks the server for its port instead of repeating the option, which may be 0.
  fmt::print("The server listens on 127.0.0.1:{}.\n", server.port());
  fmt::print("It takes WebSockets on 127.0.0.1:{}.\n", server.webSocketPort());
  std::unique_ptr<ContentServer> content;
  if (!options.content.empty()) {
    content = std::make_unique<ContentServer>(options.content, options.contentPort);
    content->ServeVersion(server.port());
    fmt::print("The version document is at {}/version\n", content->Url());
  }
  // Output into a pipe is buffered, and whoever waits there for the ports would not see them yet.
  std::fflush(stdout);
  Orders orders;
  // `calls` counts what has been printed. The wait ends when the server has counted more than
  // that, or after 100 ms, so orders and the stop flag are noticed even when no client calls.
  for (int calls = 0; !isToldToStop;) {
    for (const std::string& order : orders.Take()) Obey(order, accounts, server);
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
  // Only as the sole word. Among other options `--help` is refused like an unknown name.
  if (words == std::vector<std::string_view>{"--help"}) {
    std::fputs(usage, stdout);
    return 0;
  }
  const auto options = ReadOptions(words);
  if (!options) {
    std::fputs(usage, stderr);
    // The exit status tells the cases apart: 2 for wrong options, 1 for a server that can't run, 0
    // for an ordinary end.
    return 2;
  }
  try {
    return Run(*options);
  } catch (const std::exception& exception) {
    fmt::print(stderr, "The server can't run: {}\n", exception.what());
    return 1;
  }
}
