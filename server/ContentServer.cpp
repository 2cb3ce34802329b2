/*
 * Answers HTTP requests on the loopback address with texts held in memory or files of a folder,
 * and spoils chosen answers on demand. One thread runs the asio loop: State accepts clients and
 * makes a Connection for each, which goes from Read to Answer to Send and then back to Read. The
 * public operations run on their callers' threads and share the texts, faults and requests with
 * the loop under State's mutex. Connections are kept alive by the handlers that wait on them, so
 * one that starts nothing more is closed, unless it is kept as silent.
 */
#include "server/ContentServer.h"

#include "base/Numbers.h"
#include "engine/Storage.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read_until.hpp>
#include <asio/write.hpp>
#include <nlohmann/json.hpp>

#include <map>
#include <mutex>
#include <thread>
#include <utility>

using asio::ip::tcp;

struct ContentServer::State {
  State(std::string folder, std::uint16_t port)
      : files{.contentFolder = std::move(folder), .dataFolder = {}},
        acceptor(loop, {asio::ip::address_v4::loopback(), port}) {}

  void Accept();

  // None where there is no such file.
  std::optional<std::string> Find(const std::string& path) {
    if (const auto text = texts.find(path); text != texts.end()) return text->second;
    try {
      // Answer has checked that the path begins with a slash. "/Android/resources/pages" is first
      // sought as Android/resources/pages.bundle, then without the ending, which finds files such
      // as bundlesizeinfo.
      const std::string name = path.substr(1);
      const auto bundle = files.ReadContent(name + ".bundle");
      return bundle ? bundle : files.ReadContent(name);
    } catch (const std::exception&) {
      // An exception that left a handler would end the server's thread and with it the program;
      // here it becomes a 404.
      return {};
    }
  }

  // Uses up one of the fault's answers: with `times` at 2, two requests are spoiled and the third
  // is answered as usual. The caller must hold the mutex.
  ContentFault TakeFault(const std::string& path) {
    const auto fault = faults.find(path);
    if (fault == faults.end() || fault->second.times <= 0) return {};
    --fault->second.times;
    return fault->second;
  }

  std::mutex mutex;  // for what follows up to `files`
  std::map<std::string, std::string> texts;
  std::map<std::string, ContentFault> faults;
  std::vector<std::string> requests;

  const Engine::Storage files;
  // It stands before the acceptor and the silent connections because their sockets need it:
  // members are made in this order and destroyed in reverse.
  asio::io_context loop{1};
  tcp::acceptor acceptor;
  std::vector<std::shared_ptr<Connection>> silent;  // only the server's thread touches them
  std::thread thread;
};

// One request and its answer after the other.
class ContentServer::Connection : public std::enable_shared_from_this<Connection> {
 public:
  Connection(State& state, tcp::socket socket) : state_(state), socket_(std::move(socket)) {}

  void Read() {
    request_.clear();
    // A request whose head is longer than 16384 bytes ends in an error, as does a client that
    // leaves. Then nothing holds the connection any longer and its socket closes.
    asio::async_read_until(socket_, asio::dynamic_buffer(request_, 16384), "\r\n\r\n",
                           [self = shared_from_this()](auto error, std::size_t) {
                             if (!error) self->Answer();
                           });
  }

 private:
  // What stands between two texts, or nothing.
  std::string_view Between(std::string_view before, std::string_view after) const {
    // Through a view, substr copies nothing, and the result points into `request_`. It holds until
    // the next Read clears that.
    const std::string_view request = request_;
    const std::size_t begin = request.find(before);
    if (begin == request.npos) return {};
    const std::string_view rest = request.substr(begin + before.size());
    return rest.substr(0, rest.find(after));
  }

  void Answer() {
    // "GET /version HTTP/1.1" gives "/version".
    const std::string path(Between(" ", " "));
    const auto from = Numbers::Read<std::size_t>(Between("Range: bytes=", "-"));
    const std::lock_guard lock(state_.mutex);
    state_.requests.push_back(from ? fmt::format("{} from {}", path, *from) : path);
    // Taken before anything else is decided, so a fault is used up even where no file is found.
    const ContentFault fault = state_.TakeFault(path);
    const auto file = path.starts_with('/') ? state_.Find(path) : std::nullopt;
    if (fault.status != 0) return Send(fault.status, "This went wrong on purpose.", {});
    if (!file) return Send(404, "There is no such file.", fault);
    if (!from || fault.hasNoRanges) return Send(200, *file, fault);
    // Also keeps substr below within its range. For 500 bytes, a start of 100 sends 400 of them as
    // "bytes 100-499/500", while a start of 500 is refused.
    if (*from >= file->size()) return Send(416, "", fault);
    Send(206, file->substr(*from), fault,
         fmt::format("Content-Range: bytes {}-{}/{}\r\n", *from, file->size() - 1, file->size()));
  }

