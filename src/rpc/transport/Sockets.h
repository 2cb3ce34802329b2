#pragma once
#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/ConnectionI.h"

#include <asio/error.hpp>
#include <asio/ip/address.hpp>

#include <fmt/format.h>

// What the transports over sockets share.
namespace RpcInternal::Sockets {

template <class SocketAddress>
std::string ToText(const SocketAddress& address) {
  return fmt::format("{}:{}", address.address().to_string(), address.port());
}

template <class Exception>
std::exception_ptr Failure(const std::error_code& error) {
  return std::make_exception_ptr(Exception(error.value(), std::make_exception_ptr(std::system_error(error))));
}

// In the family of the address that it is used with.
inline asio::ip::address Source(const std::string& text, const asio::ip::address& remote) {
  const auto source = asio::ip::make_address(text);
  if (!source.is_v4() || remote.is_v4()) return source;
  return asio::ip::make_address_v6(asio::ip::v4_mapped, source.to_v4());
}

// Gives a buffer the size that a property asks for, and warns once where the system grants less. Returns what it is.
template <class Size, class Socket>
int SetBufferSize(Socket& socket, int size, std::string_view name, const ConnectionShared& shared) {
  std::error_code ignored;
  Size actual;
  if (size > 0) socket.set_option(Size(size), ignored);
  socket.get_option(actual, ignored);
  if (size > actual.value()) {
    shared.WarnOnce(fmt::format("{} buffer size: requested size of {} adjusted to {}", name, size, actual.value()));
  }
  return actual.value();
}

template <class Info, class Socket>
std::shared_ptr<Info> Describe(const Socket& socket) {
  const auto info = std::make_shared<Info>();
  std::error_code error;
  const auto local = socket.local_endpoint(error);
  if (!error) {
    info->localAddress = local.address().to_string();
    info->localPort = local.port();
  }
  const auto remote = socket.remote_endpoint(error);
  if (!error) {
    info->remoteAddress = remote.address().to_string();
    info->remotePort = remote.port();
  }
  return info;
}

}  // namespace RpcInternal::Sockets
