/*
 * Decodes UTF-8 one character at a time and encodes it again, to and from UTF-32 and UTF-16. Next
 * judges the input bytes: IsValid stops at its first kMalformed, while ToCharacters turns it into
 * U+FFFD, which Repair and ToUnits build on. Append encodes without checking, so FromCharacters
 * and FromUnits replace what can't be encoded before they call it.
 */
#include "base/Utf8.h"

#include <algorithm>

namespace Utf8 {

namespace {

constexpr char32_t kReplacement = 0xFFFD;
// Lies beyond the last character, so a U+FFFD that is properly written in the text isn't taken for
// an error.
constexpr char32_t kMalformed = 0xFFFFFFFF;

// Takes the next character off the front. Of a malformed sequence it takes the part that could have begun one.
char32_t Next(std::string_view& text) {
  // Without the cast, bytes from 0x80 up would be negative where char is signed, and the
  // comparisons below would go wrong.
  const auto byte = [&text](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  const unsigned char first = byte(0);
  // Length 0 marks bytes that can't begin a character: continuation bytes, 0xC0 and 0xC1, which
  // could only begin overlong forms, and those from 0xF5 up.
  const std::size_t length = first < 0x80   ? 1
                             : first < 0xC2 ? 0
                             : first < 0xE0 ? 2
                             : first < 0xF0 ? 3
                             : first < 0xF5 ? 4
                                            : 0;
  // Keeps the payload bits of the first byte. For E2 82 AC the mask is 0x7F >> 3 = 0x0F, which
  // leaves 2; the loop makes that 0x82 and then 0x20AC.
  char32_t character = length == 1 ? first : first & (0x7Fu >> length);
  std::size_t read = 1;
  for (; read < length && read < text.size() && (byte(read) & 0xC0) == 0x80; ++read) {
    // The second byte decides whether the form is overlong, a surrogate or beyond the last character.
    if (read == 1 && ((first == 0xE0 && byte(1) < 0xA0) || (first == 0xED && byte(1) >= 0xA0) ||
                      (first == 0xF0 && byte(1) < 0x90) || (first == 0xF4 && byte(1) >= 0x90))) {
      break;
    }
    character = character << 6 | (byte(read) & 0x3Fu);
  }
  // At least one byte goes, so callers' loops end; the text must not be empty. The byte that
  // stopped the loop stays: E2 82 41 gives one malformed sequence and then "A".
  text.remove_prefix(read);
  return length != 0 && read == length ? character : kMalformed;
}

void Append(std::string& text, char32_t character) {
  if (character < 0x80) {
    text += static_cast<char>(character);
  } else if (character < 0x800) {
    text += {static_cast<char>(0xC0 | character >> 6), static_cast<char>(0x80 | (character & 0x3F))};
  } else if (character < 0x10000) {
    text += {static_cast<char>(0xE0 | character >> 12), static_cast<char>(0x80 | (character >> 6 & 0x3F)),
             static_cast<char>(0x80 | (character & 0x3F))};
  } else {
    text += {static_cast<char>(0xF0 | character >> 18), static_cast<char>(0x80 | (character >> 12 & 0x3F)),
             static_cast<char>(0x80 | (character >> 6 & 0x3F)), static_cast<char>(0x80 | (character & 0x3F))};
  }
}

bool IsSurrogate(char32_t unit) { return unit >= 0xD800 && unit < 0xE000; }

}  // namespace

bool IsValid(std::string_view text) {
  while (!text.empty()) {
    if (Next(text) == kMalformed) return false;
  }
  return true;
}

std::string Repair(std::string_view text) {
  return IsValid(text) ? std::string(text) : FromCharacters(ToCharacters(text));
}

std::u32string ToCharacters(std::string_view text) {
  std::u32string characters;
  while (!text.empty()) {
    const char32_t next = Next(text);
    characters += next == kMalformed ? kReplacement : next;
  }
  return characters;
}

std::u16string ToUnits(std::string_view text) {
  std::u16string units;
  for (const char32_t character : ToCharacters(text)) {
    if (character < 0x10000) {
      units += static_cast<char16_t>(character);
    } else {
      // 0xD7C0 is 0xD800 less 0x10000 >> 10, which takes off the offset of the pairs. U+1F600
      // gives 0xD7C0 + 0x7D = 0xD83D and 0xDC00 | 0x200 = 0xDE00.
      units += {static_cast<char16_t>(0xD7C0 + (character >> 10)), static_cast<char16_t>(0xDC00 | (character & 0x3FF))};
    }
  }
  return units;
}

std::string FromCharacters(std::u32string_view characters) {
  std::string text;
  for (const char32_t character : characters) {
    Append(text, character > 0x10FFFF || IsSurrogate(character) ? kReplacement : character);
  }
  return text;
}

std::string FromUnits(std::u16string_view units) {
  std::string text;
  for (std::size_t i = 0; i < units.size(); ++i) {
    const char32_t unit = units[i];
    const bool isPair =
        unit >= 0xD800 && unit < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000;
    if (isPair) {
      // Undoes the sum in ToUnits: D83D DE00 gives 0x7D << 10 | 0x200 = 0x1F600. The increment
      // consumes the second half, which would otherwise be read again as a lone surrogate.
      Append(text, ((unit - 0xD7C0) << 10) | (units[++i] & 0x3FFu));
    } else {
      Append(text, IsSurrogate(unit) ? kReplacement : unit);
    }
  }
  return text;
}

}  // namespace Utf8
