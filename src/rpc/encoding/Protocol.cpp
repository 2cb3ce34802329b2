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

static FrameHeader ReadHeader(ByteSpan bytes) {
  if (bytes.size() < headerSize) throw Rpc::IllegalMessageSizeException("A message ends within its header.");
  const ByteSpan start = bytes.first(magic.size());
  if (!std::ranges::equal(start, magic)) {
    throw Rpc::BadMagicException("The peer doesn't speak this protocol.", std::vector(start.begin(), start.end()));
  }
  checkSupportedProtocol({bytes[4], bytes[5]});
  checkSupportedProtocolEncoding({bytes[6], bytes[7]});
  return {static_cast<MessageType>(bytes[typeOffset]), static_cast<Compression>(bytes[compressionOffset]),
          ByteReader(bytes.subspan(sizeOffset)).Read<std::int32_t>()};
}

FrameHeader checkHeader(ByteSpan bytes, std::int32_t messageSizeMax) {
  const FrameHeader header = ReadHeader(bytes);
  if (header.size < headerSize) throw Rpc::IllegalMessageSizeException("A message is smaller than its header.");
  if (header.size > messageSizeMax) Ex::throwMemoryLimitException(header.size, messageSizeMax);
  return header;
}

void checkValidation(ByteSpan bytes) {
  const FrameHeader header = ReadHeader(bytes);
  if (header.type != MessageType::ValidateConnection) {
    throw Rpc::ConnectionNotValidatedException("The first message of a connection must validate it.");
  }
  if (header.size != headerSize) {
    throw Rpc::IllegalMessageSizeException("The message that validates a connection has a body.");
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
