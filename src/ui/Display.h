#pragma once
#include "engine/SceneObject.h"

#include <vector>

// Shows or hides a page's or widget's content. As a group it stays active and is merely not seen; its own code goes on.
void Display(const Ref<SceneObject>& content, bool asGroup, bool shown);

// The entry of a list, or null for an index that it lacks.
template <class T>
T* EntryOf(std::vector<T>& list, int index) {
  return index >= 0 && index < std::ssize(list) ? &list[static_cast<std::size_t>(index)] : nullptr;
}
