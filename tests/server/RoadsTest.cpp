/*
 * Sends one request over TCP and over WebSocket, each directly, through an HTTP proxy and through
 * a SOCKS proxy, and checks that the same answer comes back. ForwardingProxy runs in a thread of
 * its own: it accepts one client, learns the wanted port from the client's opening request,
 * connects there and then copies bytes both ways until an end closes.
 */
#include "protocol/Classes.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"
#include "rpc/invocation/Communicator.h"
#include "rpc/invocation/Invocation.h"
#include "server/StandInServer.h"

#include <gtest/gtest.h>

#include <asio/connect.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/read_until.hpp>
#include <asio/write.hpp>

using asio::ip::tcp;
using GameSlice::GameServer::MailBoxOpen;

namespace {

// Connects one client on to the port of this device that it asks for.
class ForwardingProxy {
 public:
  explicit ForwardingProxy(bool speaksHttp) : speaksHttp_(speaksHttp) {
    thread_ = std::thread([this] { Run(); });
  }
  ~ForwardingProxy() { thread_.join(); }
  std::string port() const { return std::to_string(acceptor_.local_endpoint().port()); }

 private:
  void Run() {
    tcp::socket client = acceptor_.accept();
    tcp::socket server(context_);
    server.connect({asio::ip::make_address("127.0.0.1"), speaksHttp_ ? AnswerHttp(client) : AnswerSocks(client)});
    // Reading blocks, so each direction needs its own thread; this one uses the two local sockets
    // and is joined before they go.
    std::thread back([&] { Pump(server, client); });
    Pump(client, server);
    back.join();
  }

  std::uint16_t AnswerHttp(tcp::socket& client) {
    std::string head;
    asio::read_until(client, asio::dynamic_buffer(head), "\r\n\r\n");
    asio::write(client, asio::buffer(std::string("HTTP/1.1 200 OK\r\n\r\n")));
    // From "CONNECT host:4061 HTTP/1.1" the text after the first colon is taken, and stoi stops at
    // the space: 4061.
    return static_cast<std::uint16_t>(std::stoi(head.substr(head.find(':') + 1)));
  }
  std::uint16_t AnswerSocks(tcp::socket& client) {
    // A SOCKS4 request with an empty user name is 9 bytes; the port stands high byte first in
    // bytes 2 and 3, so 0F DD is 4061. In the answer 90 means granted.
    std::array<std::uint8_t, 9> request{};
    asio::read(client, asio::buffer(request));
    asio::write(client, asio::buffer(std::array<std::uint8_t, 8>{0, 90}));
    return static_cast<std::uint16_t>(request[2] << 8 | request[3]);
  }
  static void Pump(tcp::socket& from, tcp::socket& to) {
    std::array<char, 4096> bytes;
    std::error_code error;
    while (!error) {
      const std::size_t size = from.read_some(asio::buffer(bytes), error);
      if (size > 0) asio::write(to, asio::buffer(bytes.data(), size), error);
    }
    // Ends the other Pump too, which may be blocked reading from this socket.
    to.shutdown(tcp::socket::shutdown_both, error);
  }

  const bool speaksHttp_;
  asio::io_context context_;
  // Port 0 lets the system pick a free one. context_ must be declared before, as the acceptor is
  // built on it.
  tcp::acceptor acceptor_{context_, {asio::ip::make_address("127.0.0.1"), 0}};
  std::thread thread_;
};

}  // namespace

TEST(Roads, TheSameRequestArrivesOverEach) {
  StandInServer server(0);
  server.On<MailBoxOpen>([](const MailBoxOpen::In& in) {
    auto out = StandInServer::Success<MailBoxOpen>();
    out.game_tables = std::make_shared<Database::game::GameTables>();
    out.game_tables->uid = in.mail_box_uid;
    return out;
  });
  for (const std::string_view protocol : {"tcp", "ws"}) {
    for (const char* const kind : {"", "HTTP", "SOCKS"}) {
      // Declared before the communicator and so destroyed after it, because the proxy's destructor
      // waits until its one connection has ended.
      std::optional<ForwardingProxy> proxy;
      Rpc::Properties properties;
      if (*kind) {
        proxy.emplace(kind == std::string_view("HTTP"));
        properties.setProperty(fmt::format("Rpc.{}ProxyHost", kind), "127.0.0.1");
        properties.setProperty(fmt::format("Rpc.{}ProxyPort", kind), proxy->port());
      }
      Rpc::Communicator communicator({.properties = properties, .logger = {}, .classes = ProtocolClasses()});
      const int port = protocol == "ws" ? server.webSocketPort() : server.port();
      const auto game = communicator.stringToProxy(fmt::format("G:{} -h 127.0.0.1 -p {} -t 5000", protocol, port));
      const auto out = RpcInternal::Call<MailBoxOpen>(game, {{}, 17});
      ASSERT_TRUE(out.game_tables) << protocol << kind;
      EXPECT_EQ(out.game_tables->uid, 17) << protocol << kind;
    }
  }
}
