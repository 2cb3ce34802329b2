/*
 * Keeps a list of items that callers describe anew in each frame, and tests touches against the
 * list of the frame before. BeginFrame has to run ahead of the frame's calls: it sets the old list
 * aside, takes new touches on it out of the input and keeps their places, which Button then
 * compares with its own rect.
 */
#include "engine/widgets/Overlay.h"

#include "engine/World.h"
#include "engine/widgets/Canvas.h"

#include <algorithm>

namespace Engine {

namespace {

bool Holds(const Overlay::Rect& rect, Vector2 point) {
  // The right and lower edges lie outside, so two rects side by side don't both hold a point on
  // their border.
  return point.x >= rect.x && point.y >= rect.y && point.x < rect.x + rect.width && point.y < rect.y + rect.height;
}

}  // namespace

// What lay there in the last frame keeps touches from the widgets below.
void Overlay::BeginFrame() {
  last_ = std::exchange(items_, {});
  clicks_.clear();
  if (last_.empty()) return;
  std::erase_if(Inputs().touches, [this](const Touch& touch) {
    const Vector2 place = ToUnits(touch.position);
    const bool isHere = std::ranges::any_of(
        last_, [place](const Item& item) { return (item.isButton || item.isFilled) && Holds(item.rect, place); });
    // Later phases of the finger stay in the input. Pointers::Take skips a finger that it doesn't
    // follow.
    if (isHere && touch.phase == Touch::Phase::Down) clicks_.push_back(place);
    return isHere && touch.phase == Touch::Phase::Down;
  });
}

bool Overlay::IsClicked(const Rect& rect) const {
  return std::ranges::any_of(clicks_, [&rect](Vector2 place) { return Holds(rect, place); });
}

void Overlay::Label(const Rect& rect, std::string_view text, const Color& color) {
  items_.push_back({.rect = rect, .text = std::string(text), .color = color});
}

void Overlay::Box(const Rect& rect, std::string_view text) {
  items_.push_back({.rect = rect, .text = std::string(text), .isFilled = true});
}

bool Overlay::Button(const Rect& rect, std::string_view text) {
  items_.push_back({.rect = rect, .text = std::string(text), .isFilled = true, .isButton = true});
  return IsClicked(rect);
}

int Overlay::SelectionGrid(const Rect& rect, int chosen, std::span<const std::string> texts, int columns) {
  // Rounds up: 7 texts in 3 columns give (7 + 2) / 3 = 3 rows. No texts give 0.
  const int rows = (static_cast<int>(texts.size()) + columns - 1) / std::max(columns, 1);
  if (rows == 0) return chosen;
  const float width = rect.width / static_cast<float>(columns), height = rect.height / static_cast<float>(rows);
  for (int i = 0; i < static_cast<int>(texts.size()); ++i) {
    // With 3 columns in a width of 300, index 4 lands in column 1 of row 1, 100 from the left and
    // 98 wide.
    const Rect cell{rect.x + static_cast<float>(i % columns) * width, rect.y + static_cast<float>(i / columns) * height,
                    width - 2, height - 2};
    if (Button(cell, texts[static_cast<std::size_t>(i)])) chosen = i;
    items_.back().isOn = chosen == i;
  }
  return chosen;
}

}  // namespace Engine
