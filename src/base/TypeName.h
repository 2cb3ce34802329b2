#pragma once
#include <string_view>

// The name of T as the code spells it, namespaces included: "Tolvane::Input::KeyCodeHandler".
// Works for types that are only declared.
template <class T>
constexpr std::string_view TypeName() {
  constexpr std::string_view text = __PRETTY_FUNCTION__;
  constexpr std::size_t begin = text.find("T = ") + 4;
  return text.substr(begin, text.rfind(']') - begin);
}
