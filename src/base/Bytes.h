/*
 * Views bytes as text and back, and reads and writes numbers just as they lie in memory. Each read
 * goes through Take, which checks the bound before it moves the position, so a read that fails
 * leaves the position where it was. Appends go through Grow, which makes room before anything is
 * copied; Rewrite alone changes bytes already written. The reader doesn't own its data, which must
 * outlive both it and the views it returns.
 */
#pragma once
#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

using ByteSpan = std::span<const std::uint8_t>;

inline ByteSpan ToBytes(std::string_view text) {
  return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view ToText(ByteSpan bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

// Raised when data ends too early or doesn't hold what it should.
struct DataError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

static_assert(std::endian::native == std::endian::little, "Numbers are copied as they lie in memory.");

// Reads little-endian values. No read goes past the end.
class ByteReader {
 public:
  explicit ByteReader(ByteSpan bytes) : begin_(bytes.data()), next_(bytes.data()), end_(bytes.data() + bytes.size()) {}

  std::size_t Position() const { return static_cast<std::size_t>(next_ - begin_); }
  std::size_t Remaining() const { return static_cast<std::size_t>(end_ - next_); }

  template <class Number>
    requires std::is_arithmetic_v<Number>
  Number Read() {
    if constexpr (std::is_same_v<Number, bool>) {
      return Read<std::uint8_t>() != 0;  // a bool that holds anything but 0 or 1 breaks the code that tests it
    } else {
      Number number;
      // A value may lie at any address, so it is copied rather than read through a cast pointer.
      std::memcpy(&number, Take(sizeof number), sizeof number);
      return number;
    }
  }
  ByteSpan ReadBytes(std::size_t count) { return {Take(count), count}; }
  std::string_view ReadText(std::size_t size) { return ToText(ReadBytes(size)); }
  void Skip(std::size_t count) { Take(count); }

 private:
  const std::uint8_t* Take(std::size_t count) {
    // Compares counts rather than adding to the pointer first, which could overflow for a huge
    // count.
    if (count > Remaining()) [[unlikely]]
      ThrowTooShort(count);
    return std::exchange(next_, next_ + count);
  }
  [[noreturn]] void ThrowTooShort(std::size_t count) const;

  const std::uint8_t* begin_;
  const std::uint8_t* next_;
  const std::uint8_t* end_;
};

// Writes little-endian values into a buffer that grows.
class ByteWriter {
 public:
  std::size_t Size() const { return size_; }
  ByteSpan Bytes() const { return {data_.get(), size_}; }
  // Keeps the buffer, so the next writes reuse its capacity.
  void Clear() { size_ = 0; }

  template <class Number>
    requires std::is_arithmetic_v<Number>
  void Write(Number number) {
    std::memcpy(Grow(sizeof number), &number, sizeof number);
  }
  void WriteBytes(ByteSpan bytes) {
    // An empty span may hold a null pointer, which memcpy must not get.
    if (!bytes.empty()) std::memcpy(Grow(bytes.size()), bytes.data(), bytes.size());
  }
  void WriteText(std::string_view text) { WriteBytes(ToBytes(text)); }

  // Writes over what stands at `position`, for sizes that are known later.
  template <class Number>
    requires std::is_arithmetic_v<Number>
  void Rewrite(std::size_t position, Number number) {
    // Testing the position first keeps the subtraction from wrapping. Of 10 bytes, position 8
    // leaves 2, too few for a 4-byte number.
    if (position > size_ || size_ - position < sizeof number) throw std::out_of_range("Nothing was written there yet.");
    std::memcpy(data_.get() + position, &number, sizeof number);
  }

 private:
  // The pointer holds only until the next growth moves the buffer.
  std::uint8_t* Grow(std::size_t count) {
    if (capacity_ - size_ < count) [[unlikely]]
      Enlarge(count);
    return data_.get() + std::exchange(size_, size_ + count);
  }
  void Enlarge(std::size_t count);

  std::unique_ptr<std::uint8_t[]> data_;
  std::size_t size_ = 0;
  std::size_t capacity_ = 0;
};
