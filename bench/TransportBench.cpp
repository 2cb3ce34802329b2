/*
 * Measures how long 20,000 small requests take to reach an echoing server on the loopback address
 * and come back. Connection sends them as calls through a ConnectionFactory, and BareSocket sends
 * the same bytes with asio alone, so both meet the same Server and the same load. In both, a reply
 * is what lets the next request go out. A Server takes one client, and its thread reads until that
 * client leaves.
 */
#include "rpc/encoding/Protocol.h"
#include "rpc/transport/ConnectionFactory.h"

#include <asio/buffer.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>

#include <benchmark/benchmark.h>
#include <future>

// Requests of 64 bytes to a server in this process, 64 of them under way at any time: once through a connection, and
// once with nothing but sockets. What the connection costs is the difference within one run.
namespace {

using namespace RpcInternal;
using asio::ip::tcp;

constexpr int kUnderWay = 64, kSize = 64, kCalls = 20'000;

BasicStream MakeRequest(StreamContext& context) {
  BasicStream message(context, Rpc::Util::Encoding_1_0);
  message.writeBlob(Protocol::Header(Protocol::MessageType::Request));
  // The size goes into the header already written; the zeros after it fill the frame up to those
  // 64 bytes.
  message.rewriteInt(kSize, Protocol::sizeOffset);
  message.writeBlob(std::vector<std::uint8_t>(kSize - Protocol::headerSize));
  return message;
}

// Sends every request back as its reply.
class Server {
 public:
  Server() : thread_([this] { Serve(); }) {}
  ~Server() { thread_.join(); }

  std::uint16_t Port() const { return port_; }

 private:
  void Serve() {
    tcp::socket socket = acceptor_.accept();
    socket.set_option(tcp::no_delay(true));
    auto validation = Protocol::Header(Protocol::MessageType::ValidateConnection);
    validation[Protocol::sizeOffset] = Protocol::headerSize;
    asio::write(socket, asio::buffer(validation));
    std::vector<std::uint8_t> bytes(64 * 1024);
    std::error_code error;
    for (std::size_t at = 0;;) {
      at += socket.read_some(asio::buffer(bytes.data() + at, bytes.size() - at), error);
      if (error || bytes[Protocol::typeOffset] == 4) return;
      // Only whole frames go back: of 150 bytes, 128 are answered and the other 22 move to the
      // front, where the next read completes them. Fewer than 64 stay behind, so that read has
      // room.
      const std::size_t whole = at / kSize * kSize;
      for (std::size_t i = 0; i < whole; i += kSize) bytes[i + Protocol::typeOffset] = 2;
      asio::write(socket, asio::buffer(bytes.data(), whole), error);
      std::copy(bytes.begin() + static_cast<std::ptrdiff_t>(whole), bytes.begin() + static_cast<std::ptrdiff_t>(at),
                bytes.begin());
      at -= whole;
    }
  }

  asio::io_context context_;
  // Port 0 lets the system choose a free one. The order of the members matters: port_ asks the
  // acceptor, and the thread comes last because Serve uses the acceptor as soon as it runs.
  tcp::acceptor acceptor_{context_, {asio::ip::make_address("127.0.0.1"), 0}};
  const std::uint16_t port_ = acceptor_.local_endpoint().port();
  std::thread thread_;
};

void Connection(benchmark::State& state) {
  struct Call : OutgoingRequest, std::enable_shared_from_this<Call> {
    Call(StreamContext& context, RpcInternal::Connection& connection, int& left, std::promise<void>& done)
        : OutgoingRequest(context), connection(connection), left(left), done(done) {
      BasicStream request = MakeRequest(context);
      message.swap(request);
    }
    void Completed(BasicStream) override {
      // The loop below sends 64 calls, and the completions that bring left from 19,999 down to 64
      // send 19,936 more: 20,000 together. The last 64 send nothing, and the one that reaches 0
      // ends the iteration.
      if (--left >= kUnderWay) connection.Send(shared_from_this(), false);
      if (left == 0) done.set_value();
    }
    void Failed(std::exception_ptr, Fate) override {}

    RpcInternal::Connection& connection;
    int& left;
    std::promise<void>& done;
  };
  const ClassRegistry classes({});
  StreamContext context(classes);
  // Declared before the factory, so that it is destroyed after it: ~Server waits for a thread that
  // needs the client gone.
  Server server;
  ConnectionFactory factory(context, {});
  std::promise<std::shared_ptr<RpcInternal::Connection>> connected;
  factory.Connect({{.host = "127.0.0.1", .port = server.Port()}},
                  [&](auto connection, bool, const std::exception_ptr&) { connected.set_value(connection); });
  const auto connection = connected.get_future().get();
  for (auto _ : state) {
    int left = kCalls;
    std::promise<void> done;
    for (int i = 0; i < kUnderWay; ++i) {
      connection->Send(std::make_shared<Call>(context, *connection, left, done), false);
    }
    // The calls refer to left and done in this scope, so it must not end before the last reply.
    done.get_future().get();
  }
  state.SetItemsProcessed(state.iterations() * kCalls);
}
BENCHMARK(Connection)->UseRealTime()->Unit(benchmark::kMillisecond);

void BareSocket(benchmark::State& state) {
  const ClassRegistry classes({});
  StreamContext streams(classes);
  const BasicStream request = MakeRequest(streams);
  Server server;
  asio::io_context context;
  tcp::socket socket(context);
  socket.connect({asio::ip::make_address("127.0.0.1"), server.Port()});
  socket.set_option(tcp::no_delay(true));
  std::vector<std::uint8_t> bytes(64 * 1024);
  socket.read_some(asio::buffer(bytes, Protocol::headerSize));
  for (auto _ : state) {
    int toSend = kCalls, toReceive = kCalls, waiting = 0;
    bool isWriting = false;
    std::vector<std::uint8_t> sent;
    const std::function<void()> write = [&] {
      // One write at a time, because sent must not change until the write has finished. Requests
      // that fall due meanwhile leave together in the next one.
      if (isWriting || waiting == 0) return;
      isWriting = true;
      sent.clear();
      for (; waiting > 0; --waiting) sent.insert(sent.end(), request.Bytes().begin(), request.Bytes().end());
      asio::async_write(socket, asio::buffer(sent), [&](const std::error_code&, std::size_t) {
        isWriting = false;
        write();
      });
    };
    std::size_t received = 0;
    const std::function<void()> read = [&] {
      socket.async_read_some(asio::buffer(bytes), [&](const std::error_code&, std::size_t size) {
        received += size;
        for (; received >= kSize; received -= kSize) {
          --toReceive;
          if (toSend > 0) --toSend, ++waiting;
        }
        write();
        if (toReceive > 0) read();
      });
    };
    toSend -= waiting = kUnderWay;
    write();
    read();
    // run returns when no read or write is left, and that stops the context. Without restart, the
    // next iteration's run would return at once.
    context.restart();
    context.run();
  }
  state.SetItemsProcessed(state.iterations() * kCalls);
}
BENCHMARK(BareSocket)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
