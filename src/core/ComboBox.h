#pragma once
#include <string>
#include <vector>

namespace GUIExtension {

// A drop-down list of the debug overlay, as data. Opening one closes the one that was open.
class ComboBox {
 public:
  explicit ComboBox(std::vector<std::string> items, int selected = 0)
      : items_(std::move(items)), selectedItemIndex_(selected) {}
  ComboBox(const ComboBox&) = delete;
  ~ComboBox() {
    if (open_ == this) open_ = nullptr;
  }

  const std::vector<std::string>& Items() const { return items_; }
  const std::string& ButtonText() const { return items_.at(static_cast<std::size_t>(selectedItemIndex_)); }
  int SelectedItemIndex() const { return selectedItemIndex_; }
  void SetSelectedItemIndex(int index) { selectedItemIndex_ = index; }
  bool IsOpen() const { return open_ == this; }

  void ClickButton() { open_ = IsOpen() ? nullptr : this; }
  // A click on an item of the open list chooses it; any click closes the list.
  void ClickItem(int index) {
    if (!IsOpen()) return;
    selectedItemIndex_ = index;
    open_ = nullptr;
  }

 private:
  static inline const ComboBox* open_ = nullptr;

  std::vector<std::string> items_;
  int selectedItemIndex_;
};

}  // namespace GUIExtension
