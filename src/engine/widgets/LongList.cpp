/*
 * Shows a long list with few elements, which pass from entry to entry as the list is scrolled.
 * Show does the work: it measures, fills what is seen, corrects the rows' starts until they no
 * longer change, and then places the elements. The starts begin as guesses from an empty element
 * and are what places, lengths and the scrolled way are reckoned from. A fill may call back into
 * the list; the inner pass then does all the work and the outer one stops.
 */
#include "engine/widgets/LongList.h"

#include "engine/widgets/ScrollView.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace Engine {

using Ui::Flow;

void LongList::OnCreated() {
  if (const Ref<ScrollView> view = Host()->Get<ScrollView>()) {
    view->onValueChanged.Add({this, [this](Vector2) { Refresh(); }});
  }
}

void LongList::Update() {
  if (elements_.empty()) return;
  // Scrolled() still counts with the room last measured, so the way from the beginning outlasts
  // the change of size; ScrollTo also brings it back into range.
  if (Host()->Get<Box>()->InnerSize() != room_) return ScrollTo(Scrolled());
  if (MeasureShown()) Refresh();
}

void LongList::SetContents(int count, Fill fill) {
  count_ = count;
  fill_ = std::make_shared<const Fill>(std::move(fill));
  // The elements keep their indices, so an entry still in sight is filled again in the same
  // element.
  for (Shown& element : elements_) element.isFilled = false;
  Refresh();
}

void LongList::Extend(int count) {
  count_ = count;
  Refresh();
}

float LongList::PlaceOf(int index) {
  Refresh();
  return starts_.size() > 1 ? StartOf(std::clamp(index, 0, count_ - 1)) : 0;
}

float LongList::Scrolled() const {
  const float scroll = Host()->Get<Box>()->scroll[Axis()];
  // The box scrolls from the top, but an upward list begins at the bottom: with a length of 1000
  // and a view of 400, a scroll of 600 is a way of 0.
  return isUpward_ ? Beyond() - scroll : scroll;
}

void LongList::SetScrolled(float way) { Host()->Get<Box>()->scroll[Axis()] = isUpward_ ? Beyond() - way : way; }

void LongList::ScrollTo(float way) {
  Refresh();
  // Beyond() is never negative, so -1 makes sure of a first pass.
  for (float beyond = -1; beyond != Beyond();) {  // the rows there may turn out higher or lower than thought
    beyond = Beyond();
    SetScrolled(std::clamp(way, 0.f, beyond));
    Show(false);
  }
}

void LongList::Refresh() { Show(true); }

// Rows have the length of an empty one until they are filled. Where that changes what lies above them, those that are
// seen already keep their place.
void LongList::Show(bool keepsPlace) {
  Box& box = *Host()->Get<Box>();
  // One element is needed before anything can be measured, since its size is the first guess for
  // the rows.
  if (elements_.empty() && count_ > 0 && make) elements_.push_back({make(Host())}), ++made;
  if (elements_.empty()) return;
  const float scrolled = Scrolled();
  Measure(box);
  if (isUpward_) SetScrolled(scrolled);  // a longer list grows away from what is seen
  for (bool hasChanged = true; hasChanged;) {
    const int kept = keepsPlace ? FirstSeen() : -1;
    const float from = kept < 0 ? 0 : StartOf(kept);
    if (!FillSeen()) return;
    // Read before MeasureShown changes the length, which an upward list's way depends on. If a row
    // before the kept one then grows by 20, the way grows by 20 too. Another pass follows, as
    // shorter rows may let more entries into sight.
    const float way = Scrolled();
    hasChanged = MeasureShown();
    if (hasChanged) SetScrolled(way + (kept < 0 ? 0 : StartOf(kept) - from));
  }
  Place(box);
}

void LongList::Measure(Box& box) {
  const Ui::Look& look = box.look;
  room_ = box.InnerSize();
  isRow_ = look.flow == Flow::Row;
  isUpward_ = look.upward && !isRow_;
  const bool isGrid = look.flow == Flow::Grid;
  isEven_ = isRow_ || isGrid;
  gap_ = look.gap;
  Box& first = *elements_[0].object->Get<Box>();
  // A column measures it just once, while it is still empty; later it has contents, and its height
  // would be no guess for others.
  if (isEven_ || starts_.empty()) cell_ = first.Measure(room_.x);
  // n cells need n - 1 gaps, hence the gap added to the room: 350 with cells of 100 and gaps of 10
  // gives 360.5 / 110, so 3 columns. Cells that fill are then widened to 360 / 3 - 10 = 110.
  columns_ = !isGrid        ? 1
             : look.columns ? look.columns
                            : std::max(1, static_cast<int>((room_.x + gap_ + .5f) / (cell_.x + gap_)));
  if (isRow_) {
    cell_.y = room_.y;
  } else if (!isGrid || first.look.x == Ui::Place::Fill) {
    cell_.x = (room_.x + gap_) / static_cast<float>(columns_) - gap_;
  }
  SetRows();
}

