#pragma once
#include "engine/Input.h"
#include "render/Picture.h"

#include <map>
#include <string>

struct SDL_Window;

namespace Render {

// Whether a picture costs the player's processor what a graphics processor would do for nothing. Asks OpenGL.
bool IsDrawnByProcessor();

// The window on a desktop, or a phone's screen, with what OpenGL needs to draw into it. What is touched and typed there
// becomes the world's input.
class Window {
 public:
  // Throws std::runtime_error with what to do instead where there is no display. `isFixed` keeps the size.
  Window(const std::string& title, int width, int height, bool isFixed);
  ~Window();
  Window(const Window&) = delete;

  // Takes what has happened since the last frame: input, focus, a new size. False once the player has closed it.
  bool TakeEvents();
  bool IsSeen() const;  // false where SDL draws into memory alone
  struct Size {
    int width, height;
  };
  Size Pixels() const;  // the game may draw fewer: World::thisDevice tells
  void Show();          // what was drawn
  // The picture that was drawn last, before it is shown.
  Picture Shot() const;

  bool hasLostContext = false;  // the phone has taken away what was uploaded: make it anew

 private:
  void TakeSize() const;
  void TakeTouch(std::int64_t finger, Engine::Touch::Phase phase, Engine::Vector2 position);
  void CancelTouches();  // their ends go to somebody else
  void FollowTyping(float density);

  SDL_Window* window_ = nullptr;
  void* context_ = nullptr;
  bool isTyping_ = false;
  int verticalSync_ = -1;
  std::map<std::int64_t, Engine::Vector2> fingers_;  // that are down, and where
};

}  // namespace Render
