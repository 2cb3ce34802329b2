#pragma once
#include "base/TypeName.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

class DateTime;
class TimeSpan;

// One description of a type's members, for whatever reads, writes, copies, compares or prints values
// without knowing their C++ type: component settings, table rows, player records, protocol classes.
// The tables are constants; the code that walks them is plain functions over `Type` and `void*`.
//
//   struct Point { float x = 0, y = 0; static const Type type; };                   // Point.h
//   static constexpr Member members[] = MEMBERS(Point, x, y);                       // Point.cpp
//   constinit const Type Point::type = StructType<Point>(members);

enum class Kind : std::uint8_t {
  Bool,
  Int8,
  UInt8,
  Int16,
  UInt16,
  Int32,
  UInt32,
  Int64,
  UInt64,
  Float,
  Double,
  Text,        // std::string, UTF-8
  DateTime,    // 100 ns ticks
  TimeSpan,    // 100 ns ticks
  Enum,        // stored as an integer of `size` bytes
  Struct,      // `members`, after those of `base`
  List,        // of `element`, through `list`
  Dictionary,  // from `key` to `element`, through `dictionary`
  Instance,    // a class instance, shared by whoever refers to it, through `instance`
  Reference,   // to an engine object; only the engine looks into `reference`
};

struct Type;
struct ReferenceAccess;

struct Member {
  std::string_view name;
  const Type* type;
  std::uint32_t offset;
  // 0 for what isn't a number: runs of numbers can be copied without a look at their types.
  std::uint8_t numberSize = 0;

  // Where it lies in an object of its owner's type.
  void* In(void* object) const { return static_cast<char*>(object) + offset; }
  const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

struct Enumerator {
  std::string_view name;
  std::int64_t value;
};

// How to reach the elements of a list whose element type isn't known.
struct ListAccess {
  std::size_t (*count)(const void* list);
  void* (*element)(void* list, std::size_t index);  // the elements lie one after another
  void (*resize)(void* list, std::size_t count);
  bool (*absent)(const void* list) = nullptr;  // for a list that may be absent, which is more than empty
  // Adds new elements in front of those at the given places, or takes out those at them; the places ascend. The others
  // move once, and those before the first place not at all.
  void (*insert)(void* list, std::span<const std::uint32_t> places) = nullptr;
  void (*erase)(void* list, std::span<const std::uint32_t> places) = nullptr;
};

// How to reach a shared instance whose class isn't known. The protocol, which makes them, adds to it.
struct InstanceAccess {
  const void* (*get)(const void* reference);  // null when there is none
  void (*copy)(const void* from, void* to);   // `to` gets an instance of its own, with copies of all content
};

struct DictionaryAccess {
  using Visit = void (*)(void* context, const void* key, const void* value);
  using FillKey = void (*)(void* context, void* key);

