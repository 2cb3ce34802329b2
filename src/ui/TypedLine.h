#pragma once
#include "engine/widgets/Box.h"

#include <string>
#include <string_view>

// A line that somebody says, letter by letter.
class TypedLine {
 public:
  void Begin(std::string_view text);
  bool IsTyping() const { return isTyping_; }
  // Once a frame, with the letters for each fixed step; below 0 the whole line is there at once.
  void Update(const Ref<Text>& label, float talkSpeed);
  void End(const Ref<Text>& label);  // shows the rest

 private:
  std::u32string letters_;
  float shown_ = 0;
  bool isTyping_ = false;
};
