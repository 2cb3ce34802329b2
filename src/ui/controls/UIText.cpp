/*
 * Puts texts from the tables into labels by their index. UIText picks the table by its type and
 * can be refreshed at will, while UITextToggle switches between two indexes whenever its toggle
 * changes.
 */
#include "ui/controls/UIText.h"

#include "tables/Messages.h"
#include "ui/UIExtension.h"

static constexpr Enumerator textTypes[] = {{"UIText", 0}, {"Message", 1}, {"Word", 2}, {"LoginMessage", 3}};
constinit const Type TypeFor<eUITextType>::type = EnumType<eUITextType>(textTypes);

ComponentParts UIText::Parts() {
  static constexpr Member fields[] = MEMBERS(UIText, _textType, TextIndex);
  static constexpr NamedOperation operations[] = {OPERATION(UIText, RefreshText)};
  return {fields, operations};
}

std::string UIText::Find() const {
  using UIExtension::TextExtension;
  switch (_textType) {
    case eUITextType::UIText:
      return TextExtension::GetText(TextIndex);
    case eUITextType::Message:
      return TextExtension::GetMessageText(TextIndex);
    case eUITextType::Word:
      return TextExtension::GetWordText(TextIndex);
    case eUITextType::LoginMessage:
      return System::Linq::MessageExtentions::LoginTextMessage(TextIndex);
  }
  // Reached only with a value outside the enumeration; RefreshText then shows the layout's own
  // text.
  return "";
}

void UIText::RefreshText() {
  constexpr int kBesideLabel = 900000;
  const Ref<Text> text = Host()->Get<Text>();
  if (TextIndex <= 0 || !text) return;
  // Remembered before the first overwrite. A later refresh would otherwise take the text of the
  // former language for the layout's.
  if (!label_) label_ = text->text;
  std::string found = Find();
  // An index that yields no text falls back to the layout's words instead of blanking the label.
  if (found.empty()) found = *label_;
  // This one index adds to the label instead of replacing it: "Attack" with "Power" found becomes
  // "Attack(Power)".
  text->Set(TextIndex == kBesideLabel ? fmt::format("{}({})", *label_, found) : found);
}

ComponentParts UITextToggle::Parts() {
  static constexpr Member fields[] = MEMBERS(UITextToggle, TextIndexOn, TextIndexOff);
  return {fields, {}};
}

void UITextToggle::OnStarted() {
  const Ref<Toggle> toggle = Host()->Get<Toggle>();
  if (!toggle) return;
  toggle->onValueChanged.Add({this, &UITextToggle::ChangeText});
  // The event tells only of changes, so the state at the start is written here.
  ChangeText(toggle->isOn);
}

void UITextToggle::ChangeText(bool isOn) {
  UIExtension::TextExtension::SetText(Host()->GetBelow<Text>(Engine::Visit::All), isOn ? TextIndexOn : TextIndexOff);
}
