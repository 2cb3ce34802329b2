#pragma once
#include "base/TypeName.h"
#include "engine/Forward.h"

#include <atomic>
#include <concepts>
#include <cstdint>
#include <functional>
#include <stdexcept>

namespace Engine {

// Names one object for ever: no other object of this run has or will have it. 0 is no object.
using ObjectId = std::uint64_t;

// Raised by `ref->` on none. The error log adds whose hook or task it was.
struct NoTarget : std::logic_error {
  explicit NoTarget(std::string_view type);
};

// Which generation lives in each place for objects. An object exists while its place holds its generation,
// so a check is one load and one comparison; other threads may ask too.
inline constexpr std::uint32_t kObjectPlaces = 1u << 22;
extern std::atomic<std::uint32_t> livingGenerations[kObjectPlaces];

// Base of all that a Ref can lead to: scene objects, components and assets.
class Object {
 public:
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  ObjectId Id() const { return ObjectId{generation_} << 32 | place_; }
  bool Exists() const { return livingGenerations[place_].load(std::memory_order_relaxed) == generation_; }

 protected:
  Object();
  virtual ~Object();

  // To everybody else the object is gone from now on, or back for the length of its last hooks.
  void SetExists(bool exists);

 private:
  friend class World;
  template <class T>
  friend class Ref;

  std::uint32_t place_;
  std::uint32_t generation_;
};

// The only way to keep an object, component or asset: reads as none once its target is gone, for ever.
// A `T*` got from it is good for the length of a call, never over a wait.
template <class T>
class Ref {
 public:
  constexpr Ref() = default;
  constexpr Ref(std::nullptr_t) {}
  // A template, so that copies of a Ref don't ask what T is where it is only declared.
  template <class U>
    requires(std::convertible_to<U*, T*> && std::derived_from<T, Object>)
  Ref(U* target) : Ref(static_cast<T*>(target), static_cast<T*>(target)) {}
  template <class U>
    requires(!std::same_as<T, U> && std::convertible_to<U*, T*>)
  Ref(const Ref<U>& other) : target_(other.target_), place_(other.place_), generation_(other.generation_) {}

  // For an interface: `target` is the part of `object` that implements it.
  Ref(T* target, const Object* object)
      : target_(target), place_(object ? object->place_ : 0), generation_(object ? object->generation_ : kNone) {}

  explicit operator bool() const { return livingGenerations[place_].load(std::memory_order_relaxed) == generation_; }
  T* Get() const { return *this ? target_ : nullptr; }
  T* operator->() const {
    if (!*this) [[unlikely]]
      ThrowNone();
    return target_;
  }
  T& operator*() const { return *operator->(); }

  // The target's number, also after its end; 0 for a reference that never had one. The key for maps.
  ObjectId Id() const { return generation_ == kNone ? 0 : ObjectId{generation_} << 32 | place_; }

  template <class U>
  friend bool operator==(const Ref& a, const Ref<U>& b) {
    const bool exists = static_cast<bool>(a);
    return exists == static_cast<bool>(b) && (!exists || a.Id() == b.Id());
  }
  friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

 private:
  template <class U>
  friend class Ref;

  // Place 0 never holds an object and stays at generation 0.
  static constexpr std::uint32_t kNone = 1;

  [[noreturn]] static void ThrowNone() { throw NoTarget(TypeName<T>()); }

  T* target_ = nullptr;
  std::uint32_t place_ = 0;
  std::uint32_t generation_ = kNone;
};

template <class U>
Ref(U* target) -> Ref<U>;

}  // namespace Engine
