#pragma once
#include "base/JsonValues.h"
#include "engine/animation/Animator.h"
#include "render/Body.h"
#include "render/Effects.h"

#include <list>
#include <map>
#include <memory>

// A place with its light, the characters in it, their effects, and a camera. content/views.json describes some.
class Stage {
 public:
  Stage(Render::Renderer& renderer, std::string content);

  struct Stand {
    // Of cast.json; "Bosk:3" is his third look, "Weapons/..." one part alone, and the JSON of such a line is taken too.
    std::string name;
    std::string state;
    float seconds = 0;  // how long the state has been played
    Vector3 position;
    float yaw = 180, pitch = 0;
  };
  void Place(const Stand& stand, const std::vector<std::string>& settings = {});  // settings: "PARAMETER=VALUE"
  void Clear();
  glm::vec3 HeadOf() const;                       // of the first character
  std::pair<glm::vec3, glm::vec3> Reach() const;  // the box around it, as it was made

  // Reads eye, at, lens, light, place, figures and effects.
  void Show(const Json& view);
  void Draw(int width, int height, double time);

  Render::Camera camera;
  glm::vec3 eye{0, 2, -6}, at{0, 1, 0};
  float lens = 40, outline = 0.010f;
  float shadowRadius = 7;
  bool isArmed = true, hasBackdrop = true;
  int triangles = 0;
  std::vector<Render::Effects::Playing> effects;

 private:
  struct Figure {
    Ref<SceneObject> host;
    Ref<Animator> animator;
    std::vector<Render::Worn> worn;
    std::list<Render::Material> bodies, outlines;  // one for each of them
  };
  Json LineOf(const std::string& name) const;
  Figure Make(const std::string& name);
  const Render::Body& BodyOf(const std::string& path);
  Ref<MotionSet> MotionsOf(std::string_view path);
  Ref<AnimatorController> ControllerOf(const std::string& path);
  Render::Texture TextureOf(const std::string& path);
  void Light(const Json& light);

  Render::Renderer& renderer_;
  const std::string content_;
  const Json cast_, lights_;
  std::map<std::string, std::unique_ptr<Render::Body>> bodies_;
  std::map<std::string, std::unique_ptr<MotionSet>, std::less<>> motions_;
  std::map<std::string, std::unique_ptr<AnimatorController>> controllers_;
  std::vector<Figure> figures_;
  Render::Effects particles_;
  Render::Mesh screen_, floor_;
  Render::Material sky_, land_, solid_, water_;
  const Render::Body* place_ = nullptr;
  glm::vec3 sun_{0, -1, 0};
};

std::string ReadFile(const std::string& path);
