#include "rpc/encoding/Values.h"

namespace Rpc {

static constexpr Member identityMembers[] = MEMBERS(Identity, name, category);
constinit const Type Identity::type = StructType<Identity>(identityMembers);

static constexpr Member protocolMembers[] = MEMBERS(ProtocolVersion, major, minor);
constinit const Type ProtocolVersion::type = StructType<ProtocolVersion>(protocolMembers);

static constexpr Member encodingMembers[] = MEMBERS(EncodingVersion, major, minor);
constinit const Type EncodingVersion::type = StructType<EncodingVersion>(encodingMembers);

}  // namespace Rpc
