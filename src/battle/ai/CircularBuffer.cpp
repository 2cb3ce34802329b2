/*
 * Holds the ring template's checks and messages: a capacity below 1 throws, while the two log
 * functions only report and return.
 */
#include "battle/ai/CircularBuffer.h"

#include "engine/Log.h"

#include <fmt/format.h>
#include <stdexcept>

void CircularBufferErrors::CheckCapacity(int capacity) {
  if (capacity < 1) throw std::invalid_argument(fmt::format("A ring of {} elements can't hold any.", capacity));
}

void CircularBufferErrors::LogEmpty() { LogError("You can not pop for an empty cicular buffer."); }

void CircularBufferErrors::LogOutOfRange(int offset) { LogError(fmt::format("{} is out of range.", offset)); }
