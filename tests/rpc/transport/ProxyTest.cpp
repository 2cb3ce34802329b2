/*
 * Connects a ConnectionFactory through SOCKS and HTTP proxies which the test plays itself. A
 * Listener stands for the proxy, checks the request byte for byte and sends the answer in chosen
 * pieces. The factory's callback then tells through Events whether the connection was made. A
 * second test looks at the requests alone, for an IPv6 address.
 */
#include "rpc/transport/NetworkProxy.h"

#include "rpc/encoding/Exceptions.h"
#include "tests/rpc/transport/Peer.h"

using namespace RpcInternal;
using namespace Test;
using namespace std::string_literals;

// A server behind a proxy is reached through it, also where the proxy's answer comes in pieces, or with the first bytes
// of the server.
TEST(NetworkProxyTest, ConnectsOn) {
  struct Row {
    std::shared_ptr<const NetworkProxy> (*make)(std::string, std::uint16_t);
    std::string request;
    std::vector<std::string> answer;
    std::string_view heard;
  };
  const std::string socks = "\x04\x01\x03\xE8\x0A\x01\x02\x03"s + '\0', granted = "\0\x5A"s + "123456";
  const std::string http = "CONNECT 10.1.2.3:1000 HTTP/1.1\r\nHost: 10.1.2.3:1000\r\n\r\n";
  // The server's first message, 14 bytes long. Sent in one piece with the proxy's answer, it must
  // still reach the connection behind it.
  const std::string validation(ToText(Bytes("FE FF FE FF 01 00 01 00 03 00 0E 00 00 00")));
  const Row rows[] = {
      {MakeSOCKSNetworkProxy, socks, {granted.substr(0, 3), granted.substr(3), validation}, "connected"},
      {MakeSOCKSNetworkProxy, socks, {granted + validation}, "connected"},
      {MakeSOCKSNetworkProxy, socks, {"\0\x5B"s + "123456"}, "Rpc::ConnectFailedException"},
      {MakeHTTPNetworkProxy, http, {"HTTP/1.1 200 Connection", " established\r\n\r\n" + validation}, "connected"},
      {MakeHTTPNetworkProxy, http, {"HTTP/1.1 407 No\r\n\r\n"}, "Rpc::ConnectFailedException"},
      {MakeHTTPNetworkProxy, http, {"SSH-2.0\r\n\r\n"}, "Rpc::ConnectFailedException"},
  };
  for (const Row& row : rows) {
    Listener listener;
    // Declared before the factory, whose callback refers to it, and so destroyed after it.
    Events events;
    const Endpoint endpoint = listener.Endpoint();
    ConnectionFactory factory(Context(), {.proxy = row.make("localhost", static_cast<std::uint16_t>(endpoint.port))});
    factory.Connect({{.host = "10.1.2.3", .port = 1000}}, [&](const auto& made, bool, const auto& failure) {
      events.Add(made ? "connected" : NameOf(failure));
    });
    Peer peer = listener.Accept();
    EXPECT_EQ(ToText(peer.ReadBytes(row.request.size())), row.request);
    for (const std::string& part : row.answer) {
      peer.Write(ToBytes(part));
      // Gives the client time to read this piece before the next one, which could otherwise arrive
      // together with it.
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_EQ(events.Next(), row.heard);
  }
}

TEST(NetworkProxyTest, OneOfVersion4KnowsNoLongAddresses) {
  // A version 4 request has room for just four address bytes. HTTP takes the address as text, in
  // brackets to set it off from the port.
  EXPECT_THROW(MakeSOCKSNetworkProxy("a", 1)->Request({"::1", 1}), Rpc::FeatureNotSupportedException);
  EXPECT_TRUE(ToText(MakeHTTPNetworkProxy("a", 1)->Request({"::1", 1})).starts_with("CONNECT [::1]:1 HTTP/1.1\r\n"));
}
