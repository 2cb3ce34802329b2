#pragma once
#include "engine/Math.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// A plain layer above all widgets, for debug menus: whoever wants something there says so in each frame, and it is
// drawn at the frame's end. Places count in units from the upper left corner.
class Overlay {
 public:
  struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
  };
  struct Item {
    Rect rect;
    std::string text;
    Color color{1, 1, 1, 1};
    bool isFilled = false, isButton = false, isOn = false;
  };

  void Label(const Rect& rect, std::string_view text, const Color& color = {1, 1, 1, 1});
  void Box(const Rect& rect, std::string_view text);
  bool Button(const Rect& rect, std::string_view text);  // true in the frame in which it is clicked
  // Gives the choice: the present one, or the one that was clicked.
  int SelectionGrid(const Rect& rect, int chosen, std::span<const std::string> texts, int columns);

  // For the world's frame: takes the clicks out of what was touched.
  void BeginFrame();
  const std::vector<Item>& Items() const { return items_; }

 private:
  bool IsClicked(const Rect& rect) const;

  std::vector<Item> items_, last_;
  std::vector<Vector2> clicks_;
};

}  // namespace Engine
