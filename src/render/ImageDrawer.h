#pragma once
#include "engine/graphics/ImageEffect.h"
#include "render/Renderer.h"

#include <deque>
#include <functional>

namespace Render {

// Leads a camera's picture through its image effects. The pictures between are kept for the next frame.
class ImageDrawer {
 public:
  using Convert = std::function<const Material&(const Ref<Engine::Material>&)>;
  using DrawCamera = std::function<void(const Engine::Camera&)>;

  ImageDrawer(Renderer& renderer, const Mesh& screen) : renderer_(renderer), screen_(screen) {}
  void BeginFrame();
  static int Samples();  // of each pixel of a camera's own picture; 0 where it has but one
  // What lies on the screen is of no use, since a picture will cover it: a phone needn't keep it meanwhile.
  void ForgetScreen();
  // All that is drawn until `Show` goes into a picture of that size.
  void Begin(int width, int height);
  // Leaves the result at that place of the screen.
  void Show(int x, int y, const std::vector<Ref<Engine::ImageEffect>>& effects, const Convert& convert,
            const DrawCamera& drawCamera);

 private:
  struct Kept {
    Target target;
    bool isUsed = false;
  };
  const Target& Take(int width, int height, bool hasDepth);
  void MakeSmooth(int width, int height);

  Renderer& renderer_;
  const Mesh& screen_;
  std::deque<Kept> kept_;
  const Target* source_ = nullptr;
  // The camera's own picture has several samples for each pixel, so that its edges are smooth.
  struct {
    GLuint frame = 0, colors = 0, depths = 0;
    int width = 0, height = 0;
  } smooth_;
  bool hasForgotten_ = false;
  GLint before_ = 0;  // where it was drawn before; not 0 on every phone
};

}  // namespace Render
