#pragma once
#include "base/DateTime.h"
#include "core/util/StringUtil.h"
#include "engine/Math.h"
#include "engine/widgets/Toggle.h"

#include <span>
#include <string>

// Small helpers for what a screen shows. All of them do nothing for a part that its layout lacks.

namespace UIExtension {

struct TextExtension {
  // Texts by their ids; empty where the tables have none.
  static std::string GetText(int textID);
  template <class... Arguments>
  static std::string GetText(int textID, const Arguments&... args) {
    const std::string text = GetText(textID);
    return text.empty() ? text : StringUtil::Format(text, args...);
  }
  static std::string GetMessageText(int messageID);
  template <class... Arguments>
  static std::string GetMessageText(int messageID, const Arguments&... args) {
    return StringUtil::Format(GetMessageText(messageID), args...);
  }
  static std::string GetWordText(int textID);

  // Keeps what is shown where the tables have no such text.
  template <class... Arguments>
  static void SetText(const Ref<Text>& widget, int textID, const Arguments&... args) {
    std::string text = GetText(textID, args...);
    if (!text.empty()) Engine::SetText(widget, std::move(text));
  }
};

struct ImageExtension {
  // The picture of that name, if there is a name.
  static void SetSprite(const Ref<Image>& image, std::string_view sprite);
  // A picture of the content by its path; one that there isn't changes nothing.
  static void SetSpriteResource(const Ref<RawImage>& image, std::string_view path);
};

struct ButtonExtension {
  // Whether it can be touched, which its looks tell. Texts with an InteractableColor get that colour too.
  static void SetInteractable(const Ref<Button>& button, bool interactable, bool changeOutline = true);
};

// Of a text or a picture; cross-faded over half a second, also during a pause.
void SetColor(const Ref<Component>& widget, const Color& color, bool crossFade = false);

// What a player wrote, as it stands: without colours of its own.
void SetPlayerText(const Ref<Text>& label, std::string text);

// "3/5" with groups of digits; red where too few are held.
std::string CountText(std::int64_t held, std::int64_t needed);
// "26:03:09", and "03:09" below an hour unless hours are always shown.
std::string ClockText(TimeSpan span, bool alwaysHours = true);

// A line on how another item would change a stat, "Attack 120(+20)": green for more, red for less. Empty for a stat
// that neither of them has.
std::string GetStatusStringCompare(float curr_Status, int TextTableIndex, float Target_Status);

// The icon for the classes 1 to 4; hidden for others.
void SetClassIcon(const Ref<Image>& image, std::span<const std::string> sprites, int classType);

// Destroys the elements that a screen has made, and empties the list.
struct GenericExtension {
  template <class T>
  static void DeepClear(std::vector<Ref<T>>& elements) {
    for (const Ref<T>& element : std::exchange(elements, {})) {
      if constexpr (std::same_as<T, SceneObject>) {
        Destroy(element);
      } else if (element) {
        Destroy(element->Host());
      }
    }
  }
};

}  // namespace UIExtension

// Colours by the grade type of an item or companion (`UIManager::GetGradeType`); black for others.
struct UIGlobalReferValue {
  static Color GetIconGradeColor(int gradeType);
  static Color GetTitleBarGradeColor(int gradeType) { return GetIconGradeColor(gradeType); }
  static Color GetCompanionGradeColor(int gradeType) { return GetIconGradeColor(gradeType); }
  static Color GetTextGradeColor(int gradeType);  // lighter, so that a text can be read on dark ground
  // Six digits, for marks in a text.
  static std::string ColorToHex(const Color& color);
};

// The colours of a button's text while it can be touched, and while it can't.
class InteractableColor : public Component {
 public:
  Color _activate{185 / 255.f, 161 / 255.f, 92 / 255.f, 1};
  Color _deactivate{88 / 255.f, 88 / 255.f, 88 / 255.f, 1};
  static ComponentParts Parts();
};
