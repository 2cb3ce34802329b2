#pragma once
#include "base/Bytes.h"

#include <optional>
#include <string>
#include <vector>

// Base64 as it stands in messages between programs: in lines of 76 characters, and read leniently. The strict form is
// in base/Encoding.h.
namespace RpcUtilInternal::Base64 {

std::string encode(ByteSpan bytes);
// Passes over characters that are no Base64; none when there is nothing else.
std::optional<std::vector<std::uint8_t>> decode(std::string_view text);
bool isBase64(char c);

}  // namespace RpcUtilInternal::Base64
