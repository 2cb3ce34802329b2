/*
 * Walks a value along its `Type`, calling itself for bases, members and elements until it reaches
 * kinds that can be copied or compared directly. Containers and instances are reached only through
 * the function tables of their type, so the C++ type is never needed here. Both pointers must
 * point to live, constructed objects of the given type.
 */
#include "base/Members.h"

#include <algorithm>
#include <cstring>

const Member* FindMember(const Type& type, std::string_view name) {
  // The derived type is searched first, so its member hides one of the same name in a base.
  for (const Type* owner = &type; owner; owner = owner->base) {
    const auto found = std::ranges::find(owner->members, name, &Member::name);
    if (found != owner->members.end()) return &*found;
  }
  return nullptr;
}

void CopyValue(const Type& type, const void* from, void* to) {
  switch (type.kind) {
    case Kind::Text:
      *static_cast<std::string*>(to) = *static_cast<const std::string*>(from);
      break;
    case Kind::Struct:
      // The base is taken to begin at the object's own address, hence the unchanged pointers.
      if (type.base) CopyValue(*type.base, from, to);
      for (const Member& member : type.members) {
        CopyValue(*member.type, member.In(from), member.In(to));
      }
      break;
    case Kind::List: {
      // An absent list copied onto an empty one changes nothing: `resize` could turn an absent
      // target into a present, empty one.
      if (type.list->absent && type.list->absent(from) && type.list->count(to) == 0) break;
      const std::size_t count = type.list->count(from);
      type.list->resize(to, count);
      for (std::size_t i = 0; i < count; ++i) {
        CopyValue(*type.element, type.list->element(const_cast<void*>(from), i), type.list->element(to, i));
      }
      break;
    }
    case Kind::Dictionary: {
      type.dictionary->clear(to);
      // The table takes plain function pointers, which can't capture, so what both callbacks need
      // travels in `context`.
      struct Entry {
        const Type& type;
        const void* key;
        void* target;
      } entry{type, nullptr, to};
      type.dictionary->visit(from, &entry, [](void* context, const void* key, const void* value) {
        auto& [type, entryKey, target] = *static_cast<Entry*>(context);
        // Set before `add`, which calls back at once to have this key copied into the new entry.
        entryKey = key;
        void* place = type.dictionary->add(target, context, [](void* context, void* key) {
          const auto& entry = *static_cast<Entry*>(context);
          CopyValue(*entry.type.key, entry.key, key);
        });
        CopyValue(*type.element, value, place);
      });
      break;
    }
    case Kind::Instance:
      type.instance->copy(from, to);
      break;
    default:
      std::memcpy(to, from, type.size);
  }
}

static bool AreEqualLists(const Type& type, const void* a, const void* b) {
  const auto absent = [&](const void* list) { return type.list->absent && type.list->absent(list); };
  const std::size_t count = type.list->count(a);
  // An absent list differs from an empty one, though both count 0.
  if (absent(a) != absent(b) || count != type.list->count(b)) return false;
  for (std::size_t i = 0; i < count; ++i) {
    if (!AreEqual(*type.element, type.list->element(const_cast<void*>(a), i),
                  type.list->element(const_cast<void*>(b), i))) {
      return false;
    }
  }
  return true;
}

// One that is no number equals another such.
template <class Number>
static bool AreEqualNumbers(const void* a, const void* b) {
  const Number x = *static_cast<const Number*>(a);
  const Number y = *static_cast<const Number*>(b);
  return x == y || (x != x && y != y);
}

bool AreEqual(const Type& type, const void* a, const void* b) {
  switch (type.kind) {
    case Kind::Text:
      return *static_cast<const std::string*>(a) == *static_cast<const std::string*>(b);
    // Not by bytes: 0 and -0 are equal but differ in their sign bit.
    case Kind::Float:
      return AreEqualNumbers<float>(a, b);
    case Kind::Double:
      return AreEqualNumbers<double>(a, b);
    case Kind::Struct:
      return (!type.base || AreEqual(*type.base, a, b)) && std::ranges::all_of(type.members, [&](const Member& member) {
               return AreEqual(*member.type, member.In(a), member.In(b));
             });
    case Kind::List:
      return AreEqualLists(type, a, b);
    case Kind::Instance:
      // Two references without an instance are equal; two instances with the same content are not.
      return type.instance->get(a) == type.instance->get(b);
    case Kind::Dictionary:  // nothing compares them yet
      throw std::logic_error("Dictionaries can't be compared.");
    default:
      return std::memcmp(a, b, type.size) == 0;
  }
}
