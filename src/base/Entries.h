#pragma once
#include <cstddef>
#include <iterator>

// The entry of a list, or null for an index beyond its ends.
template <class List>
auto EntryOf(List& list, std::ptrdiff_t index) -> decltype(&list[0]) {
  return index >= 0 && index < std::ssize(list) ? &list[static_cast<std::size_t>(index)] : nullptr;
}

// Its value, or an empty one.
template <class List>
typename List::value_type At(const List& list, std::ptrdiff_t index) {
  const auto* const entry = EntryOf(list, index);
  return entry ? *entry : typename List::value_type{};
}
