/*
 * Carries messages as UDP datagrams, one for each part written, through a single class that plays
 * either side. A client is opened, set up and connected in `Open`; a server is already bound when
 * BindUdpTransport returns, and its `Open` only starts the loop of `Receive` and `Take`.
 * Completion handlers hold a shared pointer to the transport and look at `user_` first: once
 * `Close` or `Break` has cleared it, they do nothing more. Failures of a client's setup or of
 * sending reach the user through `Broken`, whereas a failed bind is thrown.
 */
#include "base/Numbers.h"
#include "rpc/transport/ConnectionInfo.h"
#include "rpc/transport/Resolver.h"
#include "rpc/transport/Sockets.h"

#include <asio/io_context.hpp>
#include <asio/ip/multicast.hpp>
#include <asio/ip/udp.hpp>
#include <asio/ip/v6_only.hpp>
#include <asio/post.hpp>

namespace RpcInternal {

using asio::ip::udp;

namespace {

// Lets 0, which asks for no particular size, and sizes that hold at least both headers pass
// unchanged. Anything smaller, negative ones included, is reported along with the current size and
// becomes 0, as if nothing had been asked for.
int BufferSize(std::string_view direction, int requested, int current, const ConnectionShared& shared) {
  if (requested == 0 || requested > datagramHeaders + Protocol::headerSize - 1) return requested;
  shared.WarnOnce(fmt::format("Invalid Rpc.UDP.{}Size value of {} adjusted to {}", direction, requested, current));
  return 0;
}

// IPv6 names an interface by its index, where 0 leaves the choice to the system; IPv4 names it by
// one of its addresses. For an IPv4 group, an interface name that isn't an address is passed over,
// and the system chooses.
void JoinGroup(udp::socket& socket, const asio::ip::address& group, const std::string& interfaceName) {
  const auto number = Numbers::Read<unsigned>(interfaceName);
  if (group.is_v6()) {
    socket.set_option(asio::ip::multicast::join_group(group.to_v6(), number.value_or(0)));
  } else if (IsNumericAddress(interfaceName)) {
    socket.set_option(asio::ip::multicast::join_group(group.to_v4(), asio::ip::make_address(interfaceName).to_v4()));
  } else {
    socket.set_option(asio::ip::multicast::join_group(group));
  }
}

// The counterpart of JoinGroup for sending, with the same forms of interface names: an index for
// IPv6, an address for IPv4. Any other text leaves the socket's default interface in place.
void SendThrough(udp::socket& socket, bool isIPv6, const std::string& interfaceName) {
  const auto number = Numbers::Read<unsigned>(interfaceName);
  if (isIPv6 && number) socket.set_option(asio::ip::multicast::outbound_interface(*number));
  if (isIPv6 || !IsNumericAddress(interfaceName)) return;
  socket.set_option(asio::ip::multicast::outbound_interface(asio::ip::make_address(interfaceName).to_v4()));
}

// Sends to one address, or receives from anybody. What a datagram meets once it has left nobody hears.
class UdpTransport final : public Transport, public std::enable_shared_from_this<UdpTransport> {
 public:
  UdpTransport(const ConnectionShared& shared, const Endpoint& endpoint, const Address& address, bool isServer)
      : shared_(shared),
        endpoint_(endpoint),
        address_(asio::ip::make_address(address.ip), address.port),
        isServer_(isServer),
        socket_(shared_.network->Context()) {}

  // The port that it is bound to.
  std::uint16_t Bind() {
    Prepare();
    const bool isGroup = address_.address().is_multicast();
    std::error_code ignored;
    // Lets an IPv6 socket take IPv4 datagrams too. Where the system refuses, it is still bound,
    // for IPv6 alone. Like the option below, this has to be set before `bind`.
    if (address_.address().is_v6()) socket_.set_option(asio::ip::v6_only(false), ignored);
    socket_.set_option(udp::socket::reuse_address(true));
    socket_.bind(address_);
    if (isGroup) JoinGroup(socket_, address_.address(), endpoint_.mcastInterface);
    // Asked of the socket rather than taken from `address_`, since binding to port 0 makes the
    // system pick one.
    return socket_.local_endpoint().port();
  }

