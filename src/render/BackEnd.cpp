#include "render/BackEnd.h"

#include "engine/World.h"
#include "engine/widgets/Canvas.h"

#include <algorithm>
#include <limits>

namespace Render {

using Engine::World;

BackEnd::Made::Made(const std::string& folder, const Engine::Letters& letters)
    : renderer(folder + "/shaders"),
      glyphs(renderer, letters),
      icons(folder + "/fonts/icons.txt", folder + "/resources/Icons/"),
      scene(renderer, folder),
      painter(renderer, glyphs, icons,
              [this](const Ref<Engine::Texture>& texture) { return scene.UploadForScreen(texture); }) {}

BackEnd::BackEnd(std::string contentFolder) : folder_(std::move(contentFolder)) { Renew(); }

void BackEnd::Renew() {
  made_.reset();  // first: the old names may be given again
  made_ = std::make_unique<Made>(folder_, Engine::TextLetters());
}

static bool FillsScreen(const Ref<Engine::Camera>& camera) {
  const Engine::Rect& part = camera->viewport;
  return camera->hasBackdrop && part.x <= 0 && part.y <= 0 && part.width >= 1 && part.height >= 1;
}

// What a camera sees, and the canvases that are seen through it.
void BackEnd::DrawCamera(const Engine::Camera& camera) {
  made_->scene.Draw(camera, [this, &camera] {
    for (const Ref<Engine::Canvas>& canvas : Engine::CanvasesInOrder()) {
      const Ref<Box> top = canvas->SeenThrough() == &camera ? canvas->Host()->Get<Box>() : nullptr;
      if (!top) continue;
      made_->painter.Collect(*top, canvas->Alpha());
      const Engine::Vector2 size = canvas->Size(), corner = canvas->Corner();
      made_->painter.Draw({{size.x, size.y}, {corner.x, corner.y}, camera.DepthAt(canvas->planeDistance)});
    }
  });
  const Engine::Device& device = World::Current().thisDevice;
  made_->renderer.BeginCamera(0, 0, device.screenWidth, device.screenHeight);
}

// Cameras and canvases by their order; among equals a camera lies above, since it shows a model on that canvas.
void BackEnd::Draw() {
  World& world = World::Current();
  const Engine::Device& device = world.thisDevice;
  Painter& painter = made_->painter;
  const float scale = 1 / Engine::PixelsInUnit();
  const glm::vec2 units(static_cast<float>(device.screenWidth) * scale,
                        static_cast<float>(device.screenHeight) * scale);
  std::vector<Ref<Engine::Camera>> cameras = world.renderState.cameras;
  std::erase_if(cameras, [](const Ref<Engine::Camera>& camera) { return !camera || camera->isInBox; });
  const auto orderOf = [](const Ref<Engine::Camera>& each) { return each->order; };
  std::ranges::stable_sort(cameras, {}, orderOf);
  const auto draw = [&](const Engine::Camera& camera) {
    painter.Draw({units});
    DrawCamera(camera);
  };
  auto camera = cameras.begin();
  const auto drawCameras = [&](int below) {
    const auto end = std::ranges::lower_bound(camera, cameras.end(), below, {}, orderOf);
    // What lies beneath one that fills the screen isn't seen.
    const auto covering = std::find_if(std::reverse_iterator(end), std::reverse_iterator(camera), FillsScreen);
    if (covering != std::reverse_iterator(camera)) camera = covering.base() - 1;
    for (; camera != end; ++camera) draw(**camera);
  };

  made_->renderer.BeginFrame(device.screenWidth, device.screenHeight, {0.03f, 0.05f, 0.1f, 1});
  made_->scene.BeginFrame();
  painter.Begin(world.time.sinceStart);
  for (const Ref<Engine::Canvas>& canvas : Engine::CanvasesInOrder()) {
    if (canvas->SeenThrough()) continue;
    drawCameras(canvas->sortingOrder);
    const Ref<Box> top = canvas->Host()->Get<Box>();
    if (top) painter.Collect(*top, canvas->Alpha(), draw);
  }
  drawCameras(std::numeric_limits<int>::max());
  painter.End();
  painter.Collect(world.overlay);
  painter.Draw({units});
}

void BackEnd::Draw(int displayWidth, int displayHeight) {
  const int width = World::Current().thisDevice.screenWidth, height = World::Current().thisDevice.screenHeight;
  if (width == displayWidth && height == displayHeight) return Draw();
  Target& screen = made_->screen;
  GLint display;  // not 0 on every phone
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &display);
  if (screen.width != width || screen.height != height) {
    screen.Delete();
    screen = made_->renderer.MakeTarget(width, height, true);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, screen.frame);
  Draw();
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, static_cast<GLuint>(display));
  glColorMask(true, true, true, true);
  glBlitFramebuffer(0, 0, width, height, 0, 0, displayWidth, displayHeight, GL_COLOR_BUFFER_BIT, GL_LINEAR);
  glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(display));
}

}  // namespace Render
