/*
 * Queues messages from the native side under a lock until Deliver hands each to the receiver
 * registered for its object and method, while calls the other way throw by default.
 */
#include "engine/NativeBridge.h"

#include "engine/Log.h"

#include <fmt/format.h>

namespace Engine {

NativeValue NativeBridge::Refuse(const NativeCall& call) {
  throw std::runtime_error(fmt::format("{}.{} can only be called on a phone.", call.className, call.method));
}

void NativeBridge::Receive(std::string object, std::string method, Callback<const std::string&> receiver) {
  // A second receiver for the same address replaces the first.
  receivers_.insert_or_assign({std::move(object), std::move(method)}, std::move(receiver));
}

void NativeBridge::Send(std::string object, std::string method, std::string text) {
  const std::scoped_lock lock(mutex_);
  messages_.push_back({{std::move(object), std::move(method)}, std::move(text)});
}

void NativeBridge::Deliver() {
  decltype(messages_) messages;
  {
    const std::scoped_lock lock(mutex_);
    // Receivers run without the lock, so one may call Send; that message waits for the next
    // Deliver.
    messages.swap(messages_);
  }
  for (const auto& [address, text] : messages) {
    const auto receiver = receivers_.find(address);
    try {
      // A message that nobody registered for is dropped silently.
      if (receiver != receivers_.end()) receiver->second(text);
    } catch (const std::exception& error) {
      LogError(fmt::format("A message to {}.{} failed: {}", address.first, address.second, error.what()));
    }
  }
}

}  // namespace Engine
