#pragma once
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace RpcInternal {

class NetworkThread;

struct Address {
  std::string ip;
  std::uint16_t port = 0;
};

// Which addresses of a host are used, and in which order.
struct AddressRules {
  enum Support { IPv4, IPv6, Both } support = Both;
  bool mapsIPv4 = false;  // to IPv6, "::ffff:10.0.0.1": some mobile networks only carry that
  bool prefersIPv6 = false;
  bool isRandom = false;  // among those of a kind
};

bool IsNumericAddress(const std::string& host);
bool IsLoopback(const std::string& address);  // one of this device
bool IsIPv6Supported();

// The addresses of a host; an empty one is this device. `answer` runs once on the network thread, with a failure where
// there is none, and not at all once that thread has ended. Names are looked up on a thread of their own that nobody
// waits for, because the system can take very long.
void Resolve(const std::shared_ptr<NetworkThread>& network, const std::string& host, std::uint16_t port,
             const AddressRules& rules,
             std::function<void(std::vector<Address> addresses, std::exception_ptr failure)> answer);

// What a server on this device listens on: all its addresses for an empty host. May take long for a name.
Address AddressForServer(const std::string& host, std::uint16_t port, const AddressRules& rules);

// Those by which others reach this device. Throws Rpc::DNSException where it doesn't know its own name.
std::vector<std::string> OwnAddresses(const AddressRules& rules);

}  // namespace RpcInternal
