#pragma once
#include "engine/widgets/Letters.h"
#include "render/Painter.h"
#include "render/SceneDrawer.h"

#include <memory>

// Draws what the world holds: its cameras in their order, then the canvases by theirs. It reads the engine's state and
// changes nothing there.
namespace Render {

class BackEnd {
 public:
  explicit BackEnd(std::string contentFolder);
  // One frame, between the late updates and the destruction of what is gone.
  void Draw();
  // The same for a display of another size than the game's screen: scenes are shown enlarged, widgets stay sharp.
  void Draw(int displayWidth, int displayHeight);
  // After the graphics processor has lost everything.
  void Renew();

 private:
  void DrawCamera(const Engine::Camera& camera);

  // All that lives in the graphics processor.
  struct Made {
    Made(const std::string& folder, const Engine::Letters& letters);
    Renderer renderer;
    GlyphAtlas glyphs;
    Icons icons;
    SceneDrawer scene;
    Painter painter;
    Target screen;  // of scenes, where it is smaller than the display
  };

  std::string folder_;
  glm::ivec2 display_{0};
  std::unique_ptr<Made> made_;
};

}  // namespace Render
