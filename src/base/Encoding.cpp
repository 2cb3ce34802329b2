#include "base/Encoding.h"

#include <fmt/format.h>

// The functions that need no provider to be loaded are the old ones.
#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/evp.h>
#include <openssl/md4.h>
#include <openssl/sha.h>

std::string ToBase64(ByteSpan bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // the library ends it with a zero
  EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(), static_cast<int>(bytes.size()));
  text.pop_back();
  return text;
}

std::vector<std::uint8_t> FromBase64(std::string_view text) {
  const std::size_t end = text.find_last_not_of('=') + 1;
  const std::size_t padding = text.size() - end;
  std::vector<std::uint8_t> bytes(text.size() / 4 * 3);
  const bool isWhole = text.size() % 4 == 0 && padding <= 2 && text.find_first_of(" \t\r\n") == std::string_view::npos;
  if (!isWhole || EVP_DecodeBlock(bytes.data(), ToBytes(text).data(), static_cast<int>(text.size())) < 0) {
    throw DataError("The text is no Base64.");
  }
  bytes.resize(bytes.size() - padding);
  return bytes;
}

std::string ToHex(ByteSpan bytes) { return fmt::format("{:02x}", fmt::join(bytes, "")); }

std::array<std::uint8_t, 16> Md4(ByteSpan bytes) {
  std::array<std::uint8_t, 16> digest;
  MD4(bytes.data(), bytes.size(), digest.data());
  return digest;
}

std::array<std::uint8_t, 20> Sha1(ByteSpan bytes) {
  std::array<std::uint8_t, 20> digest;
  SHA1(bytes.data(), bytes.size(), digest.data());
  return digest;
}

std::array<std::uint8_t, 32> Sha256(ByteSpan bytes) {
  std::array<std::uint8_t, 32> digest;
  SHA256(bytes.data(), bytes.size(), digest.data());
  return digest;
}
