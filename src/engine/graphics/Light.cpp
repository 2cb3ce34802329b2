/*
 * Feeds the shader globals with light. A SceneLight writes the values of its preset when it
 * appears, and the one enabled last counts; a directional Light writes the sun's direction and
 * colour over them in each late update.
 */
#include "engine/graphics/Light.h"

#include "base/JsonValues.h"
#include "engine/World.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace Engine {

ComponentParts Light::Parts() {
  static constexpr Member fields[] = MEMBERS(Light, kind, color, intensity, range, layers);
  return {fields, {}};
}

ComponentParts SceneLight::Parts() {
  static constexpr Member fields[] = MEMBERS(SceneLight, preset);
  return {fields, {}};
}

// Gives the globals their values at once, without waiting for the next late update.
void Light::OnEnabled() { LateUpdate(); }

void Light::LateUpdate() {
  if (kind != LightKind::Directional) return;
  const Vector3 way = Host()->Forward();
  ShaderValues& globals = RenderState().globals;
  globals.Set("sunDirection", glm::vec4(way.x, way.y, way.z, 0));
  globals.Set("sunColor", glm::vec4(color.r * intensity, color.g * intensity, color.b * intensity, 1));
}

void SceneLight::OnEnabled() {
  RenderState().lights.push_back(this);
  Apply();
}

void SceneLight::OnDisabled() {
  auto& lights = RenderState().lights;
  // Taken out before the next step, so that back() is the light that now counts.
  std::erase_if(lights, [this](const Ref<SceneLight>& light) { return !light || light.Get() == this; });
  if (!lights.empty()) lights.back()->Apply();
}

void SceneLight::Apply() const {
  const auto text = Files().ReadContent("lights.json");
  // Comments in the file are allowed, broken text throws. Without the file no preset is found,
  // which throws below.
  const Json lights = text ? Json::parse(*text, nullptr, true, true) : Json::object();
  if (!lights.contains(preset)) throw std::runtime_error(fmt::format("lights.json has no light '{}'.", preset));
  for (const auto& [name, value] : lights.at(preset).items()) {
    const auto number = [&value](std::size_t i) { return value.at(i).get<float>(); };
    glm::vec4 vector(number(0), number(1), number(2), 1);
    if (name == "sunDirection") vector = glm::vec4(glm::normalize(glm::vec3(vector)), 0);
    // Globals that this preset doesn't name keep their former values.
    RenderState().globals.Set(name, vector);
  }
}

}  // namespace Engine
