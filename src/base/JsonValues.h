#pragma once
#include "base/Members.h"

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <stdexcept>
#include <string_view>

// Values as JSON, by their type's description. Enumerators go by name, structs as objects or short lists of their
// members, times as "2020-01-31 12:00:00" and "1.12:00:00" (days are left out when there are none).
using Json = nlohmann::ordered_json;

// Says what is wrong, but not where: the caller knows.
struct JsonError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// A document, perhaps with comments. What comes from outside is read by this alone: our readers call themselves for
// each level, so a text that is nested deeper than any of ours is refused like one that isn't JSON.
Json ParseJson(std::string_view text);
// The same for texts that no error may quote: a discarded value is all one learns.
Json ParseSecretJson(std::string_view text);

// Sets a reference, given as text. Where there is none, references can't be read.
using ReadReference = std::function<void(const Type& type, void* to, const std::string& text)>;

// Members that the JSON doesn't name keep their values.
void FromJson(const Type& type, void* to, const Json& json, const ReadReference& readReference = {});
Json ToJson(const Type& type, const void* from);
