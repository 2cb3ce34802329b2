#include "rpc/encoding/HashUtil.h"

#include "base/Utf8.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <stdexcept>

namespace RpcInternal::HashUtil {

namespace {

constexpr std::uint32_t start = 5381;

template <class Number>
Number As(const void* value) {
  Number number;
  std::memcpy(&number, value, sizeof number);
  return number;
}

void Mix(std::uint32_t& hash, std::uint32_t value) { hash = hash * 33 ^ value; }

std::uint32_t Halves(std::uint64_t value) { return static_cast<std::uint32_t>(value ^ value >> 32); }

std::uint32_t HashText(std::string_view text) {
  std::uint32_t hash = start;
  for (const char16_t unit : Utf8::ToUnits(text)) Mix(hash, unit);
  return hash;
}

std::uint32_t Hash(const Type& type, const void* value);

bool IsAbsent(const Type& type, const void* value) {
  if (type.kind == Kind::Instance) return !type.instance->get(value);
  return type.kind == Kind::List && type.list->absent && type.list->absent(value);
}

std::uint32_t HashList(const Type& type, const void* list) {
  std::uint32_t hash = type.element->kind == Kind::UInt8 ? 0 : start;  // raw bytes begin differently
  for (std::size_t i = 0; i < type.list->count(list); ++i) {
    const void* element = type.list->element(const_cast<void*>(list), i);
    if (!IsAbsent(*type.element, element)) Mix(hash, Hash(*type.element, element));
  }
  return hash;
}

std::uint32_t HashDictionary(const Type& type, const void* dictionary) {
  struct Context {
    const Type& type;
    std::uint32_t hash;
  } context{type, start};
  type.dictionary->visit(dictionary, &context, [](void* context, const void* key, const void* value) {
    auto& [type, hash] = *static_cast<Context*>(context);
    Mix(hash, Hash(*type.key, key));
    if (!IsAbsent(*type.element, value)) Mix(hash, Hash(*type.element, value));
  });
  return context.hash;
}

// A whole number as a member spreads over the whole hash; as an element of a list it is its own hash.
void MixMember(std::uint32_t& hash, const Type& type, const void* value) {
  if (IsAbsent(type, value)) return;
  const bool isWhole = type.kind >= Kind::Int8 && type.kind <= Kind::UInt32;
  Mix(hash, Hash(type, value) * (isWhole ? 0x9E3779B1 : 1));
}

std::uint32_t HashMembers(const Type& type, const void* object) {
  std::uint32_t hash = type.base ? HashMembers(*type.base, object) : start;
  Mix(hash, HashText("::" + std::string(type.name)));
  for (const Member& member : type.members) {
    MixMember(hash, *member.type, member.In(object));
  }
  return hash;
}

std::uint32_t Hash(const Type& type, const void* value) {
  switch (type.kind) {
    case Kind::Bool:
      return As<bool>(value);
    case Kind::Int8:
      return static_cast<std::uint32_t>(As<std::int8_t>(value));
    case Kind::UInt8:
      return As<std::uint8_t>(value);
    case Kind::Int16:
      return static_cast<std::uint32_t>(As<std::int16_t>(value));
    case Kind::UInt16:
      return As<std::uint16_t>(value);
    case Kind::Enum: {
      std::uint32_t number = 0;
      std::memcpy(&number, value, std::min<std::size_t>(type.size, sizeof number));
      return number;
    }
    case Kind::Int32:
    case Kind::UInt32:
    case Kind::Float:
      return As<std::uint32_t>(value);
    case Kind::Int64:
    case Kind::UInt64:
    case Kind::Double:
    case Kind::DateTime:
    case Kind::TimeSpan:
      return Halves(As<std::uint64_t>(value));
    case Kind::Text:
      return HashText(*static_cast<const std::string*>(value));
    case Kind::Struct:
      return HashMembers(type, value);
    case Kind::List:
      return HashList(type, value);
    case Kind::Dictionary:
      return HashDictionary(type, value);
    case Kind::Instance:  // equal only to itself
      return Halves(std::bit_cast<std::uintptr_t>(type.instance->get(value)));
    case Kind::Reference:
      break;
  }
  throw std::logic_error("References to engine objects have no hash.");
}

}  // namespace

std::int32_t GetHashCode(const Type& type, const void* value) { return static_cast<std::int32_t>(Hash(type, value)); }

void hashAdd(std::int32_t& hash, const Type& type, const void* value) {
  auto mixed = static_cast<std::uint32_t>(hash);
  MixMember(mixed, type, value);
  hash = static_cast<std::int32_t>(mixed);
}

}  // namespace RpcInternal::HashUtil
