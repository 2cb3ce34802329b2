/*
 * Makes Guids from secure random bytes, with the version and variant bits set.
 */
#include "base/Guid.h"

#include "base/Random.h"

Guid Guid::New() {
  Guid guid;
  SecureRandomBytes(guid.bytes);
  guid.bytes[7] = static_cast<std::uint8_t>((guid.bytes[7] & 0x0f) | 0x40);  // says: random
  // The top two bits, 10, mark the standard variant.
  guid.bytes[8] = static_cast<std::uint8_t>((guid.bytes[8] & 0x3f) | 0x80);
  return guid;
}
