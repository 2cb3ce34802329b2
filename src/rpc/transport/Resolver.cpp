#include "rpc/transport/Resolver.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/NetworkThread.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>

namespace RpcInternal {

using asio::ip::tcp;

bool IsNumericAddress(const std::string& host) {
  std::error_code error;
  asio::ip::make_address(host, error);
  return !error;
}

static std::vector<Address> LookUp(const std::string& host, std::uint16_t port) {
  constexpr int kTries = 6;
  asio::io_context context;
  std::error_code error;
  tcp::resolver::results_type results;
  for (int i = 0; i < kTries && (i == 0 || error == asio::error::host_not_found_try_again); ++i) {
    results = tcp::resolver(context).resolve(host, std::to_string(port), tcp::resolver::numeric_service, error);
  }
  if (error) throw Rpc::DNSException(error.value(), host, std::make_exception_ptr(std::system_error(error)));
  std::vector<Address> addresses;
  for (const bool wantsIPv4 : {true, false}) {
    for (const auto& result : results) {
      const asio::ip::address address = result.endpoint().address();
      if (address.is_v4() == wantsIPv4) addresses.push_back({address.to_string(), port});
    }
  }
  if (addresses.empty()) throw Rpc::DNSException(0, host);
  return addresses;
}

void Resolve(const std::shared_ptr<NetworkThread>& network, const std::string& host, std::uint16_t port,
             std::function<void(std::vector<Address>, std::exception_ptr)> answer) {
  if (host.empty() || IsNumericAddress(host)) {
    std::vector<Address> addresses{{host, port}};
    if (host.empty()) addresses = {{"::1", port}, {"127.0.0.1", port}};
    network->Post([answer = std::move(answer), addresses = std::move(addresses)] { answer(addresses, nullptr); });
    return;
  }
  std::thread([=, answer = std::move(answer)] {
    std::vector<Address> addresses;
    std::exception_ptr failure;
    try {
      addresses = LookUp(host, port);
    } catch (...) {
      failure = std::current_exception();
    }
    network->Post([=, failure = std::move(failure)] { answer(addresses, failure); });
  }).detach();
}

}  // namespace RpcInternal
