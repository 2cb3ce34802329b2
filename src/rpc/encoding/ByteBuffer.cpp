/*
 * Holds the bytes of one message: a window with a position and a limit over an array that it owns
 * or borrows, and a growing message on top of that. Writing goes from Buffer::expand through Grow
 * to Reserve, which swaps in another array, so a raw pointer taken earlier must not be used after
 * it. The message's size is counted apart from the window's limit and capacity.
 */
#include "rpc/encoding/ByteBuffer.h"

#include "rpc/encoding/Exceptions.h"

#include <limits>

namespace RpcInternal {

BufferArgumentError::BufferArgumentError(std::string_view parameter, std::int64_t value, std::string_view text)
    : std::invalid_argument(fmt::format("{} ({} is {})", text, parameter, value)) {}

void ByteBuffer::ThrowBounds(const char* text) { throw BufferBoundsError(text); }

ByteBuffer ByteBuffer::allocate(std::int32_t capacity) {
  if (capacity < 0) throw BufferArgumentError("capacity", capacity, "capacity must be non-negative");
  ByteBuffer buffer;
  buffer.own_ = std::make_unique<std::uint8_t[]>(static_cast<std::size_t>(capacity));
  buffer.bytes_ = buffer.own_.get();
  buffer.capacity_ = buffer.limit_ = capacity;
  return buffer;
}

ByteBuffer ByteBuffer::wrap(std::span<std::uint8_t> bytes) {
  ByteBuffer buffer;
  buffer.bytes_ = bytes.data();
  buffer.capacity_ = buffer.limit_ = static_cast<std::int32_t>(bytes.size());
  return buffer;
}

void ByteBuffer::position(std::int32_t position) {
  if (position < 0) throw BufferArgumentError("pos", position, "position must be non-negative");
  if (position > limit_) throw BufferArgumentError("pos", position, "position must be less than limit");
  position_ = position;
}

void ByteBuffer::limit(std::int32_t limit) {
  if (limit < 0) throw BufferArgumentError("newLimit", limit, "limit must be non-negative");
  if (limit > capacity_) throw BufferArgumentError("newLimit", limit, "limit must be less than capacity");
  limit_ = limit;
}

void ByteBuffer::flip() {
  limit_ = position_;
  position_ = 0;
}

void ByteBuffer::compact() {
  // Negative when the limit was set below the position; no byte is moved then. With position 6,
  // limit 10 and capacity 16, four bytes go to the front, the position becomes 4 and the limit 16.
  const std::int32_t count = std::max(remaining(), 0);
  if (count > 0) std::memmove(bytes_, bytes_ + position_, static_cast<std::size_t>(count));
  position_ = count;
  limit_ = capacity_;
}

ByteSpan ByteBuffer::rawBytes(std::int32_t offset, std::int32_t length) const {
  // Added as 64 bits, since the sum of two large ints would overflow.
  if (offset < 0 || length < 0 || std::int64_t{offset} + length > limit_) ThrowBounds("buffer underflow");
  return {bytes_ + offset, static_cast<std::size_t>(length)};
}

Buffer::Buffer(std::span<std::uint8_t> message) : b(ByteBuffer::wrap(message)), size_(b.capacity()) {
  b.order(std::endian::little);
}

void Buffer::clear() {
  b = {};
  b.order(std::endian::little);
  size_ = capacity_ = 0;
}

void Buffer::reset() {
  // With a capacity of 1000, messages of 400, 300 and 200 bytes bring the counter to 3, and the
  // array shrinks to 200. Borrowed bytes don't count, as capacity_ is 0 for them.
  const bool halfEmpty = size_ > 0 && 2 * std::int64_t{size_} < capacity_;
  shrinkCounter_ = halfEmpty ? shrinkCounter_ + 1 : 0;
  if (shrinkCounter_ > 2) {
    Reserve(size_);
    shrinkCounter_ = 0;
  }
  size_ = 0;
  b.limit(b.capacity());
  b.position(0);
}

void Buffer::resize(std::int32_t size, bool reading) {
  if (size == 0) return clear();
  if (size > capacity_) Reserve(size);
  size_ = size;
  if (reading) b.limit(size);
}

void Buffer::Grow(std::size_t needed) {
  if (needed > std::numeric_limits<std::int32_t>::max()) {
    throw Rpc::MarshalException("A message can't be larger than 2 GB.");
  }
  Reserve(static_cast<std::int32_t>(needed));
}

void Buffer::Reserve(std::int32_t capacity) {
  constexpr std::int64_t kSmallest = 240, kLargest = std::numeric_limits<std::int32_t>::max();
  // Growth at least doubles, which keeps copying rare: from 240, a need of 241 gives 480 and a
  // need of 1000 gives 1000. A smaller capacity, as from reset, is taken as it is.
  if (capacity > capacity_) {
    capacity = static_cast<std::int32_t>(
        std::min(std::max({kSmallest, std::int64_t{capacity}, 2 * std::int64_t{capacity_}}), kLargest));
  }
  ByteBuffer larger = ByteBuffer::allocate(capacity);
  larger.order(std::endian::little);
  larger.put({b.rawBytes(), static_cast<std::size_t>(std::min(capacity, b.capacity()))});
  // put left the position behind the copied bytes; the writer goes on from where it was.
  larger.position(std::min(b.position(), capacity));
  b = std::move(larger);
  capacity_ = capacity;
}

}  // namespace RpcInternal
