#include "base/Encoding.h"

#include <algorithm>
#include <fmt/format.h>

// The functions that need no provider to be loaded are the old ones.
#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/evp.h>
#include <openssl/md4.h>
#include <openssl/md5.h>
#include <openssl/sha.h>

std::string ToBase64(ByteSpan bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // the library ends it with a zero
  EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(), static_cast<int>(bytes.size()));
  text.pop_back();
  return text;
}

std::vector<std::uint8_t> FromBase64(std::string_view text) {
  // The library skips blanks and a '-' at the end, and takes a '=' in the middle for a digit.
  constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  const std::string_view padding = text.substr(std::min(text.find_first_not_of(digits), text.size()));
  const bool isWhole = text.size() % 4 == 0 && (padding.empty() || padding == "=" || padding == "==");
  std::vector<std::uint8_t> bytes(text.size() / 4 * 3);
  if (!isWhole || EVP_DecodeBlock(bytes.data(), ToBytes(text).data(), static_cast<int>(text.size())) < 0) {
    throw DataError("The text is no Base64.");
  }
  bytes.resize(bytes.size() - padding.size());
  return bytes;
}

std::string ToHex(ByteSpan bytes) { return fmt::format("{:02x}", fmt::join(bytes, "")); }

std::array<std::uint8_t, 16> Md4(ByteSpan bytes) {
  std::array<std::uint8_t, 16> digest;
  MD4(bytes.data(), bytes.size(), digest.data());
  return digest;
}

std::array<std::uint8_t, 16> Md5(ByteSpan bytes) {
  std::array<std::uint8_t, 16> digest;
  MD5(bytes.data(), bytes.size(), digest.data());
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
