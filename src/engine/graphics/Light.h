#pragma once
#include "engine/ComponentType.h"
#include "engine/Math.h"

namespace Engine {

enum class LightKind { Directional, Point };

// The first directional light is the sun; its colour and direction are shader globals while it is enabled.
class Light : public Component {
 public:
  LightKind kind = LightKind::Directional;
  Color color{1, 1, 1, 1};
  float intensity = 1, range = 10;
  std::uint32_t layers = 0xFFFFFFFF;

  void OnEnabled() override;
  void LateUpdate() override;
  static ComponentParts Parts();
};

// The light of a place at a time of the day: sky, fog, shade and clouds, by a name in content/lights.json. It counts
// until another one appears, and again when that has gone.
class SceneLight : public Component {
 public:
  std::string preset = "day";

  void OnEnabled() override;
  void OnDisabled() override;
  static ComponentParts Parts();

 private:
  void Apply() const;
};

}  // namespace Engine
