#pragma once
#include "base/Bytes.h"

#include <cstddef>
#include <vector>

namespace Bzip2 {

// `blockSize` is 1 to 9, in units of 100,000 bytes.
std::vector<std::uint8_t> Compress(ByteSpan data, int blockSize = 9);

// The content of one complete stream; what follows it is ignored. Throws DataError where the data is no such stream,
// is damaged or cut off, or holds more than `limit` bytes.
std::vector<std::uint8_t> Decompress(ByteSpan data, std::size_t limit);

}  // namespace Bzip2
