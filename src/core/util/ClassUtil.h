#pragma once
#include <functional>

namespace ClassUtil {

// A comparison as an object: below 0 when x comes first, above 0 when y does, else 0.
template <class T>
struct Comparer {
  std::function<int(const T& x, const T& y)> comparison;

  int Compare(const T& x, const T& y) const { return comparison(x, y); }
};

}  // namespace ClassUtil
