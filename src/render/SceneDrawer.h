#pragma once
#include "engine/World.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"
#include "render/Effects.h"
#include "render/ImageDrawer.h"

#include <deque>
#include <functional>
#include <set>
#include <string>
#include <unordered_map>

namespace Render {

// Draws what a camera of the world sees. What it has made of meshes and textures for the graphics processor is kept by
// their numbers, and made anew when they have changed.
class SceneDrawer {
 public:
  SceneDrawer(Renderer& renderer, const std::string& contentFolder);
  glm::ivec2 pixels{0};  // of the whole screen that is drawn into
  void BeginFrame();     // takes over the globals, and drops what is gone
  // Into its part of the screen. `drawMore` adds to the scene before it goes through the camera's image effects.
  void Draw(const Engine::Camera& camera, const std::function<void()>& drawMore = {});
  Texture Upload(const Ref<Engine::Texture>& texture);
  // The same for a screen: what none has shown for a while is dropped, the oldest first.
  Texture UploadForScreen(const Ref<Engine::Texture>& texture);

 private:
  struct UploadedMesh {
    Ref<Engine::Mesh> source;
    std::uint32_t version = 0;
    Mesh mesh;
  };
  struct UploadedTexture {
    Ref<Engine::Texture> source;
    int version = 0;
    Texture texture;
    int pixels = 0;
    int framesUnseen = -1;  // counted for one that only screens show
  };
  // Whoever stands in the way covers some samples of each pixel, or some pixels of a picture that has but one in each.
  enum class Cover { Whole, Samples, Pixels };
  // A renderer that is seen in this frame.
  struct Seen {
    const Engine::Renderer* renderer;
    const Mesh* mesh;
    glm::mat4 world{1};
    std::vector<glm::mat3x4> bones;
  };

  const Mesh& Upload(const Ref<Engine::Mesh>& mesh);
  void DropUnseen();
  void Fill(Values& values, const Engine::ShaderValues& from);
  const Material& Convert(const Ref<Engine::Material>& material, Cover cover = Cover::Whole);
  const Values* OwnValues(const Engine::Renderer& renderer);
  Seen See(const Engine::Renderer& renderer, const Ref<Engine::Mesh>& mesh);
  void PrepareFight(std::span<const Render::Draw> place);
  void DrawShadows(const Engine::Camera& camera, std::span<const Render::Draw> casting);
  void DrawParticles(const Engine::Camera& camera, const Camera& view);
  void DrawVolume(const Engine::ParticleSystem& system, const Camera& view);

  Renderer& renderer_;
  Effects effects_;
  Mesh screen_;
  ImageDrawer images_;
  std::unordered_map<ObjectId, UploadedMesh> meshes_;
  std::unordered_map<ObjectId, UploadedTexture> textures_;
  std::unordered_map<ObjectId, Material> materials_[3];  // of this frame, for each cover
  std::deque<Values> own_;                               // likewise
  std::set<std::string, std::less<>> prepared_;          // a place's keywords
  struct Variant {
    Material material;
    bool isSkinned = false;
  };
  std::deque<Variant> later_;
  Variant preparing_;  // lasts for the frame
};

}  // namespace Render
