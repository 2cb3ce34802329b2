/*
 * Reaches a server by way of an HTTP or SOCKS4 proxy. The two proxy classes hold no state of a
 * connection: Request builds the bytes that ask for a target, and Finish judges the bytes that
 * came back. ProxyTransport stands between a user and the transport to the proxy, as the user of
 * that lower transport. It sends the request once the lower one opens, gathers the answer, and
 * reports Opened only when the request is written and the answer accepted. After that it passes
 * bytes on unchanged.
 */
#include "rpc/transport/NetworkProxy.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/ConnectionInfo.h"
#include "rpc/transport/HttpParser.h"
#include "rpc/transport/Transport.h"

#include <asio/ip/address.hpp>
#include <fmt/format.h>

namespace RpcInternal {

namespace {

class HTTPNetworkProxy final : public NetworkProxy {
 public:
  using NetworkProxy::NetworkProxy;
  std::string_view getName() const override { return "HTTP"; }

  std::vector<std::uint8_t> Request(const Address& target) const override {
    const bool isIPv6 = target.ip.find(':') != target.ip.npos;
    const std::string address = fmt::format(fmt::runtime(isIPv6 ? "[{}]:{}" : "{}:{}"), target.ip, target.port);
    const std::string request = fmt::format("CONNECT {0} HTTP/1.1\r\nHost: {0}\r\n\r\n", address);
    return {request.begin(), request.end()};
  }

  std::optional<std::size_t> Finish(ByteSpan answer) const override {
    constexpr std::size_t kLongest = 64 * 1024;
    const auto end = HttpParser::isCompleteMessage(answer);
    // Checks the length of a whole answer, or else what has gathered so far, so a proxy that never
    // ends its header can't make the buffer grow without bound.
    if (end.value_or(answer.size()) > kLongest) throw Rpc::ConnectFailedException();
    if (!end) return {};
    try {
      if (HttpParser(ToText(answer.first(*end))).status() == 200) return end;
    } catch (const Rpc::ProtocolException&) {
      // An answer that can't be parsed counts as a failed connection like a refusal does, with the
      // parser's exception kept as the cause.
      throw Rpc::ConnectFailedException(0, std::current_exception());
    }
    throw Rpc::ConnectFailedException();
  }
};

class SOCKSNetworkProxy final : public NetworkProxy {
 public:
  using NetworkProxy::NetworkProxy;
  std::string_view getName() const override { return "SOCKS"; }
  AddressRules::Support getProtocolSupport() const override { return AddressRules::IPv4; }

  std::vector<std::uint8_t> Request(const Address& target) const override {
    constexpr std::uint8_t kVersion = 4, kConnect = 1;
    const auto address = asio::ip::make_address(target.ip);
    if (!address.is_v4()) throw Rpc::FeatureNotSupportedException("SOCKS4 only supports IPv4 addresses");
    std::vector<std::uint8_t> request{kVersion, kConnect, static_cast<std::uint8_t>(target.port >> 8),
                                      static_cast<std::uint8_t>(target.port)};
    for (const std::uint8_t byte : address.to_v4().to_bytes()) request.push_back(byte);
    request.push_back(0);  // the end of the user's name
    return request;
  }

  std::optional<std::size_t> Finish(ByteSpan answer) const override {
    constexpr std::size_t kSize = 8;
    constexpr std::uint8_t kGranted = 90;
    // Fewer than eight bytes is no verdict yet, even where the second byte already tells of a
    // refusal.
    if (answer.size() < kSize) return {};
    if (answer[0] != 0 || answer[1] != kGranted) throw Rpc::ConnectFailedException();
    return kSize;
  }
};

// Opens once the proxy has connected on, and only passes bytes from there.
class ProxyTransport final : public Transport, Transport::User, public std::enable_shared_from_this<ProxyTransport> {
 public:
  ProxyTransport(std::shared_ptr<const NetworkProxy> proxy, const Address& target, std::shared_ptr<Transport> below)
      : proxy_(std::move(proxy)), target_(target), below_(std::move(below)) {}

