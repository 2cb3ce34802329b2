#include "base/Members.h"

#include <algorithm>

const Member* FindMember(const Type& type, std::string_view name) {
  for (const Type* owner = &type; owner; owner = owner->base) {
    const auto found = std::ranges::find(owner->members, name, &Member::name);
    if (found != owner->members.end()) return &*found;
  }
  return nullptr;
}
