/*
 * Draws the log overlay in immediate mode: one call of DrawGUI both draws the controls and handles
 * their clicks. It goes from the info line to the chosen category's text, then to the menu buttons
 * and the list of categories. Columns hands out the button places in the order of the calls, so a
 * new button moves those drawn after it.
 */
#include "core/LogManager.h"
#include "engine/World.h"

#include <iterator>

// What the log manager knows, drawn above everything.

namespace {

constexpr float kWide = 110, kHigh = 50, kApart = 10, kLine = 20;

// Places for buttons: from the upper right corner down, and then in a further column to the left.
class Columns {
 public:
  explicit Columns(Vector2 screen) : screen_(screen) {}
  Overlay::Rect Next() {
    // On a screen 320 units high the tops are 10, 70, 130, 190 and 250; a sixth at 310 would end
    // at 360, so it starts a new column.
    if (top_ + kHigh > screen_.y) NextColumn();
    const Overlay::Rect place{screen_.x - column_ * (kWide + kApart), top_, kWide, kHigh};
    top_ += kHigh + kApart;
    return place;
  }
  void NextColumn() {
    ++column_;
    top_ = kApart;
  }

 private:
  Vector2 screen_;
  float column_ = 1, top_ = kApart;
};

std::string_view LastLines(std::string_view text, int count) {
  // With count 2 and three finished lines, the third line end from the back is where the last two
  // begin.
  for (std::size_t at = text.size(); at > 0; --at) {
    if (text[at - 1] == '\n' && count-- == 0) return text.substr(at);
  }
  return text;
}

void DrawList(GUIExtension::ComboBox& list, const Overlay::Rect& button) {
  Overlay& overlay = World::Current().overlay;
  if (overlay.Button(button, list.ButtonText())) return list.ClickButton();
  if (!list.IsOpen()) return;
  const std::vector<std::string>& items = list.Items();
  const float height = 34 * static_cast<float>(items.size());
  const int shown = list.SelectedItemIndex();
  const Overlay::Rect below{button.x - 60, button.y + kHigh + kApart, kWide + 60, height};
  const int chosen = overlay.SelectionGrid(below, shown, items, 1);
  if (chosen != shown) list.ClickItem(chosen);
}

}  // namespace

void LogManager::DrawGUI() {
  Overlay& overlay = World::Current().overlay;
  const Vector2 screen = ToUnits({static_cast<float>(ThisDevice().screenWidth), 0});
  if (setting_->showBasicInfo) overlay.Label({10, 5, screen.x, kLine}, InfoLine());
  const LOG_TYPE shown = LogDisplayType();
  if (setting_->showLogInfo && shown != LOG_TYPE::HIDE) {
    const int lines = static_cast<int>(screen.y / kLine) - 2;
    overlay.Label({10, 25, screen.x, screen.y}, LastLines(LogText(shown), lines), LogColor(shown));
  }
  const LogMenu menu = setting_->showMenuButton ? Menu() : LogMenu();
  if (menu.empty()) return;
  Columns columns(screen);
  // The toggle is read again below, so a click shows or hides the buttons in this same call.
  if (overlay.Button(columns.Next(), IsShowingMenuButtons ? "Hide Menu" : "Show Menu")) {
    IsShowingMenuButtons = !IsShowingMenuButtons;
  }
  if (!IsShowingMenuButtons) return;
  for (const LogMenuButton& button : menu) {
    if (overlay.Button(columns.Next(), button.text)) button.click();
  }
  columns.NextColumn();
  if (setting_->showLogInfo) DrawList(logTypeComboBox_, columns.Next());
}
