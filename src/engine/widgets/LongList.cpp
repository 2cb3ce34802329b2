#include "engine/widgets/LongList.h"

#include "engine/widgets/ScrollView.h"

#include <algorithm>

namespace Engine {

using Ui::Flow;

void LongList::OnCreated() {
  if (const Ref<ScrollView> view = Host()->Get<ScrollView>()) {
    view->onValueChanged.Add({this, [this](Vector2) { Refresh(); }});
  }
}

void LongList::Update() {
  if (!elements_.empty() && Host()->Get<Box>()->InnerSize() != room_) ScrollTo(Scrolled());
}

void LongList::SetContents(int count, std::function<void(const Ref<SceneObject>&, int)> fill) {
  count_ = count;
  fill_ = std::move(fill);
  for (auto& element : elements_) element.second = -1;  // all are filled again
  Refresh();
}

void LongList::Extend(int count) {
  count_ = count;
  Refresh();
}

float LongList::PlaceOf(int index) { return Refresh(), static_cast<float>(index / columns_) * step_; }

float LongList::Scrolled() const {
  const float scroll = Host()->Get<Box>()->scroll[Axis()];
  return isUpward_ ? Beyond() - scroll : scroll;
}

void LongList::ScrollTo(float way) {
  Refresh();
  way = std::clamp(way, 0.f, Beyond());
  Host()->Get<Box>()->scroll[Axis()] = isUpward_ ? Beyond() - way : way;
  Refresh();
}

void LongList::Refresh() {
  Box& box = *Host()->Get<Box>();
  if (elements_.empty() && count_ > 0 && make) elements_.emplace_back(make(Host()), -1), ++made;
  if (elements_.empty()) return;
  const float scrolled = Scrolled();
  Measure(box);
  if (isUpward_) box.scroll.y = Beyond() - scrolled;  // a longer list grows away from what is seen
  FillSeen();
  Place(box);
}

void LongList::Measure(Box& box) {
  const Ui::Look& look = box.look;
  room_ = box.InnerSize();
  isRow_ = look.flow == Flow::Row;
  isUpward_ = look.upward && !isRow_;
  Box& first = *elements_[0].first->Get<Box>();
  cell_ = first.Measure(room_.x);
  const bool isGrid = look.flow == Flow::Grid;
  columns_ = !isGrid        ? 1
             : look.columns ? look.columns
                            : std::max(1, static_cast<int>((room_.x + look.gap + .5f) / (cell_.x + look.gap)));
  if (isRow_) {
    cell_.y = room_.y;
  } else if (!isGrid || first.look.x == Ui::Place::Fill) {
    cell_.x = (room_.x + look.gap) / static_cast<float>(columns_) - look.gap;
  }
  step_ = cell_[Axis()] + look.gap;
  length_ = std::max(0.f, static_cast<float>((count_ + columns_ - 1) / columns_) * step_ - look.gap);
}

void LongList::FillSeen() {
  const auto rowAt = [this](float way) { return static_cast<int>(way / step_); };
  const int from = std::max(0, rowAt(Scrolled())) * columns_;
  const int to = std::min(count_, (rowAt(Scrolled() + ViewLength()) + 1) * columns_);
  const auto needed = static_cast<std::size_t>(std::max(0, to - from));
  while (elements_.size() < needed) elements_.emplace_back(make(Host()), -1), ++made;
  std::vector<std::size_t> free;
  std::vector<bool> isShown(needed);
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    const int index = elements_[i].second;
    if (index >= from && index < to) {
      isShown[static_cast<std::size_t>(index - from)] = true;
    } else {
      free.push_back(i);
    }
  }
  for (std::size_t k = 0; k < needed; ++k) {
    if (isShown[k]) continue;
    auto& [element, index] = elements_[free.back()];
    free.pop_back();
    index = from + static_cast<int>(k);
    SetActive(element, true);
    if (fill_) fill_(element, index);
    ++filled;
  }
  for (const std::size_t i : free) elements_[i].second = -1, SetActive(elements_[i].first, false);
}

void LongList::Place(Box& box) {
  box.Size();
  const float across = box.look.flow == Flow::Grid ? box.Spread(room_.x, cell_.x, columns_) : 0;
  for (auto& [element, index] : elements_) {
    if (index < 0) continue;
    const float along = static_cast<float>(index / columns_) * step_,
                aside = static_cast<float>(index % columns_) * across;
    const glm::vec2 place = isRow_      ? glm::vec2(along, 0)
                            : isUpward_ ? glm::vec2(aside, std::max(length_, room_.y) - along - cell_.y)
                                        : glm::vec2(aside, along);
    box.Put(*element->Get<Box>(), box.Corner() + place, cell_);
  }
}

}  // namespace Engine
