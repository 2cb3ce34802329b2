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

bool IsNumericAddress(const std::string& host);

// The addresses of a host, IPv4 first; an empty one is this device. `answer` runs once on the network thread, with a
// failure where there is none, and not at all once that thread has ended. Names are looked up on a thread of their own
// that nobody waits for, because the system can take very long.
void Resolve(const std::shared_ptr<NetworkThread>& network, const std::string& host, std::uint16_t port,
             std::function<void(std::vector<Address> addresses, std::exception_ptr failure)> answer);

}  // namespace RpcInternal
