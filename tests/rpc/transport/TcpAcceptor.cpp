/*
 * Gives tests a server side for incoming connections, over real TCP on the loopback device.
 * MakeTcpAcceptor creates a TcpAcceptor on the network's own context and reports its port. Each
 * client it accepts becomes an AcceptedTransport, which passes bytes to its User and reads on
 * until it is closed. Both classes stay alive through their pending handlers, which hold a shared
 * pointer to them, so they must be owned by a shared_ptr.
 */
#include "tests/rpc/transport/TcpAcceptor.h"

#include "rpc/transport/Sockets.h"
#include "rpc/transport/Transport.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/write.hpp>

namespace Test {

using asio::ip::tcp;
using namespace RpcInternal;

namespace {

class AcceptedTransport final : public Transport, public std::enable_shared_from_this<AcceptedTransport> {
 public:
  explicit AcceptedTransport(tcp::socket socket) : socket_(std::move(socket)) {}

  void Open(User& user) override {
    user_ = &user;
    // Posted, so that the user isn't called back from within its own call of Open. The user may
    // close before this runs, hence the check.
    asio::post(socket_.get_executor(), [self = shared_from_this()] {
      if (self->user_) self->user_->Opened();
      self->Read();
    });
  }
  // The buffers only point at the caller's bytes, which must stay in place until Written. The list
  // of parts itself may go earlier.
  void Write(std::span<const ByteSpan> parts) override {
    std::vector<asio::const_buffer> buffers;
    for (const ByteSpan part : parts) buffers.emplace_back(part.data(), part.size());
    asio::async_write(socket_, buffers, [self = shared_from_this()](auto error, std::size_t) {
      // A failed write stays silent here. Broken is called only from Read.
      if (!error && self->user_) self->user_->Written();
    });
  }
  void Close() override {
    // Cleared before closing, as the handlers that are cancelled by it still run and must find no
    // user.
    user_ = nullptr;
    std::error_code ignored;
    socket_.close(ignored);
  }
  std::string_view protocol() const override { return "tcp"; }
  std::string ToString() const override { return "accepted"; }
  std::shared_ptr<Rpc::ConnectionInfo> Info() const override {
    return Sockets::Describe<Rpc::TCPConnectionInfo>(socket_);
  }

 private:
  void Read() {
    if (!user_) return;
    socket_.async_read_some(asio::buffer(received_), [self = shared_from_this()](auto error, std::size_t size) {
      if (!self->user_) return;
      if (error) return self->user_->Broken(std::make_exception_ptr(Rpc::ConnectionLostException()));
      // The user may close during this call, so Read checks again before it goes on. The next read
      // starts only afterwards because it overwrites the same buffer.
      self->user_->Received({self->received_.data(), size});
      self->Read();
    });
  }

  tcp::socket socket_;
  User* user_ = nullptr;
  // Longer messages reach the user in several parts.
  std::array<std::uint8_t, 4096> received_;
};

class TcpAcceptor final : public Acceptor, public std::enable_shared_from_this<TcpAcceptor> {
 public:
  explicit TcpAcceptor(asio::io_context& context) : acceptor_(context, {asio::ip::make_address("127.0.0.1"), 0}) {}

  int port() const { return acceptor_.local_endpoint().port(); }
  // Takes one client and then calls itself for the next. Closing the acceptor ends this without a
  // word to `accepted`, while another error is passed on and ends it as well.
  void listen(Accepted accepted) override {
    acceptor_.async_accept([self = shared_from_this(), accepted](std::error_code error, tcp::socket socket) {
      if (error == asio::error::operation_aborted) return;
      if (error) return accepted(nullptr, std::make_exception_ptr(Rpc::SocketException(error.value())));
      accepted(std::make_shared<AcceptedTransport>(std::move(socket)), nullptr);
      self->listen(accepted);
    });
  }
  void close() override {
    std::error_code ignored;
    acceptor_.close(ignored);
  }
  std::string ToString() const override { return "the test's acceptor"; }

 private:
  tcp::acceptor acceptor_;
};

}  // namespace

// `port` is an output: it receives the port that the system chose.
std::shared_ptr<Acceptor> MakeTcpAcceptor(const ConnectionShared& shared, int& port) {
  const auto acceptor = std::make_shared<TcpAcceptor>(shared.network->Context());
  port = acceptor->port();
  return acceptor;
}

}  // namespace Test