  void Open(Transport::User& user) override {
    user_ = &user;
    below_->Open(*this);
  }
  void Write(std::span<const ByteSpan> parts) override { below_->Write(parts); }
  void Close() override {
    user_ = nullptr;
    below_->Close();
  }
  std::string_view protocol() const override { return below_->protocol(); }
  std::string ToString() const override {
    constexpr std::string_view kRemote = "remote address";
    std::string text = below_->ToString();
    const std::size_t remote = text.find(kRemote);
    // The lower transport's remote end is the proxy, so its label changes to, say, "SOCKS proxy
    // address", and the target is added below as the remote address.
    if (remote != text.npos) text.replace(remote, kRemote.size(), fmt::format("{} proxy address", proxy_->getName()));
    return text + fmt::format("\nremote address = {}:{}", target_.ip, target_.port);
  }
  std::shared_ptr<Rpc::ConnectionInfo> Info() const override { return below_->Info(); }

 private:
  void Opened() override {
    const auto self = shared_from_this();
    try {
      // The request is a member because Write takes views of the bytes, which have to last until
      // Written.
      request_ = proxy_->Request(target_);
      const ByteSpan parts[] = {request_};
      below_->Write(parts);
    } catch (const Rpc::LocalException&) {
      Broken(std::current_exception());
    }
  }

  void Received(ByteSpan bytes) override {
    if (isOpen_) return user_->Received(bytes);
    answer_.insert(answer_.end(), bytes.begin(), bytes.end());
    Continue();
  }

  void WasWriting() override {
    if (user_ && isOpen_) user_->WasWriting();
  }
  void Written() override {
    // The first Written belongs to the proxy's request and is kept from the user, who hasn't
    // written anything yet.
    if (isOpen_ && user_) return user_->Written();
    isAsked_ = true;
    Continue();
  }

  void Continue() {
    const auto self = shared_from_this();
    // The answer may come in before Written does. Opening then would pass the request's own
    // Written on to the user, so both have to be there, in either order.
    if (!user_ || !isAsked_) return;
    try {
      const auto end = proxy_->Finish(answer_);
      if (!end) return;
      isOpen_ = true;
      // The target's first bytes can arrive together with the proxy's answer. With 20 bytes
      // gathered and an answer of 8, the other 12 are handed on after Opened.
      const std::vector<std::uint8_t> rest(answer_.begin() + static_cast<std::ptrdiff_t>(*end), answer_.end());
      answer_ = {};
      user_->Opened();
      // The user may have closed the transport during Opened, so user_ is looked at again.
      if (user_ && !rest.empty()) user_->Received(rest);
    } catch (const Rpc::LocalException&) {
      Broken(std::current_exception());
    }
  }

  void Broken(std::exception_ptr reason) override {
    // Clearing user_ before the call means that the user hears of a failure once at most, and that
    // a late answer is ignored by Continue.
    if (Transport::User* const user = std::exchange(user_, nullptr)) user->Broken(std::move(reason));
  }

  const std::shared_ptr<const NetworkProxy> proxy_;
  const Address target_;
  const std::shared_ptr<Transport> below_;
  Transport::User* user_ = nullptr;
  bool isAsked_ = false;  // the proxy has the request
  bool isOpen_ = false;
  std::vector<std::uint8_t> request_, answer_;
};

}  // namespace

std::shared_ptr<const NetworkProxy> MakeHTTPNetworkProxy(std::string host, std::uint16_t port) {
  return std::make_shared<HTTPNetworkProxy>(std::move(host), port);
}
std::shared_ptr<const NetworkProxy> MakeSOCKSNetworkProxy(std::string host, std::uint16_t port) {
  return std::make_shared<SOCKSNetworkProxy>(std::move(host), port);
}

std::shared_ptr<Transport> MakeProxyTransport(std::shared_ptr<const NetworkProxy> proxy, const Address& target,
                                              std::shared_ptr<Transport> below) {
  return std::make_shared<ProxyTransport>(std::move(proxy), target, std::move(below));
}

}  // namespace RpcInternal
