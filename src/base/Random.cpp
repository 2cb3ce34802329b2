/*
 * Fills the buffer from the system's random source, asking again for what a short or interrupted
 * read left open and throwing on any other failure.
 */
#include "base/Random.h"

#include <cerrno>
#include <sys/random.h>
#include <system_error>

void SecureRandomBytes(std::span<std::uint8_t> bytes) {
  while (!bytes.empty()) {
    const ssize_t count = getrandom(bytes.data(), bytes.size(), 0);
    if (count < 0 && errno != EINTR) {
      throw std::system_error(errno, std::generic_category(), "The system gives no secure random numbers");
    }
    if (count > 0) bytes = bytes.subspan(static_cast<std::size_t>(count));
  }
}
