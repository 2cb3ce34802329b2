#pragma once
#include "base/Bytes.h"

#include <algorithm>
#include <array>

namespace RpcInternal {

// Raised by a buffer whose caller asked for bytes that aren't there.
struct BufferBoundsError : DataError {
  using DataError::DataError;
};

// Raised for a position, limit or length that makes no sense.
struct BufferArgumentError : std::invalid_argument {
  BufferArgumentError(std::string_view parameter, std::int64_t value, std::string_view text);
};

// A window over an array of fixed length, with a position and a limit that it never passes. Transports read the
// network's bytes into it and write them from it.
class ByteBuffer {
 public:
  ByteBuffer() = default;                                 // without room
  static ByteBuffer allocate(std::int32_t capacity);      // its bytes are 0
  static ByteBuffer wrap(std::span<std::uint8_t> bytes);  // not copied: they must outlive the buffer

  std::endian order() const { return order_; }
  void order(std::endian order) { order_ = order; }
  std::int32_t position() const { return position_; }
  void position(std::int32_t position);
  std::int32_t limit() const { return limit_; }
  void limit(std::int32_t limit);
  std::int32_t capacity() const { return capacity_; }
  std::int32_t remaining() const { return limit_ - position_; }
  bool hasRemaining() const { return position_ < limit_; }
  void flip();
  void compact();

  std::uint8_t* rawBytes() { return bytes_; }
  const std::uint8_t* rawBytes() const { return bytes_; }
  ByteSpan rawBytes(std::int32_t offset, std::int32_t length) const;

  void get(std::span<std::uint8_t> target) { std::ranges::copy(Take(target.size()), target.data()); }
  void put(ByteSpan source) {
    if (!source.empty()) std::memcpy(Room(source.size()), source.data(), source.size());
  }

  // The next bytes, in place.
  ByteSpan Take(std::size_t count) {
    if (count > static_cast<std::size_t>(remaining())) [[unlikely]]
      ThrowBounds("buffer underflow");
    position_ += static_cast<std::int32_t>(count);
    return {bytes_ + position_ - count, count};
  }
  std::uint8_t* Room(std::size_t count) {
    if (count > static_cast<std::size_t>(remaining())) [[unlikely]]
      ThrowBounds("buffer overflow");
    position_ += static_cast<std::int32_t>(count);
    return bytes_ + position_ - count;
  }

  template <class Number>
    requires std::is_arithmetic_v<Number>
  Number Get() {
    std::array<std::uint8_t, sizeof(Number)> bytes;
    std::memcpy(bytes.data(), Take(bytes.size()).data(), bytes.size());
    if (order_ == std::endian::big) std::ranges::reverse(bytes);
    return std::bit_cast<Number>(bytes);
  }
  template <class Number>
    requires std::is_arithmetic_v<Number>
  void Put(Number number) {
    auto bytes = std::bit_cast<std::array<std::uint8_t, sizeof(Number)>>(number);
    if (order_ == std::endian::big) std::ranges::reverse(bytes);
    std::memcpy(Room(bytes.size()), bytes.data(), bytes.size());
  }

 private:
  [[noreturn]] static void ThrowBounds(const char* text);

  std::int32_t position_ = 0;
  std::int32_t limit_ = 0;
  std::int32_t capacity_ = 0;
  std::endian order_ = std::endian::big;
  std::uint8_t* bytes_ = nullptr;
  std::unique_ptr<std::uint8_t[]> own_;
};

// The bytes of one message. It grows while the message is written, and gives memory back when three messages in a row
// needed less than half of it.
class Buffer {
 public:
  Buffer() { b.order(std::endian::little); }
  explicit Buffer(std::span<std::uint8_t> message);  // not copied until it grows

  ByteBuffer b;

  std::int32_t size() const { return size_; }
  bool empty() const { return size_ == 0; }
  void clear();
  void reset();
  // Sets the size of the message; one that will be read can't be read past it.
  void resize(std::int32_t size, bool reading);
  // Makes room for `count` more bytes at the position.
  void expand(std::size_t count) {
    const std::size_t needed = static_cast<std::size_t>(b.position()) + count;
    if (needed > static_cast<std::size_t>(size_)) Enlarge(needed);
  }

 private:
  void Enlarge(std::size_t needed) {
    if (needed > static_cast<std::size_t>(capacity_)) [[unlikely]]
      Grow(needed);
    size_ = static_cast<std::int32_t>(needed);
  }
  void Grow(std::size_t needed);
  void Reserve(std::int32_t capacity);

  std::int32_t size_ = 0;
  std::int32_t capacity_ = 0;  // 0 while the array is somebody else's
  std::int32_t shrinkCounter_ = 0;
};

}  // namespace RpcInternal
