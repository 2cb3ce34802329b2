#pragma once
#include "base/Bytes.h"
#include "rpc/transport/Resolver.h"

#include <memory>
#include <optional>

namespace RpcInternal {

struct ConnectionShared;
class Transport;

// A server that connects on to others: what it is asked, and what it says.
class NetworkProxy {
 public:
  NetworkProxy(std::string host, std::uint16_t port) : host(std::move(host)), port(port) {}
  virtual ~NetworkProxy() = default;

  virtual std::string_view getName() const = 0;
  virtual AddressRules::Support getProtocolSupport() const { return AddressRules::Both; }  // for the targets
  virtual std::vector<std::uint8_t> Request(const Address& target) const = 0;
  // How long its answer is; none while that isn't whole. Throws Rpc::ConnectFailedException for a refusal.
  virtual std::optional<std::size_t> Finish(ByteSpan answer) const = 0;

  const std::string host;
  const std::uint16_t port;
};

std::shared_ptr<const NetworkProxy> MakeHTTPNetworkProxy(std::string host, std::uint16_t port);
std::shared_ptr<const NetworkProxy> MakeSOCKSNetworkProxy(std::string host, std::uint16_t port);  // version 4

// On top of a connection to the proxy, which isn't open yet.
std::shared_ptr<Transport> MakeProxyTransport(std::shared_ptr<const NetworkProxy> proxy, const Address& target,
                                              std::shared_ptr<Transport> below);

}  // namespace RpcInternal
