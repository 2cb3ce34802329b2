#pragma once
#include "engine/widgets/Box.h"

namespace Engine {

// A line of text that the player writes.
class InputField : public Component {
 public:
  std::string text;  // change it through Set
  int characterLimit = 0;
  bool isPassword = false;
  bool interactable = true;
  Ref<Text> textComponent;
  Event<std::string> onValueChanged, onEndEdit;

  void Set(std::string to);
  void SetSilently(std::string to);

  static ComponentParts Parts();

 private:
  bool Change(std::string to);
};

}  // namespace Engine
