#pragma once
#include "engine/SceneObject.h"

#include <vector>

// Objects that stand side by side in a layout, of which only some are seen.

// The one at that place alone; none where there is no such place.
template <class T>
void ShowOnly(const std::vector<Ref<T>>& objects, int place) {
  for (int i = 0; i < std::ssize(objects); ++i) SetActive(objects[static_cast<std::size_t>(i)], i == place);
}

// So many from the first one on, such as stars.
template <class T>
void ShowFirst(const std::vector<Ref<T>>& objects, int count) {
  for (int i = 0; i < std::ssize(objects); ++i) SetActive(objects[static_cast<std::size_t>(i)], i < count);
}
