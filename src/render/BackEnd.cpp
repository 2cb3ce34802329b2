/*
 * Draws a frame by merging two ordered sequences, cameras and canvases. Draw() walks through the
 * canvases and, before each, draws the cameras of lower order, with the widgets collected so far
 * drawn before each camera. DrawCamera() handles one camera together with the canvases tied to it,
 * if need be by way of a target of the device's size. All graphics objects are in made_, which
 * Renew() replaces as a whole.
 */
#include "render/BackEnd.h"

#include "engine/World.h"
#include "engine/widgets/Canvas.h"

#include <algorithm>
#include <limits>

namespace Render {

using Engine::World;

// The painter's callback holds this object's address, so it must stay where it was built; BackEnd
// keeps it behind a pointer.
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

// The viewport is in fractions of the screen: one with x 0 and width 0.5 leaves half uncovered.
// Without a backdrop, what lies beneath would still show.
static bool FillsScreen(const Engine::Camera& camera) {
  const Engine::Rect& part = camera.viewport;
  return camera.hasBackdrop && part.x <= 0 && part.y <= 0 && part.width >= 1 && part.height >= 1;
}

// What a camera sees, and the canvases that are seen through it.
void BackEnd::DrawCamera(const Engine::Camera& camera) {
  const Engine::Device& device = World::Current().thisDevice;
  const glm::ivec2 own(device.screenWidth, device.screenHeight);
  // Only for a camera that covers everything, because the enlarged copy replaces every pixel of
  // the display. With a device of 1280x720 on a display of 1920x1080, such a camera is drawn at
  // the smaller size and stretched; others are drawn directly at 1920x1080.
  const bool isEnlarged = own != display_ && FillsScreen(camera);
  made_->scene.pixels = isEnlarged ? own : display_;
  GLint display = 0;  // not 0 on every phone
  if (isEnlarged) {
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &display);
    Target& screen = made_->screen;
    // Kept from frame to frame and made anew only when the size changes.
    if (glm::ivec2(screen.width, screen.height) != own) {
      screen.Delete();
      screen = made_->renderer.MakeTarget(own.x, own.y, true);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, screen.frame);
  }
  made_->scene.Draw(camera, [this, &camera] {
    for (const Ref<Engine::Canvas>& canvas : Engine::CanvasesInOrder()) {
      const Ref<Box> top = canvas->SeenThrough() == &camera ? canvas->Host()->Get<Box>() : nullptr;
      if (!top) continue;
      made_->painter.Collect(*top, canvas->Alpha());
      const Engine::Vector2 size = canvas->Size(), corner = canvas->Corner();
      made_->painter.Draw({{size.x, size.y}, {corner.x, corner.y}, camera.DepthAt(canvas->planeDistance)});
    }
  });
  if (isEnlarged) {
    // Only the binding for drawing moves to the display; the target stays bound for reading, as
    // the source of the copy. The line after the copy restores both.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, static_cast<GLuint>(display));
    glBlitFramebuffer(0, 0, own.x, own.y, 0, 0, display_.x, display_.y, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(display));
  }
  // Back to the whole display, for the widgets that follow.
  made_->renderer.BeginCamera(0, 0, display_.x, display_.y);
}

void BackEnd::Draw() { Draw(World::Current().thisDevice.screenWidth, World::Current().thisDevice.screenHeight); }

// Cameras and canvases by their order; among equals a camera lies above, since it shows a model on that canvas.
void BackEnd::Draw(int displayWidth, int displayHeight) {
  display_ = {displayWidth, displayHeight};
  World& world = World::Current();
  const Engine::Device& device = world.thisDevice;
  Painter& painter = made_->painter;
  const float scale = 1 / Engine::PixelsInUnit();
  const glm::vec2 units(static_cast<float>(device.screenWidth) * scale,
                        static_cast<float>(device.screenHeight) * scale);
  std::vector<Ref<Engine::Camera>> cameras = world.renderState.cameras;
  // Those in a box have no place in this order; Collect() is handed the function for drawing a
  // camera instead.
  std::erase_if(cameras, [](const Ref<Engine::Camera>& camera) { return !camera || camera->isInBox; });
  const auto orderOf = [](const Ref<Engine::Camera>& each) { return each->order; };
  std::ranges::stable_sort(cameras, {}, orderOf);
  const auto draw = [&](const Engine::Camera& camera) {
    // Draws the widgets collected so far, which would otherwise end up above this camera.
    painter.Draw({units});
    DrawCamera(camera);
  };
  const std::vector<Ref<Engine::Canvas>> canvases = Engine::CanvasesInOrder();
  auto camera = cameras.begin();
  for (const Ref<Engine::Canvas>& canvas : canvases) {
    // Skips the cameras below this canvas. With orders 0, 5 and 10 and a canvas at 5, drawing
    // begins with the camera at 5, since equals lie above. The last such canvas decides.
    if (canvas->HidesScenes()) camera = std::ranges::lower_bound(cameras, canvas->sortingOrder, {}, orderOf);
  }
  const auto drawCameras = [&](int below) {
    // The search starts at the first camera not yet drawn, so none is drawn twice; one whose order
    // equals the limit waits for the next call.
    const auto end = std::ranges::lower_bound(camera, cameras.end(), below, {}, orderOf);
    // What lies beneath one that fills the screen isn't seen.
    const auto covering = std::find_if(std::reverse_iterator(end), std::reverse_iterator(camera),
                                       [](const Ref<Engine::Camera>& each) { return FillsScreen(*each); });
    // base() points one past the camera found. If the second of three fills the screen and the
    // third doesn't, drawing starts with the second.
    if (covering != std::reverse_iterator(camera)) camera = covering.base() - 1;
    for (; camera != end; ++camera) draw(**camera);
  };

  made_->renderer.BeginFrame(displayWidth, displayHeight, {0.03f, 0.05f, 0.1f, 1});
  made_->scene.BeginFrame();
  painter.Begin(world.time.sinceStart);
  for (const Ref<Engine::Canvas>& canvas : canvases) {
    if (canvas->SeenThrough()) continue;
    drawCameras(canvas->sortingOrder);
    const Ref<Box> top = canvas->Host()->Get<Box>();
    if (top) painter.Collect(*top, canvas->Alpha(), draw);
  }
  // The cameras above the last canvas, or all that are left if there is no canvas.
  drawCameras(std::numeric_limits<int>::max());
  painter.End();
  // Collected after everything else, so the overlay lies on top.
  painter.Collect(world.overlay);
  painter.Draw({units});
}

}  // namespace Render
