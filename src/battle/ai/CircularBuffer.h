#pragma once
#include <cstddef>
#include <utility>
#include <vector>

namespace CircularBufferErrors {
void CheckCapacity(int capacity);
void LogEmpty();
void LogOutOfRange(int offset);
}  // namespace CircularBufferErrors

// The last `capacity` elements that were pushed. Offsets count from the oldest; the newest can be taken back.
// Offsets that are no element's are for the caller to avoid, but for those given to Pop.
template <class T>
class CircularBuffer {
 public:
  // Reset slots hold `initialValue`; without `initializeValue` the slots begin with the type's default.
  CircularBuffer(int capacity, bool initializeValue, T initialValue) : initialValue_(std::move(initialValue)) {
    CircularBufferErrors::CheckCapacity(capacity);
    buffer_.resize(static_cast<std::size_t>(capacity));
    CircularBuffer::Clear(initializeValue);
  }
  virtual ~CircularBuffer() = default;

  int Count() const {
    if (isFull_) return Capacity();
    const int count = nextRawOffset_ - startRawOffset_;
    return count >= 0 ? count : count + Capacity();
  }
  T& operator[](int offset) { return Slot(GetRawOffset(offset)); }
  const T& operator[](int offset) const { return buffer_.at(static_cast<std::size_t>(GetRawOffset(offset))); }
  const std::vector<T>& RawBuffer() const { return buffer_; }

  // From an element's offset to its slot in the raw buffer, and back: -1 for a slot of the free gap.
  int GetRawOffset(int offset) const {
    const int slot = startRawOffset_ + offset;
    return slot >= Capacity() ? slot - Capacity() : slot;
  }
  int GetOffset(int rawOffset) const {
    if (rawOffset >= nextRawOffset_ && rawOffset < startRawOffset_) {
      CircularBufferErrors::LogOutOfRange(rawOffset);
      return -1;
    }
    const bool isBeforeWrap = startRawOffset_ < nextRawOffset_ || rawOffset >= startRawOffset_;
    return rawOffset - startRawOffset_ + (isBeforeWrap ? 0 : Capacity());
  }

  // Overwrites the oldest element when there is no room.
  virtual void Push(T item) {
    Slot(nextRawOffset_) = std::move(item);
    if (++nextRawOffset_ == Capacity()) nextRawOffset_ = 0;
    if (isFull_) startRawOffset_ = nextRawOffset_;
    isFull_ = nextRawOffset_ == startRawOffset_;
  }
  virtual void Set(int offset, T item) { (*this)[offset] = std::move(item); }

  // Removes the newest element, or the one at `offset` and all newer ones. Logs an error and gives false where there is
  // none.
  virtual bool Pop(bool resetRemovedValue) { return Remove(Count() - 1, resetRemovedValue); }
  virtual bool Pop(int offset, bool resetRemovedValue) { return Remove(offset, resetRemovedValue); }

  virtual void Clear(bool resetValue) {
    startRawOffset_ = nextRawOffset_ = 0;
    isFull_ = false;
    if (resetValue) buffer_.assign(buffer_.size(), initialValue_);
  }

 private:
  int Capacity() const { return static_cast<int>(buffer_.size()); }
  T& Slot(int rawOffset) { return buffer_.at(static_cast<std::size_t>(rawOffset)); }

  bool Remove(int offset, bool resetRemovedValue) {
    const int count = Count();
    if (count == 0) {
      CircularBufferErrors::LogEmpty();
      return false;
    }
    if (offset < 0 || offset >= count) {
      CircularBufferErrors::LogOutOfRange(offset);
      return false;
    }
    for (int i = offset; resetRemovedValue && i < count; ++i) (*this)[i] = initialValue_;
    nextRawOffset_ = GetRawOffset(offset);
    isFull_ = false;
    return true;
  }

  int startRawOffset_ = 0;  // the oldest element's slot
  int nextRawOffset_ = 0;   // the slot for the next push
  std::vector<T> buffer_;
  T initialValue_;
  bool isFull_ = false;  // tells full from empty, when both offsets are the same
};
