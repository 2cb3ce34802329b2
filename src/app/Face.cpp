/*
 * Ties the window, the drawing back end and the speakers to the present world. Construction gives
 * the world a draw callback, and BeginFrame and EndFrame enclose each frame. The callback holds a
 * plain pointer to this object, so the destructor has to take it back.
 */
#include "app/Face.h"

#include "engine/World.h"

#include <cstdlib>
#include <stdexcept>

// pictureFile_ is declared before window_, so it is already filled when its emptiness is passed
// on; the parameter has been moved from by then.
Face::Face(std::string pictureFile)
    : pictureFile_(std::move(pictureFile)),
      window_("Quillharbour", ThisDevice().screenWidth, ThisDevice().screenHeight, !pictureFile_.empty()),
      backEnd_(Files().contentFolder) {
  if (!IsSeen() && !std::getenv("SDL_VIDEODRIVER")) {
    throw std::runtime_error("There is no display to show the game on. Use --headless, or SDL_VIDEODRIVER=offscreen.");
  }
  // The game's tables say what such a device may do.
  std::string& model = ThisDevice().model;
  // A model name given by a setting differs from the engine's own and is left alone.
  if (IsSeen() && model == Engine::Device().model && Render::IsDrawnByProcessor()) {
    model = "Without a graphics processor";
  }
  World::Current().draw = [this] { Draw(); };
}

Face::~Face() { World::Current().draw = {}; }

void Face::Draw() {
  const auto [width, height] = window_.Pixels();
  backEnd_.Draw(width, height);
}

bool Face::BeginFrame() {
  const bool isOpen = window_.TakeEvents();
  // The flag is cleared as it is read, so one lost context renews the back end once.
  if (std::exchange(window_.hasLostContext, false)) backEnd_.Renew();
  return isOpen;
}

void Face::EndFrame(bool isLast) {
  if (isLast && !pictureFile_.empty()) Render::WritePng(window_.Shot(), pictureFile_);
  window_.Show();
  if (IsSeen()) speakers_.Follow();
}

void Face::Keep(const std::string& pictureFile) {
  Draw();
  Render::WritePng(window_.Shot(), pictureFile);
}
