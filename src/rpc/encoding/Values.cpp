#include "rpc/encoding/Values.h"

namespace Rpc {

static constexpr Member identityMembers[] = {MEMBER(Identity, name), MEMBER(Identity, category)};
constinit const Type Identity::type = StructType<Identity>(identityMembers);

static constexpr Member protocolMembers[] = {MEMBER(ProtocolVersion, major), MEMBER(ProtocolVersion, minor)};
constinit const Type ProtocolVersion::type = StructType<ProtocolVersion>(protocolMembers);

static constexpr Member encodingMembers[] = {MEMBER(EncodingVersion, major), MEMBER(EncodingVersion, minor)};
constinit const Type EncodingVersion::type = StructType<EncodingVersion>(encodingMembers);

}  // namespace Rpc
