#pragma once
#include <charconv>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

// Numbers as text, the same whatever language the device is set to.
namespace Numbers {

std::string_view Trim(std::string_view text);

// The whole text as one number, blanks around it and a plus sign allowed; none for anything else.
template <class Number>
  requires std::is_arithmetic_v<Number>
std::optional<Number> Read(std::string_view text) {
  text = Trim(text);
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  Number number{};
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

// The shortest text that reads back as the same number.
template <class Number>
  requires std::is_arithmetic_v<Number>
std::string Write(Number number) {
  char text[64];
  return {text, std::to_chars(text, text + sizeof text, number).ptr};
}

// By a format text: D4 (at least 4 digits), F2 (2 decimals), N0 (with commas between groups), P1 (per cent), X2, each
// also in small letters; or a pattern of 0 and # such as "#,##0.00" or "0%". An empty one is Write.
// Halves are rounded away from zero, on the digits that the type holds for sure.
std::string Format(std::int64_t number, std::string_view format);
std::string Format(double number, std::string_view format);
std::string Format(float number, std::string_view format);

}  // namespace Numbers
