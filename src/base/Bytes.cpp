/*
 * Covers the rare paths of ByteReader and ByteWriter: failing and growing.
 */
#include "base/Bytes.h"

#include <algorithm>
#include <fmt/format.h>

void ByteReader::ThrowTooShort(std::size_t count) const {
  throw DataError(
      fmt::format("The data ends at byte {}, but {} more are needed from byte {}.", end_ - begin_, count, Position()));
}

// At least doubles, so many small writes seldom copy: 64 full bytes and 200 more give max(64, 128,
// 264) = 264.
void ByteWriter::Enlarge(std::size_t count) {
  const std::size_t capacity = std::max({std::size_t{64}, capacity_ * 2, size_ + count});
  auto larger = std::make_unique_for_overwrite<std::uint8_t[]>(capacity);
  if (size_ > 0) std::memcpy(larger.get(), data_.get(), size_);
  data_ = std::move(larger);
  capacity_ = capacity;
}
