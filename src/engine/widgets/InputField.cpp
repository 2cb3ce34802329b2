#include "engine/widgets/InputField.h"

#include "base/Utf8.h"

namespace Engine {

ComponentParts InputField::Parts() {
  static constexpr Member fields[] = {MEMBER(InputField, text), MEMBER(InputField, characterLimit),
                                      MEMBER(InputField, isPassword), MEMBER(InputField, interactable),
                                      MEMBER(InputField, textComponent)};
  return {fields, {}};
}

bool InputField::Change(std::string to) {
  if (characterLimit > 0) {
    const std::u32string characters = Utf8::ToCharacters(to);
    const auto limit = static_cast<std::size_t>(characterLimit);
    if (characters.size() > limit) to = Utf8::FromCharacters(std::u32string_view(characters).substr(0, limit));
  }
  if (to == text) return false;
  text = std::move(to);
  if (textComponent) {
    textComponent->markup = false;
    textComponent->Set(isPassword ? std::string(Utf8::ToCharacters(text).size(), '*') : text);
  }
  return true;
}

void InputField::SetSilently(std::string to) { Change(std::move(to)); }

void InputField::Set(std::string to) {
  if (Change(std::move(to))) onValueChanged(text);
}

}  // namespace Engine
