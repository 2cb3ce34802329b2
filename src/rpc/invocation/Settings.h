#pragma once
#include "rpc/transport/Connection.h"
#include "rpc/transport/NetworkProxy.h"

#include <cstdint>
#include <limits>
#include <string>
#include <vector>

namespace Rpc {
class Logger;
class Properties;
enum class EndpointSelectionType { Random, Ordered };
}  // namespace Rpc

namespace RpcInternal {

struct Endpoint;

// What the properties say, with defaults for the rest. Times are in milliseconds; -1 is none.
struct Settings {
  static constexpr std::int32_t kOwn = std::numeric_limits<std::int32_t>::min();

  // Logs a warning for each number that it can't take. Throws Rpc::InitializationException, or a parse exception, for
  // other values that make no sense.
  Settings(const Rpc::Properties& properties, Rpc::Logger& logger);

  void Override(Endpoint& endpoint) const;  // with what holds for all of them

  std::int32_t defaultTimeout = 0;  // of endpoints that name none
  std::int32_t defaultInvocationTimeout = 0;
  std::int32_t defaultLocatorCacheTimeout = 0;  // seconds
  std::int32_t defaultCollocationOptimization = 0;
  // Of all endpoints, or all proxies; kOwn leaves each its own.
  std::int32_t overrideTimeout = 0;
  std::int32_t overrideConnectTimeout = 0;
  std::int32_t overrideCloseTimeout = 0;
  std::int32_t overrideCompress = 0;  // above 0 or not, as the next
  std::int32_t overrideSecure = 0;
  std::string defaultProtocol;
  std::string defaultHost;
  std::string defaultSourceAddress;
  Rpc::EncodingVersion defaultEncoding;
  std::int32_t defaultSlicedFormat = 0;
  Rpc::EndpointSelectionType defaultEndpointSelection;
  std::vector<std::int32_t> retryIntervals;  // the wait before each retry of a call

  ACM clientACM;
  ACM serverACM;
  std::int32_t compressionLevel = 0;
  std::int32_t messageSizeMax = 0;      // bytes
  std::int32_t batchAutoFlushSize = 0;  // bytes; below 1 for never
  AddressRules addresses;
  std::shared_ptr<const NetworkProxy> networkProxy;
  std::int32_t tcpRcvSize = 0, tcpSndSize = 0, udpRcvSize = 0, udpSndSize = 0;

  std::int32_t traceNetwork = 0;
  std::int32_t traceProtocol = 0;
  std::int32_t traceRetry = 0;
  std::int32_t traceSlicing = 0;
  std::int32_t traceLocation = 0;
  std::int32_t warnCallbacks = 0;
  std::int32_t warnEndpoints = 0;
  std::int32_t warnConnections = 0;
  std::int32_t warnDatagrams = 0;

  std::int32_t overrideXorString = 0;
  std::int32_t stringModulus = 0;
  std::int32_t stringAddend = 0;
  std::string typeScope;
  std::string operationPrefix;
  std::string webSocketProtocol;
  std::string webSocketAccept;
};

// What stands below a name, such as "Rpc.ACM.Client"; `acm` for the rest.
ACM ReadACM(const std::string& prefix, ACM acm, const Rpc::Properties& properties, Rpc::Logger& logger);

// "Random" or "Ordered"; throws Rpc::EndpointSelectionTypeParseException.
Rpc::EndpointSelectionType ReadSelection(const std::string& text);

}  // namespace RpcInternal
