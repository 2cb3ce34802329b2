#pragma once
#include "engine/Object.h"

#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Engine {

template <class Operation>
inline constexpr char operationKey = 0;

// A function bound to an owner: still called when the owner is merely hidden, and does nothing once it is gone.
// An owner is a component, a scene object, or an object that names its component with TaskOwner().
//
//   Callback<int>(this, &Panel::OnCount)
//   Callback<int>(this, [=](int count) { ... })     equal to others made by the same closure expression
template <class... Arguments>
class Callback {
 public:
  Callback() = default;
  Callback(std::nullptr_t) {}

  template <class Owner, class Base, class Result, class... Parameters>
  Callback(Owner* owner, Result (Base::*operation)(Parameters...))
      : owner_(OwnerOf(owner)),
        self_(owner),
        kind_(&operationKey<decltype(operation)>),
        function_(std::make_shared<Function>(
            [owner, operation](Arguments... arguments) { (owner->*operation)(arguments...); })) {
    std::memcpy(operation_.data(), &operation, sizeof operation);
  }

  template <class Owner, class Closure>
    requires std::invocable<Closure&, Arguments...>
  Callback(Owner* owner, Closure closure)
      : owner_(OwnerOf(owner)),
        self_(owner),
        kind_(&operationKey<Closure>),
        function_(std::make_shared<Function>(std::move(closure))) {}

  template <class Owner, class Operation>
  Callback(const Ref<Owner>& owner, Operation operation) : Callback(owner.Get(), std::move(operation)) {}

  // Whether there is anything to call.
  explicit operator bool() const { return function_ && owner_; }

  void operator()(Arguments... arguments) const {
    if (!owner_) return;
    const auto function = function_;  // it may replace this callback while it runs
    if (function) (*function)(arguments...);
  }

  // The same owner and operation.
  friend bool operator==(const Callback& a, const Callback& b) {
    return a.owner_.Id() == b.owner_.Id() && a.self_ == b.self_ && a.kind_ == b.kind_ && a.operation_ == b.operation_;
  }

 private:
  using Function = std::function<void(Arguments...)>;

  template <class Owner>
  static Ref<Object> OwnerOf(Owner* owner) {
    if constexpr (std::derived_from<Owner, Object>) {
      return owner ? Ref<Object>(owner) : nullptr;
    } else {
      return owner->TaskOwner();
    }
  }

  Ref<Object> owner_;
  const void* self_ = nullptr;
  const void* kind_ = nullptr;
  std::array<std::uintptr_t, 2> operation_{};
  std::shared_ptr<const Function> function_;
};

// Calls its listeners in the order of adding: first those bound in a template, then those added by code.
// One added meanwhile waits for the next time, one removed meanwhile is still called. An exception ends the event
// there and reaches whoever raised it.
template <class... Arguments>
class Event {
 public:
  using Listener = Callback<Arguments...>;

  void Bind(Listener listener) {
    auto& listeners = Change();
    listeners.insert(listeners.begin() + bound_++, std::move(listener));
  }
  void Add(Listener listener) { Change().push_back(std::move(listener)); }

  // Takes away the last one that code added with the same owner and operation.
  void Remove(const Listener& listener) {
    auto& listeners = Change();
    for (auto i = std::ssize(listeners) - 1; i >= bound_; --i) {
      if (listeners[static_cast<std::size_t>(i)] != listener) continue;
      listeners.erase(listeners.begin() + i);
      return;
    }
  }
  // Takes away all that code added.
  void RemoveAll() { Change().resize(static_cast<std::size_t>(bound_)); }

  bool IsEmpty() const { return !listeners_ || listeners_->empty(); }

  void operator()(Arguments... arguments) const {
    const auto listeners = listeners_;
    if (!listeners) return;
    for (const Listener& listener : *listeners) listener(arguments...);
  }

 private:
  using Listeners = std::vector<Listener>;

  // A list that is being called stays as it is; the change goes into a copy.
  Listeners& Change() {
    if (!listeners_) {
      listeners_ = std::make_shared<Listeners>();
    } else if (listeners_.use_count() > 1) {
      listeners_ = std::make_shared<Listeners>(*listeners_);
    }
    return *listeners_;
  }

  std::shared_ptr<Listeners> listeners_;
  std::ptrdiff_t bound_ = 0;
};

}  // namespace Engine
