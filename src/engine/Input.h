#pragma once
#include <set>

namespace Engine {

// The keys of this frame, by the numbers of the key table.
struct Input {
  std::set<int> keysDown;  // went down in this frame
  std::set<int> keysUp;    // went up in this frame
};

Input& Inputs();

}  // namespace Engine
