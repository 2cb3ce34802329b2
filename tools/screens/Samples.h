#pragma once
#include <span>
#include <string_view>

// A screen with something in it, for its picture.
struct Sample {
  std::string_view name;
  void (*open)();
};
std::span<const Sample> Samples();
// All of them belong to a character of level 24.
void SignInForSamples();
