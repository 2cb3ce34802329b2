/*
 * Carries bytes over a TCP socket and reports to a user what happens to it. Open prepares the
 * socket and starts to connect, Connected reports the outcome, and from then on a single read is
 * pending at a time, each one starting the next. The handlers hold a shared pointer to the
 * transport, so it outlives its pending operations. They look at user_ before they report, as
 * Close and Break clear it.
 */
#include "rpc/transport/ConnectionInfo.h"
#include "rpc/transport/Resolver.h"
#include "rpc/transport/Sockets.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/write.hpp>

namespace RpcInternal {

using asio::ip::tcp;
using Sockets::Failure;

namespace {

// A refusal gets an exception type of its own, so that callers can tell it from other failures to
// connect.
std::exception_ptr ConnectFailure(const std::error_code& error) {
  if (error == asio::error::connection_refused) return Failure<Rpc::ConnectionRefusedException>(error);
  return Failure<Rpc::ConnectFailedException>(error);
}

// An end of the connection by the peer or the network becomes ConnectionLostException, and any
// other error a SocketException. The system's error stays attached as the cause.
std::exception_ptr TransferFailure(const std::error_code& error) {
  const std::error_code lost[] = {asio::error::eof,
                                  asio::error::connection_reset,
                                  asio::error::broken_pipe,
                                  asio::error::network_down,
                                  asio::error::network_reset,
                                  asio::error::shut_down,
                                  asio::error::connection_aborted};
  if (std::ranges::find(lost, error) != std::end(lost)) return Failure<Rpc::ConnectionLostException>(error);
  return Failure<Rpc::SocketException>(error);
}

class TcpTransport final : public Transport, public std::enable_shared_from_this<TcpTransport> {
 public:
  TcpTransport(const ConnectionShared& shared, const Address& address, const std::string& source)
      : shared_(shared),
        socket_(shared_.network->Context()),
        remote_(asio::ip::make_address(address.ip), address.port),
        source_(source) {}

  void Open(User& user) override {
    user_ = &user;
    std::error_code error;
    socket_.open(remote_.protocol(), error);
    // Port 0 leaves the choice of the local port to the system. Binding has to come before
    // connecting.
    if (!error && !source_.empty()) socket_.bind({Sockets::Source(source_, remote_.address()), 0}, error);
    if (!error) socket_.set_option(tcp::no_delay(true), error);
    if (!error) socket_.set_option(tcp::socket::keep_alive(true), error);
    if (error) {
      // The failure is posted, so that the user isn't called back from within its own call of
      // Open.
      asio::post(socket_.get_executor(), [self = shared_from_this(), error] { self->Break(ConnectFailure(error)); });
      return;
    }
    const TransportSettings& settings = shared_.settings;
    // The sizes are set before connecting because TCP agrees on the scaling of its receive window
    // during the handshake.
    receiveSize_ =
        Sockets::SetBufferSize<tcp::socket::receive_buffer_size>(socket_, settings.tcpRcvSize, "TCP receive", shared_);
    sendSize_ =
        Sockets::SetBufferSize<tcp::socket::send_buffer_size>(socket_, settings.tcpSndSize, "TCP send", shared_);
    socket_.async_connect(remote_,
                          [self = shared_from_this()](const std::error_code& error) { self->Connected(error); });
  }

  void Write(std::span<const ByteSpan> parts) override {
    // These are only pointers and sizes. The caller has to keep the bytes themselves unchanged
    // until Written.
    std::vector<asio::const_buffer> buffers;
    for (const ByteSpan part : parts) buffers.emplace_back(part.data(), part.size());
    // Asio asks this before each portion how much may go next, and 0 ends the write. A message of
    // 2.5 MiB takes three portions or more, and WasWriting tells the user of the progress between
    // them. The plain `this` is valid here since the completion handler holds the transport.
    const auto goesOn = [this](const std::error_code& error, std::size_t written) -> std::size_t {
      constexpr std::size_t kAtOnce = 1 << 20;
      if (error || !user_) return 0;
      if (written > 0) user_->WasWriting();
      return kAtOnce;
    };
    // Reading tells of failures: before the end, the peer may have said why it hangs up.
    asio::async_write(socket_, std::move(buffers), goesOn,
                      [self = shared_from_this()](const std::error_code& error, std::size_t) {
                        if (!error && self->user_) self->user_->Written();
                      });
  }

  void Close() override {
    // Cleared first, so that the handlers which closing the socket cancels find nobody to tell.
    user_ = nullptr;
    std::error_code ignored;
    socket_.close(ignored);
  }

  std::string_view protocol() const override { return "tcp"; }
  std::string ToString() const override {
    return fmt::format("local address = {}\nremote address = {}", local_, Sockets::ToText(remote_));
  }
  std::shared_ptr<Rpc::ConnectionInfo> Info() const override {
    auto info = Sockets::Describe<Rpc::TCPConnectionInfo>(socket_);
    info->rcvSize = receiveSize_;
    info->sndSize = sendSize_;
    return info;
  }

 private:
  void Connected(std::error_code error) {
    if (!user_) return;
    // The local end is asked for only after a success, so an error from connecting isn't
    // overwritten.
    const tcp::endpoint local = error ? tcp::endpoint() : socket_.local_endpoint(error);
    // A port that nobody listens on can be the one that the system gives to this side.
    if (!error && local == remote_) error = asio::error::connection_refused;
    if (error) return Break(ConnectFailure(error));
    local_ = Sockets::ToText(local);
    // The user may close the transport in here, which is why Read checks user_ before it starts.
    user_->Opened();
    Read();
  }

  void Read() {
    if (!user_) return;
    socket_.async_read_some(asio::buffer(received_),
                            [self = shared_from_this()](const std::error_code& error, std::size_t size) {
                              if (error) return self->Break(TransferFailure(error));
                              // The next read fills the same buffer, so the view holds only until
                              // Received returns.
                              if (self->user_) self->user_->Received({self->received_.data(), size});
                              self->Read();
                            });
  }

  void Break(const std::exception_ptr& reason) {
    // The user is forgotten before it is called, so it hears of one failure at most and may call
    // Close from there.
    if (User* const user = std::exchange(user_, nullptr)) user->Broken(reason);
  }

  const ConnectionShared& shared_;  // only for while there is a user
  tcp::socket socket_;
  const tcp::endpoint remote_;
  const std::string source_;
  std::string local_ = "<not bound>";
  int receiveSize_ = 0, sendSize_ = 0;
  User* user_ = nullptr;  // none once it needn't be told anything more
  std::array<std::uint8_t, 16 * 1024> received_;
};

}  // namespace

std::shared_ptr<Transport> MakeTcpTransport(const ConnectionShared& shared, const Address& address,
                                            const std::string& sourceAddress) {
  return std::make_shared<TcpTransport>(shared, address, sourceAddress);
}

}  // namespace RpcInternal
