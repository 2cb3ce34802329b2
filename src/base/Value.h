#pragma once
#include "base/TypeName.h"

#include <any>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

// How a value of type T is kept: whole numbers by width and sign, every text as a std::string.
template <class T>
struct StoredType {
  using type = T;
};
template <class T>
  requires std::convertible_to<const T&, std::string_view>
struct StoredType<T> {
  using type = std::string;
};
template <std::size_t N>
struct StoredType<char[N]> {
  using type = std::string;
};
template <>
struct StoredType<long long> {
  using type = std::int64_t;
};
template <>
struct StoredType<unsigned long long> {
  using type = std::uint64_t;
};
template <class T>
using Stored = typename StoredType<T>::type;

// A value of any type, for events, messages and calls by name. A receiver tests the exact type: whole numbers
// differ by width and sign alone, every text is a std::string, an enumeration is no number, and no data is a case
// of its own.
class Value {
 public:
  Value() = default;
  template <class T>
    requires(!std::same_as<std::remove_cvref_t<T>, Value>)
  Value(T&& data)
      : data_(std::in_place_type<Stored<std::remove_cvref_t<T>>>, std::forward<T>(data)),
        typeName_(::TypeName<Stored<std::remove_cvref_t<T>>>()) {}

  bool IsEmpty() const { return !data_.has_value(); }
  template <class T>
  bool Is() const {
    return Get<T>() != nullptr;
  }
  // The data, or null when it is of another type.
  template <class T>
  const Stored<T>* Get() const {
    return std::any_cast<Stored<T>>(&data_);
  }
  std::string_view TypeName() const { return typeName_; }  // for messages; empty for no data
  // For a receiver that has tested the type.
  template <class T>
  const Stored<T>& As() const {
    return *Get<T>();
  }

 private:
  std::any data_;
  std::string_view typeName_;
};
