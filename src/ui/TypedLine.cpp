/*
 * Reveals a line by counting up the letters shown, while the label holds the whole text from the
 * first update.
 */
#include "ui/TypedLine.h"

#include "base/Utf8.h"
#include "engine/Time.h"

void TypedLine::Begin(std::string_view text) {
  letters_ = Utf8::ToCharacters(text);
  shown_ = 1;
  isTyping_ = true;
}

void TypedLine::Update(const Ref<Text>& label, float talkSpeed) {
  if (!isTyping_) return;
  shown_ += Time().fixedStep * talkSpeed;
  if (talkSpeed < 0 || shown_ >= static_cast<float>(letters_.size())) return End(label);
  SetText(label, Utf8::FromCharacters(letters_));  // at once, so that no word moves to another line
  // typed counts UTF-8 bytes, not letters: two letters of "éa" make 3.
  if (label) label->typed = Utf8::FromCharacters(letters_.substr(0, static_cast<std::size_t>(shown_))).size();
}

void TypedLine::End(const Ref<Text>& label) {
  SetText(label, Utf8::FromCharacters(letters_));
  isTyping_ = false;
}
