/*
 * Provides the client of the invocation tests: a communicator with its own in-memory log and with
 * properties taken from a short list. A mutex guards the lines of the log against use from several
 * threads, and Take hands them out and leaves the log empty.
 */
#pragma once
#include "protocol/Classes.h"
#include "rpc/invocation/Communicator.h"
#include "tests/rpc/transport/Peer.h"

namespace Test {

// Keeps what is logged: "warning: ...", "Retry: ...".
class Log : public Rpc::Logger {
 public:
  void trace(std::string_view category, std::string_view message) override { Add(category, message); }
  void warning(std::string_view message) override { Add("warning", message); }
  void error(std::string_view message) override { Add("error", message); }

  std::vector<std::string> Take() {
    const std::lock_guard lock(mutex_);
    return std::exchange(lines_, {});
  }

 private:
  void Add(std::string_view kind, std::string_view message) {
    const std::lock_guard lock(mutex_);
    lines_.push_back(fmt::format("{}: {}", kind, message));
  }

  std::mutex mutex_;
  std::vector<std::string> lines_;
};

using PropertyList = std::initializer_list<std::pair<std::string_view, std::string_view>>;

// A communicator whose texts aren't scrambled.
struct Client {
  explicit Client(PropertyList properties = {})
      : communicator({.properties = With(properties), .logger = log, .classes = ProtocolClasses()}) {}

  // The options go straight behind the name, so they need their own leading space: " -o" gives
  // "room -o:" and then the endpoint.
  Rpc::ObjectPrx Proxy(const Listener& listener, std::string_view options = "") {
    return communicator.stringToProxy(fmt::format("room{}:{}", options, listener.Endpoint().ToString()));
  }

  // Declared before the communicator, because members are built in this order and the communicator
  // is handed the log.
  std::shared_ptr<Log> log = std::make_shared<Log>();
  Rpc::Communicator communicator;

 private:
  static Rpc::Properties With(PropertyList list) {
    Rpc::Properties properties;
    // Set first, so that the list may replace it.
    properties.setProperty("StringXor", "0");
    for (const auto& [key, value] : list) properties.setProperty(key, std::string(value));
    return properties;
  }
};

}  // namespace Test
