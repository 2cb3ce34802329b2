#pragma once
#include "engine/Event.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/Pointers.h"

namespace Engine {

// A line of text that the player writes, with whatever keyboard or input method the device has. Every real change is
// reported at once, also one made by code; a listener may set the text again. What is too long for it is cut.
class InputField : public Component, public PointerHandler {
 public:
  std::string text;  // change it through Set
  int characterLimit = 0;
  bool isPassword = false;
  bool interactable = true;
  Ref<Text> textComponent;  // shows it; on its own object where the layout names none
  Ref<SceneObject> placeholder;
  Event<std::string> onValueChanged, onEndEdit;
  Event<std::string> onSubmit;  // the keyboard's "done", after onEndEdit

  void Set(std::string to);
  void SetSilently(std::string to);
  void Select();    // the keyboard writes here from now on
  void Deselect();  // ends the editing
  bool IsSelected() const;

  PointerKinds Handles() const override { return static_cast<PointerKinds>(PointerKind::Click); }
  void OnPointer(const PointerEvent& event) override;
  void OnStarted() override { Show(); }
  void OnDisabled() override { Deselect(); }
  void Update() override;
  static ComponentParts Parts();

 private:
  void Write(std::string typed);
  void Show();
  void ShowCaret(const Text& shown, std::string_view before);
  std::string Fitting(std::string typed, const std::string& beside = {}) const;

  std::size_t caret_ = 0;  // a place between two characters, in bytes
  std::string composing_;  // by an input method, not part of the text yet
  Ref<SceneObject> caretLine_;
};

}  // namespace Engine
