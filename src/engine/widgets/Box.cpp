/*
 * Lays out the boxes of a screen and breaks their texts into lines. A change marks a box and those
 * above it stale; the next reading goes through Settle, which settles what is above first and then
 * works down through Arrange, PlaceIn and Put. Sizes by content come from Measure and MeasureFlow,
 * which ask the children in turn and keep recent answers. Text::Lines keeps its broken lines in
 * the same way, once Marked has taken out the marks. Found components and children are kept too,
 * so PartsChanged has to run when an object's parts change.
 */
#include "engine/widgets/Box.h"

#include "engine/World.h"
#include "engine/assets/Asset.h"
#include "engine/widgets/Canvas.h"
#include "engine/widgets/InputField.h"
#include "engine/widgets/Letters.h"
#include "engine/widgets/LongList.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/Toggle.h"
#include "engine/widgets/WidgetStates.h"
#include "engine/widgets/WidgetTween.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fmt/format.h>

namespace Engine {

using Ui::Flow;
using Ui::Place;

namespace {

// kAnyWidth stands for a width without limit: Measure takes no part of it, and Columns stretches
// no cell to it. kLineHeight is a multiple of the letter size, so letters of 20 make lines of 25.
constexpr float kAnyWidth = 1e6f, kLineHeight = 1.25f;
constexpr char kPlainLess = 1;  // a '<' that begins no mark

}  // namespace

struct Text::Shaped {
  std::string text;
  // The room is the width that was asked for; the width is that of the widest line that came out.
  float room = -1, size = 0, width = 0;
  std::vector<TextLine> lines;
};

Text::Text() = default;
Text::~Text() = default;
// Needs an earlier call of Lines, which creates what is read here.
const std::vector<TextLine>& Text::Shown() const { return shaped_->lines; }

void Text::Set(std::string value) {
  // Stands before the comparison, so that setting the same text again also shows the whole of it.
  typed = std::string::npos;
  if (value == text) return;
  text = std::move(value);
  if (const Ref<Box> box = Host()->Get<Box>()) {
    box->text = this;
    box->Changed();
  }
}

namespace {

// A text without its marks, and the colours that they gave: <color=red>0</color>/3. Other marks have no effect.
struct Marked {
  struct Run {
    std::size_t from;
    glm::u8vec4 color;
  };

  explicit Marked(std::string_view text) {
    // The colours still open, the innermost last, so that a closing mark returns to the one around
    // it.
    std::vector<glm::u8vec4> open;
    while (!text.empty()) {
      // For <color=red>0</color>/3 the first round adds nothing and opens a run at 0, the second
      // adds "0" and opens one without colour at 1, and the third finds no mark and adds "/3". The
      // plain text is then 0/3.
      const std::size_t mark = text.find('<'), end = mark == text.npos ? mark : text.find('>', mark);
      plain += text.substr(0, end == text.npos ? text.size() : mark);
      if (end == text.npos) break;
      const std::string_view tag = text.substr(mark + 1, end - mark - 1);
      text.remove_prefix(end + 1);
      if (tag.starts_with("color=")) {
        open.push_back(ColorOf(tag.substr(6)));
      } else if (tag == "/color" && !open.empty()) {
        open.pop_back();
      } else if (!IsStyle(tag)) {
        // Skips the new run below, as the colour has not changed.
        plain += fmt::format("<{}>", tag);  // a text that only looks like a mark
        continue;
      }
      // Offsets count bytes of the plain text, so the letters before the mark must have been added
      // by now. They can only grow, and Paint searches them by that order.
      runs.push_back({plain.size(), open.empty() ? glm::u8vec4(0) : open.back()});
    }
    // Comes after the marks are read, so that a '<' from Plain cannot begin one. One byte replaces
    // one byte, which keeps the offsets of the runs right.
    std::ranges::replace(plain, kPlainLess, '<');
  }

  void Paint(TextLine& line) const {
    for (PlacedGlyph& glyph : line.glyphs) {
      // Finds the first run that begins after the glyph; the one before it is in force. Of several
      // runs at the same offset the last one wins, as with two marks in a row. A glyph before the
      // first run keeps its colour.
      const auto after = std::ranges::upper_bound(runs, std::size_t{glyph.from}, {}, &Run::from);
      if (after != runs.begin()) glyph.color = std::prev(after)->color;
    }
  }

