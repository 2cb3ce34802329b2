/*
 * Converts between JSON and objects in memory, guided by Type descriptions instead of code for
 * each type. FromJson and ToJson switch on the kind and come back to themselves for members and
 * list elements. What can't be read raises JsonError, and each object key on the way up is put
 * before the message. Values go straight into the target, so what was read before a failure stays
 * there. References are left to the caller's readReference when reading and come out as null when
 * writing.
 */
#include "base/JsonValues.h"

#include "base/DateTime.h"

#include <algorithm>
#include <cstring>
#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace {

[[noreturn]] void Refuse(const Json& json, const Type& type) {
  throw JsonError(fmt::format("{} is no {}", json.dump(), type.name));
}

// Relies on Kind listing signed and unsigned whole numbers by turns from Int8 on.
bool IsSigned(const Type& type) { return (static_cast<int>(type.kind) - static_cast<int>(Kind::Int8)) % 2 == 0; }

void ReadWhole(const Type& type, void* to, const Json& json) {
  if (!json.is_number_integer()) Refuse(json, type);
  const auto number = json.get<std::int64_t>();
  // The bits that hold the value itself: 31 for a signed 4-byte kind, so -2^31 to 2^31 - 1 fit,
  // and 8 for an unsigned 1-byte kind, so 0 to 255 fit.
  const int bits = static_cast<int>(type.size) * 8 - (IsSigned(type) ? 1 : 0);
  // The cap only keeps the shift valid; from 63 bits on the limit isn't used.
  const std::int64_t limit = std::int64_t{1} << std::min(bits, 62);
  const bool fits =
      bits >= 63 ? IsSigned(type) || number >= 0 : number < limit && number >= (IsSigned(type) ? -limit : 0);
  if (!fits) Refuse(json, type);
  std::memcpy(to, &number, type.size);
}

std::int64_t Whole(const Type& type, const void* from) {
  std::int64_t number = 0;
  std::memcpy(&number, from, type.size);
  // Shifting up and back down copies the sign into the unused bytes. A one-byte 0xff is first read
  // as 255; shifted by 56 both ways it becomes -1.
  const int unused = 64 - static_cast<int>(type.size) * 8;
  return IsSigned(type) || type.kind == Kind::Enum ? number << unused >> unused : number;
}

void ReadEnumerator(const Type& type, void* to, const Json& json) {
  // A number needs no matching enumerator, so a nameless value that ToJson wrote as a number can
  // be read again.
  if (json.is_number_integer()) {
    const auto number = json.get<std::int64_t>();
    std::memcpy(to, &number, type.size);
    return;
  }
  const auto name = json.get<std::string>();
  const auto found = std::ranges::find(type.enumerators, name, &Enumerator::name);
  if (found == type.enumerators.end()) throw JsonError(fmt::format("{} has no '{}'", type.name, name));
  std::memcpy(to, &found->value, type.size);
}

void ReadStruct(const Type& type, void* to, const Json& json, const ReadReference& readReference) {
  const auto read = [&](const Member& member, const Json& value) {
    FromJson(*member.type, member.In(to), value, readReference);
  };
  // The short form gives the values without keys, in the order of type.members, so none may be
  // left out. In the object form a missing key leaves its member as it was.
  if (json.is_array()) {
    if (json.size() != type.members.size())
      throw JsonError(fmt::format("a {} has {} values", type.name, type.members.size()));
    for (std::size_t i = 0; i < json.size(); ++i) read(type.members[i], json[i]);
    return;
  }
  if (!json.is_object()) Refuse(json, type);
  for (const auto& [key, value] : json.items()) {
    const Member* member = FindMember(type, key);
    if (!member) throw JsonError(fmt::format("a {} has no '{}'", type.name, key));
    try {
      read(*member, value);
    } catch (const JsonError& error) {
      // Each level adds its key, so the message reads like a path: "outer: inner: ...".
      throw JsonError(fmt::format("{}: {}", key, error.what()));
    }
  }
}

void ReadList(const Type& type, void* to, const Json& json, const ReadReference& readReference) {
  if (json.is_object() && type.list->count(to) == 1) {  // a part that its owner always has
    FromJson(*type.element, type.list->element(to, 0), json, readReference);
    return;
  }
  if (!json.is_array()) throw JsonError(fmt::format("{} is no list", json.dump()));
  type.list->resize(to, json.size());
  // A list may keep its size in spite of the resize; then a longer JSON list is refused before
  // anything is written past the end.
  if (type.list->count(to) < json.size())
    throw JsonError(fmt::format("the list has only {} places", type.list->count(to)));
  for (std::size_t i = 0; i < json.size(); ++i)
    FromJson(*type.element, type.list->element(to, i), json[i], readReference);
}

