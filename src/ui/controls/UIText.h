#pragma once
#include "engine/widgets/Toggle.h"

enum class eUITextType { UIText = 0, Message = 1, Word = 2, LoginMessage = 3 };
template <>
struct TypeFor<eUITextType> {
  static const Type type;
};

// Fills the text beside it from the tables, in the player's language.
class UIText : public Component {
 public:
  eUITextType _textType = eUITextType::UIText;
  int TextIndex = -1;

  void RefreshText();  // after a change of the language
  void OnStarted() override { RefreshText(); }
  static ComponentParts Parts();

 private:
  std::string Find() const;
  std::optional<std::string> label_;  // what the layout says
};

// Names the state of the toggle beside it.
class UITextToggle : public Component {
 public:
  int TextIndexOn = 0, TextIndexOff = 0;

  void OnStarted() override;
  static ComponentParts Parts();

 private:
  void ChangeText(bool isOn);
};
