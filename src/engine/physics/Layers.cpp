/*
 * Reads the table of layers and answers which number a name has and which layers meet. Each line
 * of the text gives a name, its number and the names of layers it meets. Names are gathered first
 * and pairs joined afterwards, so a line may name a layer that comes further down.
 */
#include "engine/physics/Layers.h"

#include "engine/World.h"
#include "engine/physics/Physics.h"

#include <fmt/format.h>
#include <sstream>
#include <stdexcept>

namespace Engine {

Layers::Layers() { meets_.fill(kAllLayers); }

Layers::Layers(std::string_view text) {
  meets_.fill(0);
  std::istringstream lines{std::string(text)};
  std::vector<std::pair<int, std::string>> pairs;
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string name, other;
    int number = 0;
    if (line.starts_with('#') || !(words >> name)) continue;
    if (!(words >> number) || number < 0 || number > 31) {
      throw std::runtime_error(fmt::format("layers.txt: '{}' needs a number from 0 to 31.", name));
    }
    numbers_[name] = number;
    while (words >> other) pairs.emplace_back(number, other);
  }
  for (const auto& [number, other] : pairs) {
    const auto found = numbers_.find(other);
    if (found == numbers_.end()) throw std::runtime_error(fmt::format("layers.txt: there is no layer '{}'.", other));
    // Sets both directions, so one mention is enough: layer 3 naming layer 5 sets bit 5 for 3 and
    // bit 3 for 5.
    meets_[static_cast<std::size_t>(number)] |= 1u << found->second;
    meets_[static_cast<std::size_t>(found->second)] |= 1u << number;
  }
}

int Layers::NumberOf(std::string_view name) const {
  const auto found = numbers_.find(name);
  return found == numbers_.end() ? 0 : found->second;
}

// Where names share a number, the first by alphabet answers.
std::string_view Layers::NameOf(int number) const {
  for (const auto& [name, its] : numbers_) {
    if (its == number) return name;
  }
  return "";
}

int LayerNumber(std::string_view name) { return World::Current().Physics().layers.NumberOf(name); }
std::string_view LayerName(int number) { return World::Current().Physics().layers.NameOf(number); }

// Layers 2 and 5 give 4 + 32 = 36. No names give 0, which lets a cast find nothing.
std::uint32_t LayerMask(std::initializer_list<std::string_view> names) {
  std::uint32_t mask = 0;
  for (const std::string_view name : names) mask |= 1u << LayerNumber(name);
  return mask;
}

}  // namespace Engine
