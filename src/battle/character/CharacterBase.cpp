/*
 * Keeps the two-way link between a character and its handlers. The list on one side and
 * connectedTo_ on the other change together, and whichever side is destroyed first removes itself
 * from the other, so no pointer is left dangling.
 */
#include "battle/character/CharacterBase.h"

#include <algorithm>

CharacterHanlder::~CharacterHanlder() {
  if (connectedTo_) std::erase(connectedTo_->handlers_, this);
}

CharacterBase::~CharacterBase() {
  for (CharacterHanlder* handler : handlers_) handler->connectedTo_ = nullptr;
}

ComponentParts CharacterBase::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterBase, useDebugLog, characterTableIDX, displayName);
  return {fields};
}

void CharacterBase::ConnectHandler(CharacterHanlder& handler) {
  if (handler.connectedTo_ == this) return;
  // A handler has one character at a time, so it leaves the old one, and hears of it, before it
  // joins this one.
  if (handler.connectedTo_) handler.connectedTo_->DisconnectHandler(handler);
  handlers_.push_back(&handler);
  handler.connectedTo_ = this;
  handler.OnConnectHandler(*this);
}

void CharacterBase::DisconnectHandler(CharacterHanlder& handler) {
  if (handler.connectedTo_ != this) return;
  std::erase(handlers_, &handler);
  handler.connectedTo_ = nullptr;
  handler.OnDisconnectHandler();
}

void CharacterBase::AllDisconnectHandler() {
  while (!handlers_.empty()) DisconnectHandler(*handlers_.front());
}
