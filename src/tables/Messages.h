#pragma once
#include "base/Members.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

// Texts by the ids that the game's code knows. None of these fails: a missing text is the default. The text may have
// numbered places, which the caller fills.
namespace System::Linq {

struct MessageExtentions {
  static std::string SystemMessage(std::int32_t message_id, std::string_view default_message);
  static std::string UITextMessage(std::int32_t message_id, std::string_view default_message = "");
  static std::string LoginTextMessage(std::int32_t message_id, std::string_view default_message = "");
};

struct EnumExtensions {
  // The text for the result code of a server's operation, which the table names as the code is declared.
  template <class Code>
    requires std::is_enum_v<Code>
  static std::string GetErrorMessage(Code code) {
    const auto& codes = TypeFor<Code>::type.enumerators;
    const auto value = static_cast<std::int64_t>(code);
    const auto found = std::ranges::find(codes, value, &Enumerator::value);
    return GetErrorMessage(found == codes.end() ? std::to_string(value) : std::string(found->name));
  }
  // For such a name.
  static std::string GetErrorMessage(std::string_view name);
};

}  // namespace System::Linq
