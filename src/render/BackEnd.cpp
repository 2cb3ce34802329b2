#include "render/BackEnd.h"

#include "engine/World.h"
#include "engine/widgets/Canvas.h"

namespace Render {

using Engine::World;

BackEnd::Made::Made(const std::string& folder, const Engine::Letters& letters)
    : renderer(folder + "/shaders"),
      glyphs(renderer, letters),
      icons(folder + "/fonts/icons.txt", folder + "/fonts/Pictures.ttf", folder + "/resources/Icons/"),
      painter(renderer, glyphs, icons) {}

BackEnd::BackEnd(std::string contentFolder) : folder_(std::move(contentFolder)) { Renew(); }

void BackEnd::Renew() {
  made_.reset();  // first: the old names may be given again
  made_ = std::make_unique<Made>(folder_, Engine::TextLetters());
}

void BackEnd::Draw() {
  World& world = World::Current();
  const Engine::Device& device = world.device;
  made_->renderer.BeginFrame(device.screenWidth, device.screenHeight, {0.03f, 0.05f, 0.1f, 1});
  Painter& painter = made_->painter;
  painter.Begin(world.clock.sinceStart);
  for (const Ref<Engine::Canvas>& canvas : Engine::CanvasesInOrder()) {
    const Ref<Box> top = canvas->Host()->Get<Box>();
    if (top) painter.Collect(*top, canvas->Alpha());
  }
  painter.End();
  painter.Collect(world.overlay);
  const float scale = 1 / Engine::PixelsInUnit();
  painter.Draw({static_cast<float>(device.screenWidth) * scale, static_cast<float>(device.screenHeight) * scale});
}

}  // namespace Render
