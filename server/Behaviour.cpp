/*
 * Spoils a finished frame in place: a table lists for a fault which bytes are written over what
 * stands at their offset.
 */
#include "server/Behaviour.h"

#include <algorithm>
#include <string_view>

using namespace std::string_view_literals;

// What stands where in a frame with that fault.
static constexpr struct {
  FrameFault fault;
  std::size_t offset;
  // The suffix sv keeps zero bytes: "\xD\0\0\0" has four bytes, where a plain C string would end
  // after one.
  std::string_view bytes;
} patches[] = {
    {FrameFault::WrongMagic, 0, "\xFE\xFF\xFE\xFE"sv},
    {FrameFault::WrongProtocol, 4, "\2"sv},
    {FrameFault::WrongEncoding, 6, "\2"sv},
    {FrameFault::UnknownType, 8, "\x9"sv},
    {FrameFault::TooSmall, 10, "\xD\0\0\0"sv},
    {FrameFault::TooLarge, 10, "\xFF\xFF\xFF\x7F"sv},
    {FrameFault::DamagedCompression, 9, "\2"sv},
    {FrameFault::DamagedCompression, 14, "\0\1\0\0"sv},
    {FrameFault::CompressionBomb, 9, "\2"sv},
    {FrameFault::CompressionBomb, 14, "\xFF\xFF\xFF\x7F"sv},
    {FrameFault::ToNobody, 14, "\xFF\xFF\xFF\x7F"sv},
    {FrameFault::UnknownStatus, 18, "\x8"sv},
    {FrameFault::DamagedResults, 19, "\xFF\xFF\xFF\x7F"sv},
};

void Damage(std::vector<std::uint8_t>& frame, FrameFault fault) {
  if (fault == FrameFault::Missing) frame.clear();
  for (const auto& patch : patches) {
    // A fault may have several rows, and each that fits is applied. Four bytes at offset 14 need a
    // frame of 18; in a shorter one that row is skipped.
    if (patch.fault != fault || patch.offset + patch.bytes.size() > frame.size()) continue;
    std::ranges::copy(patch.bytes, frame.begin() + static_cast<std::ptrdiff_t>(patch.offset));
  }
}
