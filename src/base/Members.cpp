#include "base/Members.h"

#include <algorithm>
#include <cstring>

const Member* FindMember(const Type& type, std::string_view name) {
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
      if (type.base) CopyValue(*type.base, from, to);
      for (const Member& member : type.members) {
        CopyValue(*member.type, static_cast<const char*>(from) + member.offset, static_cast<char*>(to) + member.offset);
      }
      break;
    case Kind::List: {
      const std::size_t count = type.list->count(from);
      type.list->resize(to, count);
      for (std::size_t i = 0; i < count; ++i) {
        CopyValue(*type.element, type.list->element(const_cast<void*>(from), i), type.list->element(to, i));
      }
      break;
    }
    default:
      std::memcpy(to, from, type.size);
  }
}
