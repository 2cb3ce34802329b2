#pragma once
#include "base/Bytes.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// The standard alphabet with padding. Reading throws DataError for anything else.
std::string ToBase64(ByteSpan bytes);
std::vector<std::uint8_t> FromBase64(std::string_view text);

std::string ToHex(ByteSpan bytes);

// MD4 guards data files against damage, not against an enemy. MD5 and SHA-1 are only for peers that ask for them.
std::array<std::uint8_t, 16> Md4(ByteSpan bytes);
std::array<std::uint8_t, 16> Md5(ByteSpan bytes);
std::array<std::uint8_t, 20> Sha1(ByteSpan bytes);
std::array<std::uint8_t, 32> Sha256(ByteSpan bytes);
