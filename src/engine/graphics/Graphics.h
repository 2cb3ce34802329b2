#pragma once
#include "engine/graphics/Material.h"

#include <set>
#include <string>
#include <vector>

namespace Engine {

class Camera;
class ParticleSystem;
class Renderer;
class SceneLight;

// What drawing reads. Setting it is all that game code does.
struct Graphics {
  int qualityLevel = 2;
  int maximumShaderDetail = 2000;
  int verticalSync = 0;  // frames of the display for each of ours; 0 doesn't wait
  ShaderValues globals;  // for every shader that has them
  std::set<std::string, std::less<>> keywords;
  Ref<Material> sky;  // of the present scene, if it has one of its own

  // The enabled ones.
  std::vector<Ref<Camera>> cameras;
  std::vector<Ref<Renderer>> renderers;
  std::vector<Ref<ParticleSystem>> particles;
  std::vector<Ref<SceneLight>> lights;  // the last one counts
};

Graphics& RenderState();

}  // namespace Engine