  std::size_t (*count)(const void* dictionary);
  void (*visit)(const void* dictionary, void* context, Visit visit);  // in the order of the keys
  void (*clear)(void* dictionary);                                    // leaves a present, empty one
  void* (*add)(void* dictionary, void* context, FillKey fillKey);     // the place of the key's value
};

struct Type {
  std::string_view name;
  Kind kind;
  std::uint32_t size;
  std::span<const Member> members = {};
  std::span<const Enumerator> enumerators = {};
  const Type* base = nullptr;
  const Type* element = nullptr;
  const ListAccess* list = nullptr;
  const ReferenceAccess* reference = nullptr;
  const InstanceAccess* instance = nullptr;
  const Type* key = nullptr;
  const DictionaryAccess* dictionary = nullptr;
  std::int32_t largest = 0;  // of an enumeration: its greatest value, which decides how it travels
};

template <class T>
constexpr Kind KindOf() {
  if constexpr (std::is_same_v<T, bool>)
    return Kind::Bool;
  else if constexpr (std::is_same_v<T, float>)
    return Kind::Float;
  else if constexpr (std::is_same_v<T, double>)
    return Kind::Double;
  else if constexpr (std::is_same_v<T, std::string>)
    return Kind::Text;
  else if constexpr (std::is_same_v<T, DateTime>)
    return Kind::DateTime;
  else if constexpr (std::is_same_v<T, TimeSpan>)
    return Kind::TimeSpan;
  else if constexpr (std::is_enum_v<T>)
    return Kind::Enum;
  else if constexpr (std::is_integral_v<T>) {
    constexpr bool isSigned = std::is_signed_v<T>;
    if constexpr (sizeof(T) == 1)
      return isSigned ? Kind::Int8 : Kind::UInt8;
    else if constexpr (sizeof(T) == 2)
      return isSigned ? Kind::Int16 : Kind::UInt16;
    else if constexpr (sizeof(T) == 4)
      return isSigned ? Kind::Int32 : Kind::UInt32;
    else
      return isSigned ? Kind::Int64 : Kind::UInt64;
  } else
    return Kind::Struct;
}

// The type of plain values, texts and enumerations without names. A struct gives its own in a static member `type`;
// an enumeration that is read or printed by name specialises this for its table of names. Nothing else can be a member:
// without a description its content would be lost in every copy.
template <class T>
struct TypeFor;

template <class T>
  requires(KindOf<T>() != Kind::Struct)
struct TypeFor<T> {
  static constexpr Type type{TypeName<T>(), KindOf<T>(), sizeof(T)};
};

template <class T>
  requires requires {
    { T::type } -> std::same_as<const Type&>;
  }
struct TypeFor<T> {
  static constexpr const Type& type = T::type;
};

template <class T>
struct TypeFor<std::vector<T>> {
  static constexpr ListAccess access{
      [](const void* list) { return static_cast<const std::vector<T>*>(list)->size(); },
      [](void* list, std::size_t index) -> void* { return static_cast<std::vector<T>*>(list)->data() + index; },
      [](void* list, std::size_t count) { static_cast<std::vector<T>*>(list)->resize(count); }};
  static constexpr Type type{"list", Kind::List, sizeof(std::vector<T>), {}, {}, nullptr, &TypeFor<T>::type, &access};
};

// A list of fixed length: it is counted without being looked at, and can't be resized.
template <class T, std::size_t count>
struct TypeFor<std::array<T, count>> {
  static constexpr ListAccess access{
      [](const void*) { return count; },
      [](void* list, std::size_t index) -> void* { return static_cast<T*>(list) + index; }, [](void*, std::size_t) {}};
  static constexpr Type type{"list", Kind::List, sizeof(std::array<T, count>), {}, {}, nullptr, &TypeFor<T>::type,
                             &access};
};

// An object that its owner has made and always has: as a list with one place that can't be resized.
template <class T>
struct TypeFor<T*> {
  static constexpr ListAccess access{[](const void*) -> std::size_t { return 1; },
                                     [](void* member, std::size_t) -> void* { return *static_cast<T**>(member); },
                                     [](void*, std::size_t) {}};
  static constexpr Type type{"part", Kind::List, sizeof(T*), {}, {}, nullptr, &TypeFor<T>::type, &access};
};

template <class T>
constexpr Type StructType(std::span<const Member> members, const Type* base = nullptr) {
  return {TypeName<T>(), Kind::Struct, sizeof(T), members, {}, base};
}

template <class E>
constexpr Type EnumType(std::span<const Enumerator> enumerators, std::int32_t largest = 0) {
  Type type{TypeName<E>(), Kind::Enum, sizeof(E), {}, enumerators};
  type.largest = largest;
  return type;
}

template <class T>
constexpr std::uint8_t NumberSize() {
  constexpr Kind kind = KindOf<T>();
  return kind > Kind::Bool && kind <= Kind::Double ? sizeof(T) : 0;
}

#define MEMBER(Owner, name) \
  Member { #name, &TypeFor<decltype(Owner::name)>::type, offsetof(Owner, name), NumberSize<decltype(Owner::name)>() }

// Several of them: {MEMBER(Owner, a), MEMBER(Owner, b)}. A macro isn't expanded within itself, so each scan adds one
// member; there are scans for 64.
#define MEMBERS(Owner, ...) {MEMBERS_SCAN3(MEMBERS_STEP(Owner, __VA_ARGS__))}
#define MEMBERS_STEP(Owner, name, ...) \
  MEMBER(Owner, name) __VA_OPT__(, MEMBERS_AGAIN MEMBERS_LATER()(Owner, __VA_ARGS__))
#define MEMBERS_AGAIN() MEMBERS_STEP
#define MEMBERS_LATER() ()
#define MEMBERS_SCAN3(...) MEMBERS_SCAN2(MEMBERS_SCAN2(MEMBERS_SCAN2(MEMBERS_SCAN2(__VA_ARGS__))))
#define MEMBERS_SCAN2(...) MEMBERS_SCAN1(MEMBERS_SCAN1(MEMBERS_SCAN1(MEMBERS_SCAN1(__VA_ARGS__))))
#define MEMBERS_SCAN1(...) MEMBERS_SCAN(MEMBERS_SCAN(MEMBERS_SCAN(MEMBERS_SCAN(__VA_ARGS__))))
#define MEMBERS_SCAN(...) __VA_ARGS__

// Copies a value of this type, lists and texts with their content.
void CopyValue(const Type& type, const void* from, void* to);

// Texts and lists by content, instances and engine objects by identity.
bool AreEqual(const Type& type, const void* a, const void* b);

// Finds a member by name, those of the base types included; null when there is none.
const Member* FindMember(const Type& type, std::string_view name);
