#pragma once
#include <array>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>

namespace Engine {

// The names of layers, and whose colliders meet whose: content/layers.txt.
class Layers {
 public:
  Layers();  // without names: everything meets everything
  explicit Layers(std::string_view text);

  int NumberOf(std::string_view name) const;  // 0 for an unknown one
  std::string_view NameOf(int number) const;
  std::uint32_t MetBy(int number) const { return meets_[static_cast<std::size_t>(number & 31)]; }

 private:
  std::map<std::string, int, std::less<>> numbers_;
  std::array<std::uint32_t, 32> meets_;
};

// Those of the present world.
int LayerNumber(std::string_view name);
std::string_view LayerName(int number);
// For casts: a bit for each layer.
std::uint32_t LayerMask(std::initializer_list<std::string_view> names);
inline constexpr std::uint32_t kAllLayers = 0xFFFFFFFF;

}  // namespace Engine
