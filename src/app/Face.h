#pragma once
#include "render/BackEnd.h"
#include "render/Window.h"
#include "sound/Speakers.h"

#include <string>

// What a player sees, touches and hears: the window, what draws into it, and the speakers.
class Face {
 public:
  // Draws each frame of the present world. A picture of the last one goes into `pictureFile`, unless that is empty.
  explicit Face(std::string pictureFile);
  ~Face();
  Face(const Face&) = delete;

  bool BeginFrame();  // false once the player has closed the window
  void EndFrame(bool isLast);

  bool IsSeen() const { return window_.IsSeen(); }  // false without a display
  void Keep(const std::string& pictureFile);        // draws the present frame into it

 private:
  void Draw();

  std::string pictureFile_;
  Render::Window window_;
  Render::BackEnd backEnd_;
  Sound::Speakers speakers_;
};
