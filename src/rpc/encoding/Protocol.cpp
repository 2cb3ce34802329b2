#include "rpc/encoding/Protocol.h"

#include "rpc/encoding/Exceptions.h"

namespace RpcInternal::Protocol {

using namespace Rpc::Util;

void checkSupportedProtocol(Rpc::ProtocolVersion version) {
  if (version != currentProtocol) throw Rpc::UnsupportedProtocolException("", version, currentProtocol);
}

void checkSupportedProtocolEncoding(Rpc::EncodingVersion version) {
  if (version != currentProtocolEncoding) {
    throw Rpc::UnsupportedEncodingException("", version, currentProtocolEncoding);
  }
}

void checkSupportedEncoding(Rpc::EncodingVersion version) {
  if (version.major != currentEncoding.major || version.minor > currentEncoding.minor) {
    throw Rpc::UnsupportedEncodingException("", version, currentEncoding);
  }
}

template <class Version>
static Version Compatible(Version version, Version current) {
  return version.major == current.major && version.minor > current.minor ? current : version;
}

Rpc::ProtocolVersion getCompatibleProtocol(Rpc::ProtocolVersion version) {
  return Compatible(version, currentProtocol);
}
Rpc::EncodingVersion getCompatibleEncoding(Rpc::EncodingVersion version) {
  return Compatible(version, currentEncoding);
}

}  // namespace RpcInternal::Protocol