  void Open(User& user) override {
    user_ = &user;
    std::exception_ptr failure;
    try {
      // A server has nothing to do here, as `Bind` came before.
      if (!isServer_) Connect();
    } catch (const std::system_error& error) {
      failure = Sockets::Failure<Rpc::ConnectFailedException>(error.code());
    }
    // Posted, because the user mustn't be told anything from within `Open`. `Close` may come
    // before this runs, hence the check of `user_`.
    asio::post(socket_.get_executor(), [self = shared_from_this(), failure] {
      if (!self->user_) return;
      if (failure) return std::exchange(self->user_, nullptr)->Broken(failure);
      self->user_->Opened();
      if (self->isServer_) self->Receive();
    });
  }

  // Copies the list of spans but not their bytes. There must be at least one part, as the first is
  // read at once.
  void Write(std::span<const ByteSpan> parts) override {
    parts_.assign(parts.begin(), parts.end());
    WriteNext(0);
  }

  void Close() override {
    user_ = nullptr;
    std::error_code ignored;
    // Cancels what is pending. Those handlers still run afterwards, and find no user.
    socket_.close(ignored);
  }

  std::string_view protocol() const override { return "udp"; }
  std::string ToString() const override {
    std::error_code error;
    // Fails while the socket isn't open, as when BindUdpTransport traces its attempt; a server
    // then shows the address that it is going to bind to.
    const auto local = socket_.local_endpoint(error);
    std::string text = "local address = " + (!error      ? Sockets::ToText(local)
                                             : isServer_ ? Sockets::ToText(address_)
                                                         : "<not bound>");
    if (!isServer_) text += "\nremote address = " + Sockets::ToText(address_);
    if (address_.address().is_multicast()) text += "\nmulticast address = " + Sockets::ToText(address_);
    return text;
  }
  std::shared_ptr<Rpc::ConnectionInfo> Info() const override {
    auto info = Sockets::Describe<Rpc::UDPConnectionInfo>(socket_);
    info->rcvSize = receiveSize_;
    info->sndSize = sendSize_;
    if (!address_.address().is_multicast()) return info;
    info->mcastAddress = address_.address().to_string();
    info->mcastPort = address_.port();
    return info;
  }

 private:
  // Both sides begin here: options can only be set on an open socket, and its address family must
  // be that of `address_`. The sizes read first serve only for BufferSize's warning.
  void Prepare() {
    socket_.open(address_.protocol());
    udp::socket::receive_buffer_size receive;
    udp::socket::send_buffer_size send;
    socket_.get_option(receive);
    socket_.get_option(send);
    const TransportSettings& settings = shared_.settings;
    receiveSize_ = Sockets::SetBufferSize<decltype(receive)>(
        socket_, BufferSize("Rcv", settings.udpRcvSize, receive.value(), shared_), "UDP receive", shared_);
    sendSize_ = Sockets::SetBufferSize<decltype(send)>(
        socket_, BufferSize("Snd", settings.udpSndSize, send.value(), shared_), "UDP send", shared_);
  }

  void Connect() {
    Prepare();
    const bool isGroup = address_.address().is_multicast();
    if (isGroup) SendThrough(socket_, address_.address().is_v6(), endpoint_.mcastInterface);
    // A negative TTL leaves the system's default.
    if (isGroup && endpoint_.mcastTtl >= 0) socket_.set_option(asio::ip::multicast::hops(endpoint_.mcastTtl));
    if (!endpoint_.sourceAddress.empty()) {
      // Port 0 lets the system choose the port, so that only the address is fixed.
      socket_.bind({Sockets::Source(endpoint_.sourceAddress, address_.address()), 0});
    }
    // Sends nothing. It fixes the destination, so that `async_send` needs none, and lets the
    // system report a refused datagram on this socket.
    socket_.connect(address_);
  }

