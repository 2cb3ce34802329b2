#pragma once
#include <functional>
#include <string>
#include <vector>

// The debug menu as data: what a view draws, and what a click does. Anyone may add buttons.
struct LogMenuButton {
  std::string text;
  std::function<void()> click;
};
using LogMenu = std::vector<LogMenuButton>;
