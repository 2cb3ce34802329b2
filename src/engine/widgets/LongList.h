#pragma once
#include "engine/widgets/Box.h"

namespace Engine {

// A long list: as many elements as can be seen, filled again when they come in at the other end. Its layout says where
// it goes: down, with `upward` up from its lower end, as a `row` to the right, and as a `grid` down in columns.
//
// Ways count in units from the list's beginning, wherever that lies.
class LongList : public Component {
 public:
  using Make = std::function<Ref<SceneObject>(const Ref<SceneObject>& parent)>;
  Make make;  // from the layout's line below the list
  void SetContents(int count, std::function<void(const Ref<SceneObject>& element, int index)> fill);
  void Extend(int count);  // the elements that are there keep their entries
  void ScrollTo(float way);
  float Scrolled() const;
  float PlaceOf(int index);  // how far to scroll for its row to be the first
  void Refresh();            // after a change of size, and by ScrollTo
  int Count() const { return count_; }
  glm::vec2 ContentSize() const { return isRow_ ? glm::vec2(length_, 0) : glm::vec2(0, length_); }
  float ViewLength() const { return room_[Axis()]; }
  int made = 0, filled = 0;

  void OnCreated() override;
  void Update() override;  // the screen may have been turned

 private:
  int Axis() const { return isRow_ ? 0 : 1; }
  float Beyond() const { return std::max(0.f, length_ - ViewLength()); }  // what can't be seen at once
  void Measure(Box& box);
  void FillSeen();
  void Place(Box& box);

  int count_ = 0;
  std::function<void(const Ref<SceneObject>&, int)> fill_;
  std::vector<std::pair<Ref<SceneObject>, int>> elements_;  // with the index that each shows

  // As last measured.
  bool isRow_ = false, isUpward_ = false;
  int columns_ = 1;
  glm::vec2 room_{0}, cell_{0};
  float step_ = 0, length_ = 0;  // from one row to the next, and of all
};

}  // namespace Engine
