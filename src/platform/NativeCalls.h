#pragma once
#include "engine/NativeBridge.h"

#include <concepts>
#include <optional>
#include <string>

// Calls of the phone's native side with types of ours. Where a text may be none, the result is an optional one.
template <class Result>
Result FromNative(const NativeValue& value) {
  if constexpr (std::same_as<Result, std::optional<std::string>>) {
    const auto* text = std::get_if<std::string>(&value);
    return text ? Result(*text) : std::nullopt;
  } else if constexpr (std::same_as<Result, std::string>) {
    return FromNative<std::optional<std::string>>(value).value_or("");
  } else if constexpr (!std::is_void_v<Result>) {
    return std::get<Result>(value);
  }
}

template <class Result = void, class... Arguments>
Result CallStatic(std::string_view className, std::string_view method, const Arguments&... arguments) {
  return FromNative<Result>(Native().call({className, method, {arguments...}}));
}