DateTime ReadTime(const Type& type, const Json& json) {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
  const auto text = json.get<std::string>();
  // Three numbers are enough: a date alone means midnight.
  if (std::sscanf(text.c_str(), "%d-%d-%d %d:%d:%d", &year, &month, &day, &hour, &minute, &second) < 3)
    Refuse(json, type);
  try {
    return {year, month, day, hour, minute, second};
  } catch (const std::out_of_range&) {
    Refuse(json, type);
  }
}

TimeSpan ReadSpan(const Type& type, const Json& json) {
  int days = 0, hours = 0, minutes = 0, seconds = 0;
  const auto text = json.get<std::string>();
  if (std::sscanf(text.c_str(), "%d.%d:%d:%d", &days, &hours, &minutes, &seconds) != 4) {
    // For "02:03:04" the first pattern has already read 2 as the days before it failed at the
    // colon.
    days = 0;
    if (std::sscanf(text.c_str(), "%d:%d:%d", &hours, &minutes, &seconds) != 3) Refuse(json, type);
  }
  return TimeSpan(days * TimeSpan::kTicksPerDay + hours * TimeSpan::kTicksPerHour +
                  minutes * TimeSpan::kTicksPerMinute + seconds * TimeSpan::kTicksPerSecond);
}

}  // namespace

Json ParseJson(std::string_view text) {
  constexpr int kDeepest = 100;
  // The parser calls this with the depth of each event, and true keeps the value. The bound
  // matters because FromJson and dump recurse.
  const auto check = [](int depth, Json::parse_event_t, const Json&) {
    return depth <= kDeepest ? true : throw JsonError("it is nested too deeply");
  };
  try {
    return Json::parse(text, check, true, true);
  } catch (const Json::parse_error& error) {
    throw JsonError(error.what());
  }
}

// The parser's message quotes some of the text, so it is dropped here. Callers have to check for a
// discarded value instead of catching an error.
Json ParseSecretJson(std::string_view text) try { return ParseJson(text); } catch (const JsonError&) {
  return Json::value_t::discarded;
}

void FromJson(const Type& type, void* to, const Json& json, const ReadReference& readReference) {
  try {
    switch (type.kind) {
      case Kind::Bool:
        *static_cast<bool*>(to) = json.get<bool>();
        break;
      case Kind::Float:
        *static_cast<float*>(to) = json.get<float>();
        break;
      case Kind::Double:
        *static_cast<double*>(to) = json.get<double>();
        break;
      case Kind::Text:
        *static_cast<std::string*>(to) = json.get<std::string>();
        break;
      case Kind::DateTime:
        *static_cast<DateTime*>(to) = ReadTime(type, json);
        break;
      case Kind::TimeSpan:
        *static_cast<TimeSpan*>(to) = ReadSpan(type, json);
        break;
      case Kind::Enum:
        ReadEnumerator(type, to, json);
        break;
      case Kind::Struct:
        ReadStruct(type, to, json, readReference);
        break;
      case Kind::List:
        ReadList(type, to, json, readReference);
        break;
      case Kind::Reference:
        if (!readReference) Refuse(json, type);
        readReference(type, to, json.get<std::string>());
        break;
      case Kind::Dictionary:
      case Kind::Instance:
        // Refuse doesn't return, so these kinds never fall through to the whole numbers below.
        Refuse(json, type);
      default:
        ReadWhole(type, to, json);
        break;
    }
  } catch (const Json::exception&) {
    // The library throws its own exception for a value of the wrong type. As a JsonError it can
    // get its key added in ReadStruct.
    Refuse(json, type);
  }
}

Json ToJson(const Type& type, const void* from) {
  switch (type.kind) {
    case Kind::Bool:
      return *static_cast<const bool*>(from);
    case Kind::Float:
      return *static_cast<const float*>(from);
    case Kind::Double:
      return *static_cast<const double*>(from);
    case Kind::Text:
      return *static_cast<const std::string*>(from);
    case Kind::DateTime:
      return static_cast<const DateTime*>(from)->ToText();
    case Kind::TimeSpan:
      return static_cast<const TimeSpan*>(from)->ToText();
    case Kind::Enum: {
      const auto found = std::ranges::find(type.enumerators, Whole(type, from), &Enumerator::value);
      return found == type.enumerators.end() ? Json(Whole(type, from)) : Json(found->name);
    }
    case Kind::Struct: {
      // The base lies at the same address and is written first, so a member of the same name in
      // the derived type replaces the base's value.
      Json json = type.base ? ToJson(*type.base, from) : Json::object();
      for (const Member& member : type.members) {
        json[std::string(member.name)] = ToJson(*member.type, member.In(from));
      }
      return json;
    }
    case Kind::List: {
      Json json = Json::array();
      for (std::size_t i = 0; i < type.list->count(from); ++i) {
        json.push_back(ToJson(*type.element, type.list->element(const_cast<void*>(from), i)));
      }
      return json;
    }
    case Kind::Reference:
    case Kind::Dictionary:
    case Kind::Instance:
      // FromJson refuses this null for all three kinds, so such members can't be read back from
      // it.
      return nullptr;
    default:
      return Whole(type, from);
  }
}
