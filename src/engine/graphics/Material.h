#pragma once
#include "engine/Math.h"
#include "engine/assets/Asset.h"

#include <glm/glm.hpp>
#include <set>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Engine {

// Values for shaders, by name. A shader that lacks a name ignores it.
class ShaderValues {
 public:
  using Value = std::variant<float, glm::vec4, glm::mat4, Ref<Texture>>;
  struct Entry {
    int name;
    Value value;
  };

  void Set(std::string_view name, Value value);
  void Remove(std::string_view name);
  const Value* Find(std::string_view name) const;
  template <class T>
  T Get(std::string_view name, T otherwise = {}) const {
    const Value* value = Find(name);
    const T* as = value ? std::get_if<T>(value) : nullptr;
    return as ? *as : otherwise;
  }
  void SetColor(std::string_view name, const Color& color) { Set(name, glm::vec4(color.r, color.g, color.b, color.a)); }
  Color GetColor(std::string_view name) const;
  const std::vector<Entry>& Entries() const { return entries_; }
  void Clear() { entries_.clear(); }

  // Numbers stand for names, so that drawing compares no texts.
  static int NumberOf(std::string_view name);
  static const std::string& NameOf(int number);

 private:
  std::vector<Entry> entries_;
};

enum class Blend : std::uint8_t { Opaque, Alpha, Add };

// How a surface looks. A value is looked up in the renderer's own list, then here, then in the globals.
class Material : public Asset {
 public:
  using Asset::Asset;

  std::string shader = "toon";
  std::set<std::string> keywords;  // each set of them is a variant of the shader
  ShaderValues values;
  Blend blend = Blend::Opaque;
  bool isTwoSided = false;
  bool showsBacks = false;  // only what looks away: for outlines
};

// One of those that belong to the program: Character, CharacterOutline, Ground, Solid, Trail, Water. They are shared.
Ref<Material> BuiltInMaterial(std::string_view name);
// A copy that may be changed alone, and lives until it is destroyed.
Ref<Material> CopyMaterial(const Ref<Material>& original);

}  // namespace Engine
