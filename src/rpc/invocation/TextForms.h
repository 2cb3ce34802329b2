#pragma once
#include "rpc/encoding/Values.h"

#include <string>
#include <string_view>

// Identities and versions as texts.
namespace Rpc::Util {

// "category/name", or the name alone. Throws IdentityParseException.
Identity stringToIdentity(std::string_view text);
std::string identityToString(const Identity& identity);

// "1.1". Both throw VersionParseException.
ProtocolVersion stringToProtocolVersion(std::string_view text);
EncodingVersion stringToEncodingVersion(std::string_view text);

}  // namespace Rpc::Util