  void Send(int status, const std::string& body, const ContentFault& fault, const std::string& header = "") {
    // Holding on to the connection keeps its socket open, so the client goes on waiting instead of
    // seeing an end.
    if (fault.isSilent) state_.silent.push_back(shared_from_this());
    if (fault.isSilent && !fault.cutAfter) return;
    // The length is that of the whole body even when it is cut: with 500 bytes and `cutAfter` at
    // 100, the client is promised 500 and gets 100. The answer is a member because it must outlive
    // this call until it is written.
    answer_ = fmt::format("HTTP/1.1 {} \r\nContent-Length: {}\r\n{}\r\n", status, body.size(), header);
    answer_ += body.substr(0, fault.cutAfter.value_or(body.size()));
    const bool goesOn = !fault.cutAfter && request_.starts_with("GET ");
    asio::async_write(socket_, asio::buffer(answer_), [self = shared_from_this(), goesOn](auto error, std::size_t) {
      if (!error && goesOn) self->Read();
    });
  }

  State& state_;
  tcp::socket socket_;
  std::string request_;
  std::string answer_;
};

void ContentServer::State::Accept() {
  acceptor.async_accept([this](auto error, tcp::socket socket) {
    // An error ends the accepting for good, as nothing asks for the next client.
    if (error) return;
    std::make_shared<Connection>(*this, std::move(socket))->Read();
    Accept();
  });
}

ContentServer::ContentServer(std::string folder, std::uint16_t port)
    : state_(std::make_unique<State>(std::move(folder), port)) {
  // This must come before the thread starts: a loop without work returns from run at once.
  state_->Accept();
  state_->thread = std::thread([this] { state_->loop.run(); });
}

ContentServer::~ContentServer() {
  // The thread uses the state, so it has to end before the state is destroyed. Stopping drops
  // whatever is still waiting.
  state_->loop.stop();
  state_->thread.join();
}

std::string ContentServer::Url() const {
  // Asks the acceptor, since port 0 is replaced by a real one only when it is bound.
  return fmt::format("http://127.0.0.1:{}", state_->acceptor.local_endpoint().port());
}

void ContentServer::Serve(std::string path, std::string text) {
  const std::lock_guard lock(state_->mutex);
  state_->texts.insert_or_assign(std::move(path), std::move(text));
}

void ContentServer::ServeVersion(std::uint16_t gameServerPort) {
  using Json = nlohmann::json;
  // No lock is taken here, because Serve takes it and a std::mutex can't be locked twice by one
  // thread.
  const std::string list = Url() + "/servers";
  Serve("/version", Json::array({{{"version", "default"},
                                  {"bundle_url", Url()},
                                  {"server", {{"android", list}, {"ios", list}, {"pc", list}}}}})
                        .dump(2));
  const Json server = {
      {"index", 1}, {"status", 1}, {"recommand_flag", 1}, {"ip", "127.0.0.1"}, {"port", gameServerPort}};
  const Json group = {{"regionid", 1},
                      {"regionname", "Here"},
                      {"serverid", 1},
                      {"servername", "Local"},
                      {"recommand_flag", 1},
                      {"status", 1},
                      {"GameServer", Json::array({server})},
                      {"ChannelServer", Json::array({server})}};
  Serve("/servers", Json{{"Server", Json::array({group})}}.dump(2));
}

void ContentServer::Fail(std::string path, ContentFault fault) {
  const std::lock_guard lock(state_->mutex);
  // A new fault replaces the old one along with the answers it had left.
  state_->faults.insert_or_assign(std::move(path), fault);
}

std::vector<std::string> ContentServer::TakeRequests() {
  const std::lock_guard lock(state_->mutex);
  return std::exchange(state_->requests, {});
}
