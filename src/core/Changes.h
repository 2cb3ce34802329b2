#pragma once
#include "core/EventHanlder.h"

#include <algorithm>
#include <initializer_list>

// Whether any of these members of the player's state is among what has changed.
inline bool HasAny(const ChangedNames& changed, std::initializer_list<std::string_view> members) {
  return std::ranges::find_first_of(changed, members) != changed.end();
}
