#pragma once
#include <map>
#include <string>

// What a connection tells about itself to whoever asks.
namespace Rpc {

struct ConnectionInfo {
  virtual ~ConnectionInfo() = default;

  bool incoming = false;  // accepted by an adapter
  std::string adapterName{};
  std::string connectionId{};
  int rcvSize = 0;  // of the socket's buffers, in bytes
  int sndSize = 0;
};

struct IPConnectionInfo : ConnectionInfo {
  std::string localAddress{};
  int localPort = -1;  // -1 where nothing is known
  std::string remoteAddress{};
  int remotePort = -1;
};

struct TCPConnectionInfo : IPConnectionInfo {};

struct UDPConnectionInfo : IPConnectionInfo {
  std::string mcastAddress{};
  int mcastPort = -1;
};

struct WSConnectionInfo : TCPConnectionInfo {
  std::map<std::string, std::string> headers{};  // of the server's answer to the handshake
};

struct EndpointInfo {
  virtual ~EndpointInfo() = default;
};

struct IPEndpointInfo : EndpointInfo {
  std::string host{};
  std::string sourceAddress{};
};

}  // namespace Rpc
