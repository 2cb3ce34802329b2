/*
 * Runs whole buffers through libbz2's streaming calls. Both directions loop alike: Feed hands over
 * input once the last piece is used up, GiveRoom points the library at the free end of the output,
 * and the drop in avail_out tells how much was written. Feed shortens the span it is given, so an
 * empty one means that the last piece was handed over, not that it was read.
 */
#include "base/Bzip2.h"

#include <algorithm>
#include <bzlib.h>
#include <fmt/format.h>
#include <limits>
#include <new>

namespace Bzip2 {

namespace {

constexpr std::size_t kLargestPiece = std::numeric_limits<unsigned>::max() / 2;

// Hands the library its next piece of input and room for output: it counts in 32 bits.
void Feed(bz_stream& stream, ByteSpan& input) {
  if (stream.avail_in > 0 || input.empty()) return;
  const std::size_t count = std::min(input.size(), kLargestPiece);
  stream.next_in = const_cast<char*>(reinterpret_cast<const char*>(input.data()));
  stream.avail_in = static_cast<unsigned>(count);
  input = input.subspan(count);
}

// Needed before each library call, since a resize may have moved the output.
void GiveRoom(bz_stream& stream, std::vector<std::uint8_t>& output, std::size_t used) {
  stream.next_out = reinterpret_cast<char*>(output.data() + used);
  stream.avail_out = static_cast<unsigned>(std::min(output.size() - used, kLargestPiece));
}

}  // namespace

std::vector<std::uint8_t> Compress(ByteSpan data, int blockSize) {
  bz_stream stream{};
  if (BZ2_bzCompressInit(&stream, blockSize, 0, 0) != BZ_OK) throw std::bad_alloc();
  // Frees the library's state on every way out, exceptions included.
  const std::unique_ptr<bz_stream, int (*)(bz_stream*)> end(&stream, BZ2_bzCompressEnd);
  std::vector<std::uint8_t> output(data.size() + data.size() / 100 + 600);  // the library's own bound
  std::size_t used = 0;
  for (int state = BZ_RUN_OK; state != BZ_STREAM_END;) {
    Feed(stream, data);
    GiveRoom(stream, output, used);
    const unsigned room = stream.avail_out;
    // Finishing may begin only once the last piece is handed over, as no input may be added after
    // that. Empty data finishes at once.
    state = BZ2_bzCompress(&stream, data.empty() ? BZ_FINISH : BZ_RUN);
    used += room - stream.avail_out;
  }
  output.resize(used);
  return output;
}

std::vector<std::uint8_t> Decompress(ByteSpan data, std::size_t limit) {
  bz_stream stream{};
  if (BZ2_bzDecompressInit(&stream, 0, 0) != BZ_OK) throw std::bad_alloc();
  const std::unique_ptr<bz_stream, int (*)(bz_stream*)> end(&stream, BZ2_bzDecompressEnd);
  // Room for one byte more than allowed tells a full result from one that is too long.
  const std::size_t most = limit + 1;
  std::vector<std::uint8_t> output(std::min(most, data.size() * 4 + 1024));
  std::size_t used = 0;
  while (true) {
    Feed(stream, data);
    GiveRoom(stream, output, used);
    const unsigned room = stream.avail_out;
    const int state = BZ2_bzDecompress(&stream);
    used += room - stream.avail_out;
    // Tested before the end of the stream, so that a complete stream of limit + 1 bytes is refused
    // too.
    if (used > limit) throw DataError(fmt::format("The compressed data holds more than {} bytes.", limit));
    if (state == BZ_STREAM_END) break;
    if (state != BZ_OK) throw DataError("The compressed data is damaged.");
    if (used == output.size()) {
      // Here used is at most limit, so a full output is still smaller than most and does grow.
      output.resize(std::min(most, output.size() * 2));
    } else if (stream.avail_in == 0 && data.empty()) {
      // There was room left and all input is used up, yet the end hasn't come.
      throw DataError("The compressed data is cut off.");
    }
  }
  output.resize(used);
  return output;
}

}  // namespace Bzip2