  static bool IsStyle(std::string_view tag) {
    // Closing marks go by the same names as opening ones, and a value after '=' does not matter.
    if (tag.starts_with('/')) tag.remove_prefix(1);
    const std::string_view name = tag.substr(0, tag.find('='));
    return name == "b" || name == "i" || name == "size" || name == "color";
  }

  // Names are those that texts use; they are a little softer than the pure colours. Anything else is the box's own.
  static glm::u8vec4 ColorOf(std::string_view name) {
    if (name.size() > 2 && name.front() == '"') name = name.substr(1, name.size() - 2);
    if (name.starts_with('#') && (name.size() == 7 || name.size() == 9)) {
      std::uint32_t value = 0;
      std::from_chars(name.data() + 1, name.data() + name.size(), value, 16);
      // Six digits get a full alpha behind them: #FF6054 becomes 0xFF6054FF, which splits into
      // 255, 96, 84 and 255.
      if (name.size() == 7) value = value << 8 | 0xff;
      return {value >> 24, value >> 16, value >> 8, value};
    }
    static constexpr std::pair<std::string_view, std::uint32_t> colors[] = {
        {"red", 0xFF6054},  {"green", 0x78E682}, {"yellow", 0xFFD95A}, {"white", 0xFFFFFF}, {"grey", 0x9AA3BA},
        {"gray", 0x9AA3BA}, {"black", 0x101522}, {"blue", 0x6AB4FF},   {"orange", 0xFFA53A}};
    for (const auto& [known, color] : colors) {
      if (name == known) return {color >> 16, color >> 8, color, 255};
    }
    return glm::u8vec4(0);
  }

