#pragma once
#include "engine/widgets/Box.h"

namespace Engine {

// A long list: as many elements as can be seen, filled again when they come in at the other end. Its layout says where
// it goes: down, with `upward` up from its lower end, as a `row` to the right, and as a `grid` down in columns. Down
// and up, each element has the height that its content needs.
//
// It may be filled anew, extended or scrolled while an element is being filled.
//
// Ways count in units from the list's beginning, wherever that lies.
class LongList : public Component {
 public:
  using Make = std::function<Ref<SceneObject>(const Ref<SceneObject>& parent)>;
  using Fill = std::function<void(const Ref<SceneObject>& element, int index)>;
  Make make;                               // from the layout's line below the list
  void SetContents(int count, Fill fill);  // each entry that is still seen keeps its element, such as a pressed one
  void Extend(int count);                  // the elements that are there keep their entries
  void ScrollTo(float way);
  float Scrolled() const;
  float PlaceOf(int index);  // how far to scroll for its row to be the first
  void Refresh();            // after a change of size, and by ScrollTo
  int Count() const { return count_; }
  glm::vec2 ContentSize() const { return isRow_ ? glm::vec2(length_, 0) : glm::vec2(0, length_); }
  float ViewLength() const { return room_[Axis()]; }
  int made = 0, filled = 0;

  void OnCreated() override;
  void Update() override;  // the screen may have been turned, or an element have grown

 private:
  int Axis() const { return isRow_ ? 0 : 1; }
  float Beyond() const { return std::max(0.f, length_ - ViewLength()); }  // what can't be seen at once
  void SetScrolled(float way);
  void Show(bool keepsPlace);
  void Measure(Box& box);
  void SetRows();
  int RowAt(float way) const;
  float StartOf(int index) const { return static_cast<float>(starts_[static_cast<std::size_t>(index / columns_)]); }
  float LengthOf(int index) const;
  int FirstSeen() const;
  bool FillSeen();
  bool MeasureShown();
  void Place(Box& box);

  int count_ = 0;
  std::shared_ptr<const Fill> fill_;
  struct Shown {
    Ref<SceneObject> object;
    int index = -1;  // of the entry that it shows
    bool isFilled = false;
  };
  std::vector<Shown> elements_;
  int round_ = 0;  // of filling

  // As last measured.
  bool isRow_ = false, isUpward_ = false, isEven_ = false;  // all rows have the same length
  int columns_ = 1;
  glm::vec2 room_{0}, cell_{0};
  float gap_ = 0, length_ = 0;
  std::vector<double> starts_;  // where each row begins, and the one behind the last
};

}  // namespace Engine
