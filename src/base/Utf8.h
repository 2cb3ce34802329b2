#pragma once
#include <string>
#include <string_view>

// Texts are UTF-8. The players' languages need characters of two to four bytes, and some rules of the game count in
// UTF-16 units.
namespace Utf8 {

bool IsValid(std::string_view text);

// Each malformed sequence becomes U+FFFD.
std::string Repair(std::string_view text);

std::u32string ToCharacters(std::string_view text);
std::u16string ToUnits(std::string_view text);
std::string FromCharacters(std::u32string_view characters);
// A lone surrogate becomes U+FFFD.
std::string FromUnits(std::u16string_view units);

}  // namespace Utf8
