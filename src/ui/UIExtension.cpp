/*
 * Fetches texts by id, paints widgets, formats counts and times, and picks colours for grades.
 * SetColor paints at once or starts CrossFade; both write through Paint, so that they choose the
 * same part of the look. Colours come in as floats from 0 to 1 and are stored in the look as
 * bytes, with ToBytes in between. Except for a running fade, nothing here keeps state of its own
 * between calls.
 */
#include "ui/UIExtension.h"

#include "base/Numbers.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/Task.h"
#include "tables/MessageTable.h"
#include "tables/Messages.h"

#include <array>

namespace {

constexpr Color FromBytes(int red, int green, int blue) {
  return {static_cast<float>(red) / 255, static_cast<float>(green) / 255, static_cast<float>(blue) / 255, 1};
}

Ui::Color ToBytes(const Color& color) {
  const auto byte = [](float part) { return static_cast<std::uint8_t>(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

void Paint(Ui::Look& look, const Color& color, bool isPicture) {
  const Ui::Color bytes = ToBytes(color);
  // A picture without an icon is a plain surface, so its fill is coloured; anything else keeps its
  // fill and takes the colour as color and iconColor.
  if (isPicture && look.icon.empty()) {
    // A surface gets darker to its lower end, as the theme's are.
    look.fill = {bytes, Ui::Color(glm::vec4(bytes) * glm::vec4(0.45f, 0.45f, 0.5f, 1))};
  } else {
    look.color = look.iconColor = {bytes, bytes};
  }
}

}  // namespace

namespace UIExtension {

std::string TextExtension::GetText(int textID) { return System::Linq::MessageExtentions::UITextMessage(textID); }
std::string TextExtension::GetMessageText(int messageID) {
  return System::Linq::MessageExtentions::SystemMessage(messageID, "");
}
std::string TextExtension::GetWordText(int textID) {
  const auto row = TBL::MessageTable::Word::Find(textID);
  return row ? row->Text : "";
}

void ImageExtension::SetSprite(const Ref<Image>& image, std::string_view sprite) {
  if (!image || sprite.empty()) return;
  SetIcon(image, sprite);
  SetEnabled(image, true);
}

void ImageExtension::SetSpriteResource(const Ref<RawImage>& image, std::string_view path) {
  if (!image || path.empty()) return;
  const auto texture = AssetAs<Texture>(Global::ResourceManager()->LoadAsset(path, false));
  if (!texture) return;
  image->texture = texture;
  SetEnabled(image, true);
}

void ButtonExtension::SetInteractable(const Ref<Button>& button, bool interactable, bool changeOutline) {
  if (!button) return;
  button->interactable = interactable;
  for (const Ref<InteractableColor>& colors : button->Host()->GetAllBelow<InteractableColor>(Engine::Visit::All)) {
    SetColor(colors, interactable ? colors->_activate : colors->_deactivate);
    if (changeOutline) {
      colors->Host()->Get<Box>()->look.outlineColor =
          interactable ? Ui::Color(77, 32, 11, 255) : Ui::Color(24, 24, 24, 255);
    }
  }
}

// Runs on a copy of the colours, since the widget may go.
static Task CrossFade(Ref<Box> box, Color color, bool isPicture) {
  constexpr float kSeconds = 0.5f;
  // Starts from the part of the look that Paint will write; reading the other one would make the
  // colour jump.
  const Ui::Fill from = isPicture && box->look.icon.empty() ? box->look.fill : box->look.color;
  const glm::vec4 start = glm::vec4(from.top) / 255.f, end(color.r, color.g, color.b, color.a);
  for (float time = 0; time < kSeconds; time += Time().unscaledDelta) {
    const glm::vec4 now = glm::mix(start, end, time / kSeconds);
    Paint(box->look, {now.r, now.g, now.b, now.a}, isPicture);
    co_await NextFrame();
    // The widget may be destroyed during the wait, so this test has to come before the look is
    // touched again.
    if (!box) co_return;
  }
  // The loop ends short of the full time, so the exact colour is set here.
  Paint(box->look, color, isPicture);
}

void SetColor(const Ref<Component>& widget, const Color& color, bool crossFade) {
  const Ref<Box> box = widget ? widget->Host()->Get<Box>() : nullptr;
  if (!box) return;
  const bool isPicture = static_cast<bool>(CastTo<Image>(widget));
  // Needed also without a new fade, or the old one would paint over this colour in a later frame.
  StopTasks(box);  // an earlier fade
  if (crossFade && box->Host()->IsActiveInScene()) {
    StartTask(box, CrossFade(box, color, isPicture));
  } else {
    Paint(box->look, color, isPicture);
  }
}

void SetPlayerText(const Ref<Text>& label, std::string text) {
  if (!label) return;
  // Without this, a "<color=red>" that a player typed would colour the text rather than be shown.
  label->markup = false;
  label->Set(std::move(text));
}

std::string CountText(std::int64_t held, std::int64_t needed) {
  const std::string count = Numbers::Format(held, "n0");
  // Holding just enough isn't red: 5 of 5 is plain, 3 of 5 is marked.
  return fmt::format("{}/{}", held < needed ? "<color=red>" + count + "</color>" : count,
                     Numbers::Format(needed, "n0"));
}

std::string ClockText(TimeSpan span, bool alwaysHours) {
  if (span.Ticks() < 0) span = {};
  // Days are folded into the hours: 1 day and 2 hours give 26.
  const int hours = static_cast<int>(span.TotalHours());
  const std::string rest = fmt::format("{:02}:{:02}", span.Minutes(), span.Seconds());
  return alwaysHours || hours > 0 ? fmt::format("{:02}:{}", hours, rest) : rest;
}

std::string GetStatusStringCompare(float curr_Status, int TextTableIndex, float Target_Status) {
  constexpr int kPercentage = 130039;
  if (curr_Status == 0 && Target_Status == 0) return "";
  const bool isGone = Target_Status == 0, isNew = curr_Status == 0;
  std::string line =
      StringUtil::Format("{0} {1:n0}", TextExtension::GetText(TextTableIndex), isNew ? 0 : Target_Status);
  if (isGone) {
    line += StringUtil::Format("<color=red>({0:n0})</color>", curr_Status);
  } else if (Target_Status != curr_Status) {
    // A loss brings its own minus sign, while the plus has to be in the format: 100 to 120 gives
    // "(+20)", 120 to 100 gives "(-20)".
    line += StringUtil::Format(
        Target_Status > curr_Status ? "<color=#00FF2BFF>(+{0:n0})</color>" : "<color=red>({0:n0})</color>",
        Target_Status - curr_Status);
  }
  return line + (TextTableIndex == kPercentage ? "%\n" : "\n");
}

void SetClassIcon(const Ref<Image>& image, std::span<const std::string> sprites, int classType) {
  // Classes count from 1 and sprites from 0, so class 1 takes the first. With three sprites class
  // 4 is hidden too.
  const bool isKnown = classType >= 1 && classType <= 4 && classType <= std::ssize(sprites);
  SetActive(image, isKnown);
  if (isKnown) ImageExtension::SetSprite(image, sprites[static_cast<std::size_t>(classType - 1)]);
}

}  // namespace UIExtension

Color UIGlobalReferValue::GetIconGradeColor(int gradeType) {
  static constexpr std::array colors = {FromBytes(104, 118, 156), FromBytes(84, 158, 92), FromBytes(76, 132, 224),
                                        FromBytes(164, 96, 224), FromBytes(244, 170, 70)};
  return gradeType >= 0 && gradeType < std::ssize(colors) ? colors[static_cast<std::size_t>(gradeType)]
                                                          : Color{0, 0, 0, 1};
}

Color UIGlobalReferValue::GetTextGradeColor(int gradeType) {
  constexpr float kWhite = 0.4f;
  const Color color = GetIconGradeColor(gradeType);
  // Goes 40% of the way to white: 0.5 becomes 0.7. The black of an unknown grade turns into a grey
  // of 0.4.
  const auto lighten = [](float part) { return part + (1 - part) * kWhite; };
  return {lighten(color.r), lighten(color.g), lighten(color.b), color.a};
}

std::string UIGlobalReferValue::ColorToHex(const Color& color) {
  // The alpha is dropped, and each part is padded to two digits: 104, 118, 156 gives "68769C".
  const Ui::Color bytes = ToBytes(color);
  return fmt::format("{:02X}{:02X}{:02X}", bytes.r, bytes.g, bytes.b);
}

ComponentParts InteractableColor::Parts() {
  static constexpr Member fields[] = MEMBERS(InteractableColor, _activate, _deactivate);
  return {fields, {}};
}