void LongList::SetRows() {
  const auto rows = static_cast<std::size_t>((count_ + columns_ - 1) / columns_);
  const double step = cell_[Axis()] + gap_;
  // Even rows start anew when their step changes; a column keeps the lengths it has measured.
  if (isEven_ && starts_.size() > 1 && starts_[1] != step) starts_.clear();
  if (starts_.empty()) starts_.push_back(0);
  while (starts_.size() <= rows) starts_.push_back(starts_.back() + step);
  starts_.resize(rows + 1);
  // The last start has a gap behind the last row: three rows of 40 with gaps of 10 start at 0, 50,
  // 100, the end is 150 and the length 140.
  length_ = std::max(0.f, static_cast<float>(starts_.back()) - gap_);
}

int LongList::RowAt(float way) const {
  const auto after = std::ranges::upper_bound(starts_, way);
  return std::max(0, static_cast<int>(after - starts_.begin()) - 1);
}

float LongList::LengthOf(int index) const {
  const auto row = static_cast<std::size_t>(index / columns_);
  return static_cast<float>(starts_[row + 1] - starts_[row]) - gap_;
}

// The first entry that is seen and has its element already; -1 for none.
int LongList::FirstSeen() const {
  const int from = RowAt(Scrolled()) * columns_, to = (RowAt(Scrolled() + ViewLength()) + 1) * columns_;
  int first = -1;
  for (const auto& [object, index, isFilled] : elements_) {
    if (isFilled && index >= from && index < std::min(to, count_) && (first < 0 || index < first)) first = index;
  }
  return first;
}

// False when filling an element has had the list filled anew: that has done all.
bool LongList::FillSeen() {
  // A fill that refreshes the list comes here again and raises round_, which tells this pass to
  // stop.
  const int round = ++round_;
  const int from = RowAt(Scrolled()) * columns_;
  const int to = std::min(count_, (RowAt(Scrolled() + ViewLength()) + 1) * columns_);
  const auto needed = static_cast<std::size_t>(std::max(0, to - from));
  while (elements_.size() < needed) elements_.push_back({make(Host())}), ++made;
  std::vector<std::size_t> free;
  std::vector<std::optional<std::size_t>> shown(needed);
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    const int index = elements_[i].index;
    if (index >= from && index < to) {
      shown[static_cast<std::size_t>(index - from)] = i;
    } else {
      free.push_back(i);
    }
  }
  for (std::size_t k = 0; k < needed; ++k) {
    if (!shown[k]) {
      // At least `needed` elements exist and no two show the same entry, so one is free for each
      // gap.
      shown[k] = free.back();
      free.pop_back();
      elements_[*shown[k]] = {elements_[*shown[k]].object, from + static_cast<int>(k)};
    }
    Shown& element = elements_[*shown[k]];
    // Marked before the fill runs, so that a refresh from within it doesn't fill this element
    // again.
    if (std::exchange(element.isFilled, true)) continue;
    SetActive(element.object, true);
    ++filled;
    const auto fill = fill_;  // it may be replaced meanwhile
    // The fill gets its own Ref, and `element` isn't used afterwards: a nested pass may add
    // elements and move them all in memory.
    if (fill && *fill) (*fill)(Ref(element.object), element.index);
    if (round != round_) return false;
  }
  for (const std::size_t i : free) elements_[i].index = -1, SetActive(elements_[i].object, false);
  return true;
}

// Whether a row that is shown has another length than it was thought to have.
bool LongList::MeasureShown() {
  if (isEven_) return false;
  bool hasChanged = false;
  for (const auto& [object, index, isFilled] : elements_) {
    if (index < 0 || index >= count_) continue;
    const float by = object->Get<Box>()->Measure(room_.x).y - LengthOf(index);
    // Without this tolerance, rounding could keep the loop in Show going. A row thought to be 40
    // high that turns out 60 moves all later starts by 20.
    if (std::abs(by) < .01f) continue;
    for (auto i = static_cast<std::size_t>(index) + 1; i < starts_.size(); ++i) starts_[i] += by;
    length_ += by;
    hasChanged = true;
  }
  return hasChanged;
}

void LongList::Place(Box& box) {
  box.Size();
  const float across = box.look.flow == Flow::Grid ? box.Spread(room_.x, cell_.x, columns_) : 0;
  for (const auto& [object, index, isFilled] : elements_) {
    if (index < 0) continue;
    const glm::vec2 size = isRow_ ? cell_ : glm::vec2(cell_.x, LengthOf(index));
    const float along = StartOf(index), aside = static_cast<float>(index % columns_) * across;
    // An upward list shorter than the room stands at its lower end: with a room of 400 and a
    // length of 100, a first row of 40 goes to 360.
    const glm::vec2 place = isRow_      ? glm::vec2(along, 0)
                            : isUpward_ ? glm::vec2(aside, std::max(length_, room_.y) - along - size.y)
                                        : glm::vec2(aside, along);
    box.Put(*object->Get<Box>(), box.Corner() + place, size);
  }
}

}  // namespace Engine
