#pragma once
#include "render/BackEnd.h"
#include "render/Window.h"

#include <string>

// What a player sees and touches: the window and what draws into it.
class Face {
 public:
  // Draws each frame of the present world. A picture of the last one goes into `pictureFile`, unless that is empty.
  explicit Face(std::string pictureFile);
  ~Face();
  Face(const Face&) = delete;

  bool BeginFrame();  // false once the player has closed the window
  void EndFrame(bool isLast);

 private:
  std::string pictureFile_;
  Render::Window window_;
  Render::BackEnd backEnd_;
};