  std::string plain;
  std::vector<Run> runs;
};

}  // namespace

// Makes lines as short as their number allows, so that no single word is left for the last one.
static void Balance(std::vector<TextLine>& lines, const std::string& text, float size, float room) {
  // The mean width of the lines is where the search starts from below, since the same words hardly
  // fit into as many lines that are narrower still.
  float tooLittle = 0;
  for (const TextLine& line : lines) tooLittle += line.width / static_cast<float>(lines.size());
  // Halves the span between a width that is too small and one that fits, until half a letter size
  // is left. With lines of 290 and 30 in a room of 300, the first try is 230, halfway between 160
  // and 300.
  while (room - tooLittle > size / 2) {
    const float width = (tooLittle + room) / 2;
    std::vector<TextLine> shorter = TextLetters().Wrap(text, size, width);
    // The count is compared first: it must stay the same, and the lines are known not to be empty,
    // so there is a widest one to look at.
    const bool fits =
        shorter.size() == lines.size() && std::ranges::max_element(shorter, {}, &TextLine::width)->width <= width;
    (fits ? room : tooLittle) = width;
    // The last try may have failed, so the lines of the last width that fitted are the ones kept.
    if (fits) lines = std::move(shorter);
  }
}

const Text::Shaped& Text::Lines(float room) {
  // The host needs a Box, whose look gives the letter size.
  const Ui::Look& look = Host()->Get<Box>()->look;
  const float size = look.size;
  if (!shaped_) shaped_ = std::make_unique<Shaped>();
  Shaped& s = *shaped_;
  // A single line that fitted its room also serves for another room that holds it: one 40 wide,
  // shaped for 200, is kept for 60 but shaped again for 30. Several lines are kept for the same
  // room alone.
  if (s.text == text && s.size == size &&
      (s.room == room || (s.lines.size() <= 1 && s.room >= s.width && s.width <= room)))
    return s;
  s = {text, room, size, 0, {}};
  // Without markup there are no runs, and Paint then leaves the glyphs as they are.
  const Marked marked = markup ? Marked(text) : Marked("");
  const std::string& plain = markup ? marked.plain : text;
  s.lines = {TextLetters().Shape(plain, size)};
  const bool isLong = s.lines[0].width > room || plain.find('\n') != text.npos;
  if (isLong) s.lines = TextLetters().Wrap(plain, size, room, !markup);  // players write words of any length
  // The last of several paragraphs may be a single word.
  const bool isParagraph = s.lines.size() > 1 && plain.find('\n') == plain.npos;
  // In a room of 400, a last line below 100 counts as uneven. Centred lines are balanced whatever
  // their last one is.
  const bool isUneven = isParagraph && (look.lines == Place::Center || s.lines.back().width < room / 4);
  if (isUneven && markup) Balance(s.lines, plain, size, room);
  for (TextLine& line : s.lines) {
    // Painted last, because Balance may have put new lines in place of the first ones.
    marked.Paint(line);
    s.width = std::max(s.width, line.width);
  }
  return s;
}

void SetIcon(const Ref<Image>& image, std::string_view icon) {
  if (!image) return;
  const Ref<Box> box = image->Host()->Get<Box>();
  // Measure asks whether there is an icon, not which one, so changing one for another needs no new
  // layout.
  if (box->look.icon.empty() != icon.empty()) box->Changed();
  box->look.icon = icon;
}

void SetText(const Ref<Text>& text, std::string value) {
  if (text) text->Set(std::move(value));
}

std::string Plain(std::string text) {
  // Marked finds no mark where this byte stands, and turns it back into '<' once the marks are
  // read.
  std::ranges::replace(text, '<', kPlainLess);
  return text;
}

void SetTextSize(const Ref<Text>& text, float size) {
  const Ref<Box> box = text ? text->Host()->Get<Box>() : nullptr;
  // The new size is stored in any case; a layout follows only if it differs from the old one.
  if (!box || std::exchange(box->look.size, size) == size) return;
  box->Changed();
}

void Binding::operator()() const {
  if (argument.empty()) return void(CallOperation(target, operation));
  // std::stoi throws when the argument does not begin with a number or when that does not fit an
  // int.
  const Value value = std::stoi(argument);
  CallOperation(target, operation, {&value, 1});
}

static constexpr Member kBindingMembers[] = MEMBERS(Binding, target, operation, argument);
constinit const struct Type Binding::type = StructType<Binding>(kBindingMembers);

ComponentParts Box::Parts() {
  // The plain part of the look is described as one block of bytes from the start of look, so
  // PlainLook has to lie there. Icon and sound are strings, which cannot be handled as bare bytes,
  // and are listed by themselves.
  static constexpr ::Type plain{"PlainLook", Kind::UInt8, sizeof(Ui::PlainLook)};
  static const Member fields[] = {
      {"look", &plain, offsetof(Box, look)},
      {"icon", &TypeFor<std::string>::type, std::uint32_t(offsetof(Box, look) + offsetof(Ui::Look, icon))},
      {"sound", &TypeFor<std::string>::type, std::uint32_t(offsetof(Box, look) + offsetof(Ui::Look, sound))}};
  return {fields, {}};
}
ComponentParts Text::Parts() {
  static constexpr Member fields[] = MEMBERS(Text, text, markup);
  return {fields, {}};
}
ComponentParts Image::Parts() {
  static constexpr Member fields[] = MEMBERS(Image, fillAmount);
  return {fields, {}};
}
ComponentParts RawImage::Parts() {
  static constexpr Member fields[] = MEMBERS(RawImage, texture);
  return {fields, {}};
}
ComponentParts Button::Parts() {
  static constexpr Member fields[] = MEMBERS(Button, click, press, release, interactable, locked, on);
  return {fields, {}};
}

void Button::Click() {
  // Goes through a copy, since a binding may change the list while it runs. What the layout binds
  // runs before what code has added. Whether the button is interactable is not asked here but in
  // OnPointer.
  for (const Binding& binding : std::vector(click)) binding();
  onClick();
}

PointerKinds Button::Handles() const {
  return PointerKind::Down | PointerKind::Up | static_cast<PointerKinds>(PointerKind::Click);
}

void Button::OnPointer(const PointerEvent& event) {
  // A button switched off between down and up runs no release and notes no time for it.
  if (!interactable) return;
  const Ref<Box> box = Host()->Get<Box>();
  const double now = Time().sinceStart;
  if (event.kind == PointerKind::Down) {
    if (box) box->pressedAt = now;
    for (const Binding& binding : std::vector(press)) binding();
    onPress();
  } else if (event.kind == PointerKind::Up) {
    if (box) box->releasedAt = now;
    for (const Binding& binding : std::vector(release)) binding();
    onRelease();
  } else {
    // Handles names three kinds, and the two others are dealt with above.
    Click();
  }
}

void Box::OnEnabled() {
  if (look.enter != Ui::Entrance::None) openedAt = Time().sinceStart;
  // A box that has a touch set does not sound when it appears.
  if (!look.touch && !look.sound.empty()) World::Current().pointers.OnSound(look.sound);
}

void Box::PartsChanged(SceneObject& whole) {
  if (Box* box = whole.Get<Box>().Get()) {
    // Makes the next Links search again; until then the old pointers stay in place.
    box->linked_ = false;
    box->Changed();
  }
}

void Box::Links() {
  if (linked_) return;
  linked_ = true;
  const Ref<SceneObject> host = Host();
  text = host->Get<Text>().Get();
  image = host->Get<Image>().Get();
  rawImage = host->Get<RawImage>().Get();
  button = host->Get<Button>().Get();
  group = host->Get<CanvasGroup>().Get();
  canvas = host->Get<Canvas>().Get();
  takesTouches_ = static_cast<bool>(host->Get<PointerHandler>());
  below_.clear();
  // Hidden children are kept in the list as well, so whoever goes through it has to ask IsHidden.
  // The order is that of the object's children, and Touched relies on it.
  for (SceneObject* child : host->ChildList()) {
    Box* box = child->Get<Box>().Get();
    if (!box || child->Get<Canvas>()) continue;  // a canvas is a surface of its own
    below_.push_back(box);
    if (!isTop_) box->KeepOff({});  // it may have filled a screen before
  }
}

void Box::KeepOff(const std::array<float, 4>& unsafe) {
  if (std::exchange(unsafe_, unsafe) == unsafe) return;
  // The unsafe edges count as padding in Corner and Pads, so neither the old layout nor the old
  // measures hold. The boxes above are not told: Arrange calls this just before it places the
  // child.
  stale_ = true;
  known_[0].room = known_[1].room = -1;
}

Box* Box::Above() const {
  const Ref<SceneObject> parent = Host()->Parent();
  return parent ? parent->Get<Box>().Get() : nullptr;
}

// What is stale has only stale boxes above it, up to the next hidden one: that is laid out when it is read or shown.
void Box::Changed() {
  for (Box* box = this; box; box = box->Above()) {
    // Dropped even where the walk ends, because Measure can fill these again while the box is
    // still stale.
    box->known_[0].room = box->known_[1].room = -1;
    // The box itself is no reason to stop: a new one begins stale although those above it may be
    // laid out and know nothing of it.
    if (box->stale_ && box != this) break;
    box->stale_ = true;
  }
}

void Box::SetRoom(glm::vec2 size, const std::array<float, 4>& unsafe) {
  // From here on Settle and ScreenPosition look no further up than this box.
  isTop_ = true;
  unsafe_ = unsafe;
  size_ = size;
  Changed();
}

Box* Box::Settle() {
  Links();
  // Asked at each reading, as nothing here reports a turned screen. SetRoom, and with it a new
  // layout, follows only when something differs.
  if (canvas) {  // as large as the screen, which may have been turned
    const Vector2 size = canvas->Size();
    const std::array<float, 4> unsafe = canvas->Unsafe();
    const Vector2 corner = canvas->Corner();
    position_ = {corner.x, corner.y};
    if (!isTop_ || size_ != glm::vec2(size.x, size.y) || unsafe_ != unsafe) SetRoom({size.x, size.y}, unsafe);
  }
  Box* above = isTop_ ? nullptr : Above();
  // Goes up first, since laying out what is above gives this box its size and usually clears its
  // stale mark.
  if (above) above->Settle();
  // Still stale are a top, which is laid out in the size it has, and a hidden box, which the one
  // above has passed over. The hidden one gets the whole inner room, without regard to its
  // neighbours.
  if (stale_) {
    if (!above)
      Arrange(size_);
    else if (IsHidden())
      above->PlaceIn(*this, above->Corner(), above->size_ - above->Pads(), {0, 0});
  }
  return this;
}

glm::vec2 Box::ScreenPosition() {
  Box* above = isTop_ ? nullptr : Above();
  // With the parent at 100, 0 and scrolled by 50 down, a child at 10, 80 comes out at 110, 30. The
  // offset of a top is left out.
  return above ? above->ScreenPosition() + Position() + offset - above->scroll : Position();
}

Box* Box::Touched(glm::vec2 point) {
  Settle();
  const bool isInside = point.x >= 0 && point.y >= 0 && point.x < size_.x && point.y < size_.y;
  // Without clip the children may reach beyond the box and still be touched there, so being
  // outside does not end the search.
  if (look.alpha <= 0 || (look.clip && !isInside)) return nullptr;
  if (group && group->IsEnabled() && !group->blocksRaycasts) return nullptr;
  // From the last to the first, because later boxes lie above earlier ones.
  for (size_t i = Below().size(); i-- > 0;) {
    Box* child = below_[i];
    if (child->IsHidden()) continue;
    // Brings the point into the child's own units: 15, 40 in a box scrolled by 50 down is 5, 10 in
    // a child at 10, 80.
    if (Box* found = child->Touched(point - child->position_ - child->offset + scroll)) return found;
  }
  return isInside && (takesTouches_ || look.solid) ? this : nullptr;
}

glm::vec2 Box::ContentSize() {
  Settle();
  // A row is measured without a limit, so that its boxes show the full width they would scroll
  // through.
  return MeasureFlow(look.flow == Flow::Row ? kAnyWidth : InnerSize().x);
}

glm::vec2 Box::Measure(float room) {
  for (auto& known : known_)
    if (known.room == room) return known.size;
  ++measured;
  Links();
  // A width in units is known whatever the room; one that is a part of the room needs a room with
  // a limit.
  const bool widthIsKnown = look.width.IsSet() && (look.width.part == 0 || room < kAnyWidth);
  const float width = widthIsKnown ? look.width.In(room) : room;
  const float inner = std::max(0.f, width - Pads().x);
  glm::vec2 size = MeasureFlow(inner);
  const bool hasText = text && !text->text.empty();
  contentSize = {0, 0};
  if (hasText || !look.icon.empty()) {
    // An icon without a size of its own is a quarter larger than the letters.
    const float icon = look.icon.empty() ? 0 : look.iconSize > 0 ? look.iconSize : look.size * 1.25f;
    const bool isColumn = look.flow == Flow::Column;
    const float gap = icon > 0 && hasText ? (isColumn ? 2 : 8) : 0;
    glm::vec2 letters{0};
    if (hasText) {
      // Beside an icon the text gets what is left of the width, and at least 1, so that there is
      // some room to break it in.
      const auto& lines = text->Lines(isColumn ? inner : std::max(1.f, inner - icon - gap));
      // Rounded up, so that a box of just this width still holds the lines. With letters of 20, an
      // icon and a text 60.2 wide, the content is 25 + 8 + 61 = 94 wide and 25 high.
      letters = {std::ceil(lines.width), look.size * kLineHeight * lines.lines.size()};
    }
    contentSize = isColumn ? glm::vec2(std::max(icon, letters.x), icon + gap + letters.y)
                           : glm::vec2(icon + gap + letters.x, std::max(icon, letters.y));
    // Own content and children share the same place, so the larger counts and not the sum.
    size = max(size, contentSize);
  }
  size += Pads();
  // Sizes set in the look include the padding, so they replace the sum instead of being added to
  // it.
  if (widthIsKnown) size.x = width;
  // A height that is a part of the parent's cannot be told here, as just a width is passed in;
  // PlaceIn works it out.
  if (look.height.IsSet() && look.height.part == 0) size.y = look.height.units;
  known_[1] = known_[0];
  known_[0] = {room, size};
  return size;
}

int Box::Columns(float width, glm::vec2& cell) {
  cell = {0, 0};
  bool fills = false;
  for (Box* child : below_) {
    if (child->IsHidden()) continue;
    // With 3 columns, a gap of 10 and a width of 320, a cell is 330 / 3 - 10 = 100 wide. The gap
    // is added first because there is one less of them than columns.
    cell = max(cell, child->Measure(look.columns ? (width + look.gap) / look.columns - look.gap : width));
    fills |= child->look.x == Place::Fill;
  }
  const int columns =
      look.columns ? look.columns : std::max(1, int((width + look.gap + .5f) / (std::max(1.f, cell.x) + look.gap)));
  if (fills && width < kAnyWidth) cell.x = (width + look.gap) / columns - look.gap;
  return columns;
}

// From one column to the next: where as many stand as fit, what is left over goes between them.
float Box::Spread(float room, float cell, int columns) const {
  // Three cells of 90 in a room of 320 stand (320 - 90) / 2 = 115 apart. A single column would
  // divide by zero.
  return look.columns || columns < 2 ? cell + look.gap : (room - cell) / (columns - 1);
}

glm::vec2 Box::MeasureFlow(float room) {
  if (Ref<LongList> list = Host()->Get<LongList>()) return list->ContentSize();
  glm::vec2 size{0};
  int shown = 0;
  if (look.flow == Flow::Grid) {
    for (Box* child : below_) shown += !child->IsHidden();
    glm::vec2 cell;
    // No more columns than boxes count, so a row that is not full is no wider than its boxes.
    // Seven boxes in three columns make 9 / 3 = 3 rows; none at all make 0 rows and a size of
    // zero.
    const int columns = std::min(Columns(room, cell), std::max(1, shown)), rows = (shown + columns - 1) / columns;
    return {columns * (cell.x + look.gap) - look.gap, std::max(0.f, rows * (cell.y + look.gap) - look.gap)};
  }
  std::vector<Box*> last;  // of a row: what takes the rest is asked when the rest is known
  float used = 0;
  const auto add = [&](Box* child, float width) {
    const glm::vec2 its = child->Measure(width);
    // Along the line sizes add up and across it the largest counts. In a stack, the distance a
    // child is moved by needs room too, to whichever side it goes.
    if (look.flow == Flow::Column)
      size = {std::max(size.x, its.x), size.y + its.y};
    else if (look.flow == Flow::Row)
      size = {size.x + its.x, std::max(size.y, its.y)}, used += its.x;
    else
      size = max(size, its + abs(child->look.at));
  };
  for (Box* child : below_) {
    if (child->IsHidden()) continue;
    ++shown;
    if (look.flow == Flow::Row && child->look.x == Place::Fill)
      last.push_back(child);
    else
      add(child, look.flow == Flow::Row ? std::max(0.f, room - used - (shown - 1) * look.gap) : room);
  }
  const float gaps = std::max(0, shown - 1) * look.gap;
  // With a room of 300, 100 used and 20 for gaps, two boxes that fill get 90 each. They are
  // measured with that width, as their height may depend on it.
  const float rest = last.empty() ? 0 : std::max(0.f, (room - used - gaps) / last.size());
  for (Box* child : last) add(child, rest);
  if (look.flow == Flow::Row) size.x += gaps;
  if (look.flow == Flow::Column) size.y += gaps;
  return size;
}

void Box::Put(Box& child, glm::vec2 position, glm::vec2 size) {
  // Positions count from the parent's corner, so a box that merely moves keeps the layout inside
  // it.
  child.position_ = position + child.look.at;
  if (child.stale_ || child.size_ != size) child.Arrange(size);
}

// Across a line and in a stack: unless it has a size of its own or a word says where.
static bool Fills(const Ui::Look& look, int axis) {
  const Place place = axis ? look.y : look.x;
  return place == Place::Fill || (place == Place::Auto && !(axis ? look.height : look.width).IsSet());
}

// Without a word, what has a size of its own stands left in a column, and else in the middle.
void Box::PlaceIn(Box& child, glm::vec2 corner, glm::vec2 room, glm::vec2 given) {
  const Ui::Look& its = child.look;
  const glm::vec2 wish = child.Measure(room.x);
  glm::vec2 size, position;
  for (int axis : {0, 1}) {
    const Place place = axis ? its.y : its.x;
    const Ui::Length& length = axis ? its.height : its.width;
    const bool fills = Fills(its, axis);
    // A given size goes before all else, and zero means that none is given.
    size[axis] = given[axis] > 0  ? given[axis]
                 : fills          ? room[axis]
                 : length.IsSet() ? length.In(room[axis])
                                  : std::min(wish[axis], room[axis]);
    const float free = room[axis] - size[axis];
    const bool isFirst =
        place == Place::Start || fills || (place == Place::Auto && axis == 0 && look.flow == Flow::Column);
    // With 200 of room and a size of 80, the end lies at 120 and the middle at 60.
    position[axis] = corner[axis] + (place == Place::End ? free : isFirst ? 0 : free / 2);
  }
  // How far a child that bleeds may reach past this box. In a stack 400 wide with nothing beyond
  // it, a child 300 wide at 20 has 20 more on the left and 80 on the right. In other flows
  // neighbours may lie there, so it stays zero.
  std::array<float, 4> beyond{};
  if (look.flow == Flow::Stack) {
    const glm::vec2 at = position + its.at, rest = size_ - at - size;
    beyond = {beyond_[0] + at.x, beyond_[1] + at.y, beyond_[2] + rest.x, beyond_[3] + rest.y};
  }
  // Put looks at the size alone, yet what bleeds inside the child depends on these distances too.
  if (std::exchange(child.beyond_, beyond) != beyond) child.stale_ = true;
  Put(child, position, size);
}

void Box::ArrangeLine(glm::vec2 inner, bool isRow) {
  const int main = isRow ? 0 : 1;
  const auto placeOf = [&](const Box* child) { return isRow ? child->look.x : child->look.y; };
  const auto takesRest = [&](const Box* child) {
    // In a column, a scrolling box without a height takes the rest like one that fills, as its
    // whole content might not fit. A row is left out because it scrolls to the side.
    return placeOf(child) == Place::Fill ||
           (!isRow && child->look.scroll && child->look.flow != Flow::Row && !child->look.height.IsSet());
  };
  std::vector<std::pair<Box*, float>> line;
  float used = 0;
  int resting = 0;
  for (Box* child : below_) {
    if (child->IsHidden()) continue;
    float length = 0;
    if (takesRest(child)) {
      ++resting;
    } else {
      const Ui::Length& own = isRow ? child->look.width : child->look.height;
      // In a row, a box is measured with the width that those before it have left; in a column,
      // with the full width.
      length = own.IsSet()
                   ? own.In(inner[main])
                   : child->Measure(isRow ? std::max(0.f, inner.x - used - line.size() * look.gap) : inner.x)[main];
      used += length;
    }
    line.emplace_back(child, length);
  }
  float free = inner[main] - used - std::max(0, int(line.size()) - 1) * look.gap;
  // With 300 of room, 100 used and two gaps of 10, 180 are free, and two boxes that take the rest
  // get 90 each. Nothing is then left to move centred or last boxes by.
  const float share = resting ? std::max(0.f, free) / resting : 0;
  if (resting) free = 0;
  float at = Corner()[main];
  bool hasCentre = false, hasEnd = false;
  for (auto& [child, length] : line) {
    // The free room goes before the first centred box (one half) and before the first one at the end (the rest).
    if (placeOf(child) == Place::Center && !hasCentre) hasCentre = true, at += free / 2;
    // With 100 free, it moves by 50 after a centred box and by 100 without one.
    if (placeOf(child) == Place::End && !hasEnd) hasEnd = true, at += hasCentre ? free / 2 : free;
    const float its = takesRest(child) ? share : length;
    glm::vec2 corner = Corner(), room = inner, given{0};
    // PlaceIn reads a given size of zero as none, so an empty length is passed as a tiny one.
    corner[main] = at, room[main] = its, given[main] = std::max(its, .01f);
    PlaceIn(*child, corner, room, given);
    at += its + look.gap;
  }
}

void Box::ArrangeGrid(glm::vec2 inner) {
  glm::vec2 cell;
  const int columns = Columns(inner.x, cell);
  const float across = Spread(inner.x, cell.x, columns);
  int index = 0;
  for (Box* child : below_) {
    if (child->IsHidden()) continue;
    // The whole-number division has to come before the multiplication: with three columns, index 5
    // stands in column 2 of row 1.
    Put(*child, Corner() + glm::vec2(index % columns * across, index / columns * (cell.y + look.gap)), cell);
    ++index;
  }
}

// Of which a box of that width has its part.
static float RoomFor(const Ui::Length& length, float width) {
  // The way back from a width to the room it came from: 110 as half the room plus 10 gives 200.
  // Measure is asked with a room, so the box's own width would have its part taken a second time.
  return length.part > 0 ? (width - length.units) / length.part : width;
}

void Box::Arrange(glm::vec2 size) {
  ++placed;
  Links();
  size_ = size;
  // Cleared before the children are placed, so that a reading from below during the layout does
  // not start it over.
  stale_ = false;
  const float room = RoomFor(look.width, size.x);
  // An answer from memory would skip Text::Lines and leave Shown with the lines of another width.
  for (auto& known : known_) {
    if (text && known.room == room) known.room = -1;  // the text may have been broken for another width since
  }
  Measure(room);  // the content's place follows from it
  for (Box* child : below_) {
    if (child->IsHidden()) child->stale_ = true;  // laid out when it is read or shown
  }
  if (Host()->Get<LongList>()) {  // it places its elements itself
    for (Box* child : below_) {
      if (!child->IsHidden() && child->stale_) child->Arrange(child->size_);
    }
    return;
  }
  const glm::vec2 inner = max(glm::vec2(0), size - Pads());
  if (look.flow == Flow::Row) {  // a row scrolls to the side
    return ArrangeLine({look.scroll ? std::max(inner.x, MeasureFlow(kAnyWidth).x) : inner.x, inner.y}, true);
  }
  // A box that scrolls lays out its content at full height, and at least as high as itself, so
  // that places at the end or in the middle still work when there is little in it.
  const float content = look.scroll ? std::max(inner.y, MeasureFlow(inner.x).y) : inner.y;
  if (look.flow == Flow::Column) return ArrangeLine({inner.x, content}, false);
  if (look.flow == Flow::Grid) return ArrangeGrid(inner);
  for (Box* child : below_) {
    if (child->IsHidden()) continue;
    if (isTop_) {
      // What fills a screen keeps its content off the notch, and all else lies beside it.
      glm::vec2 corner{0}, rest = size;
      // Near edges are at axis and far ones at axis + 2. On a screen 800 high with 40 taken at the
      // top, a child that fills is 800 high and keeps 40 as padding; another gets 760 from 40 on
      // and no padding.
      std::array<float, 4> unsafe = unsafe_;
      for (int axis : {0, 1}) {
        if (Fills(child->look, axis)) continue;
        if (child->look.bleed) {  // a drawer reaches only the edge where it stands
          const Place place = axis ? child->look.y : child->look.x;
          if (place == Place::Start) unsafe[axis + 2] = 0;
          if (place == Place::End) unsafe[axis] = 0;
          continue;
        }
        corner[axis] = unsafe_[axis];
        rest[axis] -= unsafe_[axis] + unsafe_[axis + 2];
        unsafe[axis] = unsafe[axis + 2] = 0;
      }
      // Has to come before PlaceIn, which measures the child with this padding.
      child->KeepOff(unsafe);
      PlaceIn(*child, corner, rest, {0, 0});
    } else if (child->look.bleed) {
      // The corner lies before the box's own by what is beyond it, and the room is larger by both
      // sides.
      PlaceIn(*child, {-beyond_[0], -beyond_[1]}, size + glm::vec2{beyond_[0] + beyond_[2], beyond_[1] + beyond_[3]},
              {0, 0});
    } else {
      PlaceIn(*child, Corner(), inner, {0, 0});
    }
  }
}

void RegisterLayoutWidgets() {
  RegisterComponent<Box>();
  RegisterComponent<Text>();
  RegisterComponent<Image>();
  RegisterComponent<RawImage>();
  // Links looks for handlers as PointerHandler, so types that take touches name it here.
  RegisterComponent<Button, Component, PointerHandler>();
  RegisterComponent<LongList>();
  RegisterComponent<InputField, Component, PointerHandler>();
  RegisterComponent<ScrollView, Component, PointerHandler>();
  RegisterComponent<Slider, Component, PointerHandler>();
  RegisterComponent<Toggle, Component, PointerHandler>();
  RegisterComponent<ToggleGroup>();
  RegisterComponent<WidgetTween>();
  RegisterWidgetStates();
  RegisterComponent<Canvas>();
  RegisterComponent<CanvasGroup>();
  // Links searches again only after PartsChanged has run, so added components and children are
  // noticed through this hook.
  SceneObject::onPartsChange = &Box::PartsChanged;
}

}  // namespace Engine