  // Sends one datagram and goes on to the next from its handler, so they leave in order and one at
  // a time. `Written` follows the last.
  void WriteNext(std::size_t index) {
    if (!user_) return;
    socket_.async_send(asio::buffer(parts_[index].data(), parts_[index].size()),
                       [self = shared_from_this(), index](const std::error_code& error, std::size_t) {
                         if (!self->user_) return;
                         // That was said of the datagram before, and kept this one back.
                         if (error == asio::error::connection_refused) return self->WriteNext(index);
                         if (error) return self->Break(error);
                         if (index + 1 < self->parts_.size()) return self->WriteNext(index + 1);
                         self->user_->Written();
                       });
  }

  void Break(const std::error_code& error) {
    // The user is cleared before it is told, so that `Broken` is the last thing it hears, and just
    // once.
    std::exchange(user_, nullptr)->Broken(Sockets::Failure<Rpc::SocketException>(error));
  }

  void Receive() {
    // `Take` may have led to `Close`, which ends the loop here.
    if (!user_) return;
    // One byte more than the largest datagram accepted. With a limit of 1000 the buffer has 1001
    // bytes: a datagram of 1000 is whole, and a size of 1001 shows one that was too long.
    received_.resize(static_cast<std::size_t>(std::min(largestDatagram, receiveSize_ - datagramHeaders)) + 1);
    socket_.async_receive_from(asio::buffer(received_), sender_,
                               [self = shared_from_this()](const std::error_code& error, std::size_t size) {
                                 if (!self->user_ || error == asio::error::operation_aborted) return;
                                 // One that fills the buffer was cut off.
                                 const bool isWhole = !error && size < self->received_.size();
                                 // Datagrams that were cut off, or come from someone other than
                                 // the chosen peer, are dropped without a word to the user.
                                 if (isWhole && (!self->peer_ || *self->peer_ == self->sender_)) self->Take(size);
                                 self->Receive();
                               });
  }

  void Take(std::size_t size) {
    if (endpoint_.connects) peer_ = sender_;  // from then on it hears nobody else
    // The span points into `received_`, which the next datagram overwrites, so the user has to be
    // done with it or copy it before returning.
    user_->Received({received_.data(), size});
  }

  const ConnectionShared& shared_;  // only for while there is a user
  // A copy, so the port that BindUdpTransport stores in the caller's endpoint doesn't show up
  // here.
  const Endpoint endpoint_;
  // The remote address of a client, but the one that a server binds to.
  const udp::endpoint address_;
  const bool isServer_;
  udp::socket socket_;
  udp::endpoint sender_;
  // Set by the first datagram taken, if the endpoint connects; empty means that anybody is heard.
  std::optional<udp::endpoint> peer_;
  int receiveSize_ = 0, sendSize_ = 0;
  User* user_ = nullptr;
  std::vector<ByteSpan> parts_;
  std::vector<std::uint8_t> received_;
};

}  // namespace

std::shared_ptr<Transport> MakeUdpTransport(const ConnectionShared& shared, const Endpoint& endpoint,
                                            const Address& address) {
  return std::make_shared<UdpTransport>(shared, endpoint, address, false);
}

std::shared_ptr<Transport> BindUdpTransport(const ConnectionShared& shared, Endpoint& endpoint) {
  const Address address =
      AddressForServer(endpoint.host, static_cast<std::uint16_t>(endpoint.port), shared.settings.addresses);
  const auto transport = std::make_shared<UdpTransport>(shared, endpoint, address, true);
  if (shared.Traces(&TraceLevels::network, 2)) {
    shared.settings.trace("Network", "attempting to bind to udp socket\n" + transport->ToString());
  }
  try {
    // Binding happens at once and not in `Open`, so the caller learns the actual port, or gets the
    // exception, before there is any user.
    endpoint.port = transport->Bind();
  } catch (const std::system_error& error) {
    std::rethrow_exception(Sockets::Failure<Rpc::SocketException>(error.code()));
  }
  return transport;
}

}  // namespace RpcInternal
