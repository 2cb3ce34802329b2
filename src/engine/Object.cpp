#include "engine/Object.h"

#include <fmt/format.h>
#include <limits>
#include <vector>

namespace Engine {

// An object's generation is even, the one after it says that the object is gone. Place 0 is never given out.
std::atomic<std::uint32_t> livingGenerations[kObjectPlaces];

namespace {

struct Places {
  std::vector<std::uint32_t> free;
  std::uint32_t unused = 1;

  std::uint32_t Take() {
    if (!free.empty()) {
      const std::uint32_t place = free.back();
      free.pop_back();
      return place;
    }
    if (unused == kObjectPlaces) {
      throw std::runtime_error(
          fmt::format("More than {} objects live at once: something creates them without destroying.", kObjectPlaces));
    }
    return unused++;
  }
};

Places& ThePlaces() {
  static Places places;
  return places;
}

}  // namespace

NoTarget::NoTarget(std::string_view type)
    : std::logic_error(fmt::format("A reference to a {} leads to nothing: ask it before its use.", type)) {}

Object::Object() : place_(ThePlaces().Take()) {
  const std::uint32_t last = livingGenerations[place_].load(std::memory_order_relaxed);
  generation_ = last == 0 ? 2 : last + 1;
  SetExists(true);
}

Object::~Object() {
  SetExists(false);
  // A place that has run out of generations is given up, so that no old reference ever fits again.
  if (generation_ < std::numeric_limits<std::uint32_t>::max() - 2) ThePlaces().free.push_back(place_);
}

void Object::SetExists(bool exists) {
  livingGenerations[place_].store(exists ? generation_ : generation_ + 1, std::memory_order_relaxed);
}

}  // namespace Engine
