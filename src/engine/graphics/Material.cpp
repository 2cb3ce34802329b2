/*
 * Stores shader values by number instead of by name, and makes and copies materials. NumberOf
 * gives out the numbers from one table that all ShaderValues share. New assets pass through Keep,
 * which hands over ownership and returns a reference. Built-in materials are made at the first
 * request and kept by the current world, so a change to one shows wherever it is used;
 * CopyMaterial gives one that can be changed alone.
 */
#include "engine/graphics/Material.h"

#include "engine/World.h"

#include <algorithm>
#include <deque>
#include <fmt/format.h>
#include <map>
#include <stdexcept>

namespace Engine {

namespace {

struct Names {
  // The map's keys are views into these strings. A deque doesn't move its elements when it grows
  // at the end; a vector would, and leave the views dangling. Nothing may be taken out either,
  // since a number is an index here.
  std::deque<std::string> all;
  std::map<std::string_view, int> numbers;
};

Names& KnownNames() {
  static Names names;
  return names;
}

template <class T>
Ref<T> Keep(std::unique_ptr<T> made) {
  // Taken before the move, which leaves `made` empty.
  const Ref<T> asset = made.get();
  KeepAsset(std::move(made));
  return asset;
}

// One that belongs to the places: the grain that lies over the ground, or clouds.
Ref<Texture> ScenePicture(const std::string& name) {
  auto texture = std::make_unique<Texture>(name);
  // A missing file gives an empty picture, not an error.
  texture->png = Files().ReadContent("resources/Scenes/" + name + ".png").value_or("");
  return Keep(std::move(texture));
}

// A picture that paints nothing over the colours of a mesh.
Ref<Texture> Nothing() {
  auto texture = std::make_unique<Texture>("Nothing");
  texture->width = texture->height = 1;
  texture->pixels = {0, 0, 0, 0};
  return Keep(std::move(texture));
}

}  // namespace

// The first name gets 0, the second 1, and asking again gives the same number. Merely looking for
// a name, as Find and Remove do, also registers it.
int ShaderValues::NumberOf(std::string_view name) {
  Names& names = KnownNames();
  const auto found = names.numbers.find(name);
  if (found != names.numbers.end()) return found->second;
  const int number = static_cast<int>(names.all.size());
  // The key must view the stored string, not the caller's, which may be gone after the call.
  names.numbers.emplace(names.all.emplace_back(name), number);
  return number;
}

// Takes only numbers that NumberOf has given out; the index isn't checked.
const std::string& ShaderValues::NameOf(int number) { return KnownNames().all[static_cast<std::size_t>(number)]; }

void ShaderValues::Set(std::string_view name, Value value) {
  const int number = NumberOf(name);
  // One entry for each name, so setting it again replaces the value.
  const auto found = std::ranges::find(entries_, number, &Entry::name);
  if (found == entries_.end()) {
    entries_.push_back({number, std::move(value)});
  } else {
    found->value = std::move(value);
  }
}

void ShaderValues::Remove(std::string_view name) {
  std::erase_if(entries_, [number = NumberOf(name)](const Entry& entry) { return entry.name == number; });
}

const ShaderValues::Value* ShaderValues::Find(std::string_view name) const {
  const auto found = std::ranges::find(entries_, NumberOf(name), &Entry::name);
  return found == entries_.end() ? nullptr : &found->value;
}

Color ShaderValues::GetColor(std::string_view name) const {
  // Opaque white is the fallback.
  const glm::vec4 color = Get(name, glm::vec4(1));
  return {color.r, color.g, color.b, color.a};
}

// Field by field: a new one in Material must be added here, or copies lose it.
Ref<Material> CopyMaterial(const Ref<Material>& original) {
  if (!original) return nullptr;
  auto copy = std::make_unique<Material>(original->Name());
  copy->shader = original->shader;
  copy->keywords = original->keywords;
  copy->values = original->values;
  copy->blend = original->blend;
  copy->isTwoSided = original->isTwoSided;
  copy->showsBacks = original->showsBacks;
  return Keep(std::move(copy));
}

Ref<Material> BuiltInMaterial(std::string_view name) {
  // std::less<> lets find take the view without making a string.
  std::map<std::string, Ref<Material>, std::less<>>& materials = World::Current().builtInMaterials;
  const auto known = materials.find(name);
  if (known != materials.end()) return known->second;
  auto material = std::make_unique<Material>(std::string(name));
  if (name == "CharacterOutline") {
    material->keywords = {"OUTLINE"};
    material->showsBacks = true;
    material->values.Set("outline", 0.01f);
  } else if (name == "Ground") {
    material->keywords = {"SCENERY", "LAND"};
  } else if (name == "Solid") {
    material->keywords = {"SCENERY"};
  } else if (name == "Plant") {
    material->keywords = {"SCENERY", "SWAYS"};
  } else if (name == "Sky") {
    material->shader = "sky";
    material->isTwoSided = true;
    material->values.Set("mainTexture", ScenePicture("Clouds"));
    material->values.Set("_Tint", glm::vec4(0.5f, 0.5f, 0.5f, 1));
    material->values.Set("_FogHeight", 0.6f);
  } else if (name == "Particle") {
    material->shader = "weather";
    material->blend = Blend::Alpha;
    material->isTwoSided = true;
    material->values.Set("_MainColor", glm::vec4(1));
  } else if (name == "Water") {
    material->shader = "water";
    material->blend = Blend::Alpha;
  } else if (name == "Trail") {
    material->shader = "trail";
    material->blend = Blend::Alpha;
    // "Character" gets by with the defaults and the picture below. Any other name throws before
    // anything is stored.
    material->isTwoSided = true;
  } else if (name != "Character") {
    throw std::invalid_argument(fmt::format("There is no built-in material '{}'.", name));
  }
  // Sky has set its clouds already. Ground and Water get the grain, and the rest get the clear
  // pixel.
  if (!material->values.Find("mainTexture")) {
    const bool hasGrain = name == "Ground" || name == "Water";
    material->values.Set("mainTexture", hasGrain ? ScenePicture("Grain") : Nothing());
  }
  return materials[std::string(name)] = Keep(std::move(material));
}

}  // namespace Engine
