/*
 * Lets the player edit a line of text and shows it with a blinking caret. The world's typing names
 * the one field being edited: Select fills it, Deselect clears it, and Update does nothing for
 * other fields. Typed text goes from Update through Write and Set to SetSilently, which cuts it to
 * fit and has Show draw it. The caret counts bytes of UTF-8 and has to stand at the start of a
 * character or at the end of the text.
 */
#include "engine/widgets/InputField.h"

#include "engine/World.h"
#include "engine/widgets/Canvas.h"
#include "engine/widgets/Letters.h"

#include <algorithm>
#include <utility>

namespace Engine {

namespace {

constexpr int kDelete = 127, kBackspace = 8, kReturn = 13, kLeft = 276, kRight = 275, kHome = 278, kEnd = 279;
constexpr double kBlink = 0.5;

// In UTF-8 every byte but the first of a character has the form 10xxxxxx, so counting starts
// counts characters.
bool IsStart(char byte) { return (static_cast<unsigned char>(byte) & 0xC0) != 0x80; }

// Steps back over the inner bytes of a character: in "aé", which has three bytes, 3 leads to 1. At
// 0 it stays there.
std::size_t Before(const std::string& text, std::size_t at) {
  while (at > 0 && !IsStart(text[--at])) {
  }
  return at;
}

std::size_t After(const std::string& text, std::size_t at) {
  if (at < text.size()) ++at;
  while (at < text.size() && !IsStart(text[at])) ++at;
  return at;
}

// The part of a long line that there is room for, with the caret in it.
std::string_view SeenPart(std::string_view line, std::size_t caret, float size, float room) {
  const TextLine shaped = TextLetters().Shape(line, size);
  // No known room means no cutting. What is returned must always be a view into `line`, since Show
  // works out the offset from the two pointers.
  if (room <= 0 || shaped.width <= room) return line;
  const std::vector<PlacedGlyph>& glyphs = shaped.glyphs;
  const auto atCaret = std::ranges::find_if(glyphs, [=](const PlacedGlyph& glyph) { return glyph.from >= caret; });
  const float end = atCaret == glyphs.end() ? shaped.width : atCaret->x;
  // The first glyph from which the caret is still within the room. With glyphs 10 wide, a room of
  // 35 and the caret at the end of ten of them, that is the one at 70, so the last three are seen.
  const auto first = std::ranges::find_if(glyphs, [=](const PlacedGlyph& glyph) { return end - glyph.x <= room; });
  const std::size_t from = first == glyphs.end() ? caret : first->from;
  const float start = first == glyphs.end() ? end : first->x;
  std::size_t to = from;
  for (auto glyph = first; glyph != glyphs.end(); ++glyph) {
    // `to` lags one glyph behind: when a glyph starts beyond the room, the one before it may stick
    // out already, so the cut comes before that one. From 0 with room 35, the glyph at 40 stops
    // the loop and three remain.
    if (glyph->x - start > room) return line.substr(from, to - from);
    to = glyph->from;
  }
  return line.substr(from, (shaped.width - start > room ? to : line.size()) - from);
}

}  // namespace

ComponentParts InputField::Parts() {
  static constexpr Member fields[] =
      MEMBERS(InputField, text, characterLimit, isPassword, interactable, textComponent, placeholder);
  return {fields, {}};
}

bool InputField::IsSelected() const { return World::Current().typing.field.Id() == Id(); }

// As much of it as there is room for beside another text, without line breaks and the like.
std::string InputField::Fitting(std::string typed, const std::string& beside) const {
  // Without the cast, bytes of letters beyond ASCII could be negative and would be erased as well.
  std::erase_if(typed, [](char byte) { return static_cast<unsigned char>(byte) < ' '; });
  if (characterLimit <= 0) return typed;
  std::size_t end = 0;
  // The limit counts characters, not bytes: with a limit of 5 beside "abc", two are left, and
  // "hél" is cut to "hé", three bytes. Where nothing is left, the result is empty.
  for (auto left = characterLimit - std::ranges::count_if(beside, IsStart); left > 0 && end < typed.size(); --left) {
    end = After(typed, end);
  }
  typed.resize(end);
  return typed;
}

void InputField::SetSilently(std::string to) {
  text = Fitting(std::move(to));
  caret_ = std::min(caret_, text.size());
  while (caret_ > 0 && caret_ < text.size() && !IsStart(text[caret_])) --caret_;
  Show();
}

void InputField::Set(std::string to) {
  const std::string before = text;
  SetSilently(std::move(to));
  // Compared after the cutting, so typing into a full field reports nothing.
  if (text != before) onValueChanged(text);
}

void InputField::Select() {
  if (!interactable || IsSelected()) return;
  TextInput& typing = World::Current().typing;
  // The other field has to go first: once typing names this one, its Deselect would return at once
  // and onEndEdit would not be called.
  if (const Ref<InputField> other = CastTo<InputField>(typing.field)) other->Deselect();
  const Ref<Box> box = Host()->Get<Box>();
  const glm::vec2 corner = box->ScreenPosition(), size = box->Size();
  const float scale = PixelsInUnit();
  typing.field = Ref<Component>(this);
  typing.isOn = true;
  // Units count downwards, so this is the lower left corner of the box.
  typing.position = ToPixels({corner.x, corner.y + size.y});
  typing.size = {size.x * scale, size.y * scale};
  caret_ = text.size();
  Show();
}

void InputField::Deselect() {
  if (!IsSelected()) return;
  // Cleared before the listeners are called, so that they find the field no longer selected and
  // may select one themselves.
  World::Current().typing = {};
  composing_.clear();
  Show();
  onEndEdit(text);
}

void InputField::OnPointer(const PointerEvent&) { Select(); }

void InputField::Write(std::string typed) {
  typed = Fitting(std::move(typed), text);
  std::string to = text;
  to.insert(caret_, typed);
  // The caret moves before Set, which shows the text and calls listeners that may change it again.
  caret_ += typed.size();
  Set(std::move(to));
}

void InputField::Update() {
  if (!IsSelected()) return;
  const Input& input = Inputs();
  const bool isOver = std::ranges::any_of(input.touches, [this](const Touch& touch) {
    // Only a touch that has just gone down is looked up; for others the field's own object stands
    // in.
    const Ref<SceneObject> touched = touch.phase == Touch::Phase::Down ? WidgetAt(touch.position) : Host();
    return !touched || !touched->IsBelow(*Host());
  });
  if (isOver || !World::Current().typing.isOn) return Deselect();  // the device's keyboard was put away

  const auto isDown = [&](int key) { return input.keysDown.contains(key); };
  if (input.composing) composing_ = *input.composing;
  if (!input.text.empty()) Write(input.text);
  if (composing_.empty()) {  // else the input method takes them
    // Both ends stay at the caret unless a key moves them; with both keys down, one character goes
    // on each side.
    const std::size_t from = isDown(kBackspace) ? Before(text, caret_) : caret_;
    const std::size_t to = isDown(kDelete) ? After(text, caret_) : caret_;
    if (from < to) {
      std::string rest = text;
      rest.erase(from, to - from);
      caret_ = from;
      Set(std::move(rest));
    }
    if (isDown(kLeft)) caret_ = Before(text, caret_);
    if (isDown(kRight)) caret_ = After(text, caret_);
    if (isDown(kHome)) caret_ = 0;
    if (isDown(kEnd)) caret_ = text.size();
    if (isDown(kReturn)) {
      Deselect();
      return onSubmit(text);
    }
  }
  Show();
}

void InputField::Show() {
  const Ref<Text> shown = textComponent ? textComponent : Host()->GetOrAdd<Text>();
  shown->markup = false;
  std::string visible = text;
  std::size_t caret = caret_;
  if (isPassword) {
    const auto count = static_cast<std::size_t>(std::ranges::count_if(text, IsStart));
    // The hidden text has one byte for each character, so the caret is counted in characters too:
    // behind "é" it moves from 2 to 1.
    caret = static_cast<std::size_t>(
        std::count_if(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(caret_), IsStart));
    visible.assign(count, '*');
  }
  if (IsSelected()) visible.insert(caret, composing_);
  SetActive(placeholder, visible.empty());
  // The caret stands behind what is being composed. Unselected it counts as 0, so that a long line
  // is seen from its beginning.
  const std::size_t end = IsSelected() ? caret + composing_.size() : 0;
  const Ref<Box> box = Host()->Get<Box>(), around = shown->Host()->Get<Box>();
  const float room = box ? box->InnerSize().x - 3 : 0;  // the caret needs some too
  const std::string_view seen = around ? SeenPart(visible, end, around->look.size, room) : visible;
  const auto from = static_cast<std::size_t>(seen.data() - visible.data());
  // Cuts at the caret, relative to the seen part: an end of 12 with 7 bytes hidden leaves 5. The
  // min keeps the subtraction from wrapping below zero.
  ShowCaret(*shown, seen.substr(0, end - std::min(end, from)));
  SetText(shown, std::string(seen));
}

// A thin line behind what stands before it, which blinks.
void InputField::ShowCaret(const Text& shown, std::string_view before) {
  // On for the first half of each second and off for the second half.
  const bool isShown = IsSelected() && static_cast<int>(Time().sinceStart / kBlink) % 2 == 0;
  if (!isShown) return SetActive(caretLine_, false);
  const Ref<SceneObject> host = shown.Host();
  const Ref<Box> around = host->Get<Box>();
  if (!caretLine_) {
    caretLine_ = SceneObject::Create("Caret", host);
    caretLine_->Add<Box>();
  }
  Ui::Look& look = caretLine_->Get<Box>()->look;
  look.width.units = 2;
  look.height.units = around->look.size * 1.2f;
  look.x = Ui::Place::Start;
  look.fill = around->look.color;
  look.at.x = TextLetters().Shape(before, around->look.size).width + 1;
  caretLine_->Get<Box>()->Changed();
  SetActive(caretLine_, true);
}

}  // namespace Engine
