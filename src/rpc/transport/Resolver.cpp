/*
 * Turns host names and numeric addresses into lists of addresses that fit the given rules.
 * Accepted filters or maps a single address, and Numeric and LookUp apply it, throwing
 * Rpc::DNSException rather than returning an empty list. Resolve wraps them for clients and
 * delivers the result through the network thread. AddressForServer and OwnAddresses call them
 * directly, so they block their caller while a name is looked up.
 */
#include "rpc/transport/Resolver.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Util.h"
#include "rpc/transport/NetworkThread.h"

#include <asio/io_context.hpp>
#include <asio/ip/host_name.hpp>
#include <asio/ip/tcp.hpp>

namespace RpcInternal {

using asio::ip::tcp;

bool IsNumericAddress(const std::string& host) {
  std::error_code error;
  asio::ip::make_address(host, error);
  return !error;
}

bool IsLoopback(const std::string& address) {
  std::error_code error;
  const auto parsed = asio::ip::make_address(address, error);
  if (error) return false;
  const bool isMapped = parsed.is_v6() && parsed.to_v6().is_v4_mapped();
  return isMapped ? asio::ip::make_address_v4(asio::ip::v4_mapped, parsed.to_v6()).is_loopback() : parsed.is_loopback();
}

bool IsIPv6Supported() {
  asio::io_context context;
  std::error_code error;
  // Opening a socket without connecting it is enough to learn whether the system has the protocol.
  tcp::socket(context).open(tcp::v6(), error);
  return !error;
}

namespace {

// The address as it is used, or none.
std::optional<asio::ip::address> Accepted(const asio::ip::address& address, const AddressRules& rules) {
  if (rules.support == (address.is_v4() ? AddressRules::IPv6 : AddressRules::IPv4)) return {};
  if (!address.is_v4() || !rules.mapsIPv4 || rules.support != AddressRules::Both) return address;
  return asio::ip::make_address_v6(asio::ip::v4_mapped, address.to_v4());
}

std::vector<Address> OfThisDevice(std::uint16_t port, const AddressRules& rules) {
  std::vector<Address> addresses;
  if (rules.support != AddressRules::IPv4) addresses.push_back({"::1", port});
  if (rules.support != AddressRules::IPv6) addresses.push_back({"127.0.0.1", port});
  return addresses;
}

std::vector<Address> Numeric(const std::string& host, std::uint16_t port, const AddressRules& rules) {
  const auto address = Accepted(asio::ip::make_address(host), rules);
  // The code is 0 because no system call failed: the address is valid, but the rules exclude it.
  if (!address) throw Rpc::DNSException(0, host);
  return {{address->to_string(), port}};
}

std::vector<Address> LookUp(const std::string& host, std::uint16_t port, const AddressRules& rules) {
  constexpr int kTries = 6;
  asio::io_context context;
  std::error_code error;
  tcp::resolver::results_type results;
  // Only the error that asks for another try leads to one, six tries in all. Any other outcome
  // ends the loop at once.
  for (int i = 0; i < kTries && (i == 0 || error == asio::error::host_not_found_try_again); ++i) {
    results = tcp::resolver(context).resolve(host, std::to_string(port), tcp::resolver::numeric_service, error);
  }
  if (error) throw Rpc::DNSException(error.value(), host, std::make_exception_ptr(std::system_error(error)));
  std::vector<asio::ip::address> found;
  for (const auto& result : results) {
    if (const auto address = Accepted(result.endpoint().address(), rules)) found.push_back(*address);
  }
  if (found.empty()) throw Rpc::DNSException(0, host);
  if (rules.isRandom) RpcUtilInternal::Collections::Shuffle(found);
  // Shuffling comes before this, since a stable partition keeps the shuffled order within each
  // kind. With prefersIPv6 the test is true for IPv6 addresses, which move to the front; without
  // it, for IPv4 ones.
  std::ranges::stable_partition(found, [&](const auto& address) { return address.is_v4() != rules.prefersIPv6; });
  std::vector<Address> addresses;
  for (const asio::ip::address& address : found) addresses.push_back({address.to_string(), port});
  return addresses;
}

}  // namespace

void Resolve(const std::shared_ptr<NetworkThread>& network, const std::string& host, std::uint16_t port,
             const AddressRules& rules, std::function<void(std::vector<Address>, std::exception_ptr)> answer) {
  // Whatever find throws is caught here and reaches `answer` as the failure. As the result is
  // posted, `answer` doesn't run within Resolve, even where no lookup is needed.
  const auto run = [=, answer = std::move(answer)](auto find) {
    std::vector<Address> addresses;
    std::exception_ptr failure;
    try {
      addresses = find();
    } catch (...) {
      failure = std::current_exception();
    }
    network->Post([=, failure = std::move(failure)] { answer(addresses, failure); });
  };
  if (host.empty()) return run([&] { return OfThisDevice(port, rules); });
  if (IsNumericAddress(host)) return run([&] { return Numeric(host, port, rules); });
  // The thread works on copies, among them the shared pointer to the network thread, because
  // Resolve returns long before a slow lookup ends.
  std::thread([=] { run([&] { return LookUp(host, port, rules); }); }).detach();
}

Address AddressForServer(const std::string& host, std::uint16_t port, const AddressRules& rules) {
  if (host.empty()) return {rules.support == AddressRules::IPv4 ? "0.0.0.0" : "::", port};
  AddressRules plain = rules;
  // Without shuffling, the same results give the same choice, and a server binds to the plain
  // address. The front exists, as both functions throw where they find nothing.
  plain.mapsIPv4 = plain.isRandom = false;
  return (IsNumericAddress(host) ? Numeric(host, port, plain) : LookUp(host, port, plain)).front();
}

std::vector<std::string> OwnAddresses(const AddressRules& rules) {
  AddressRules plain = rules;
  plain.mapsIPv4 = plain.isRandom = false;
  std::vector<std::string> addresses;
  for (const Address& address : LookUp(asio::ip::host_name(), 0, plain)) {
    const auto parsed = asio::ip::make_address(address.ip);
    const bool isLinkLocal = parsed.is_v6() ? parsed.to_v6().is_link_local() : parsed.to_v4().to_uint() >> 16 == 0xA9FE;
    if (!parsed.is_loopback() && !isLinkLocal) addresses.push_back(address.ip);
  }
  return addresses;
}

}  // namespace RpcInternal
