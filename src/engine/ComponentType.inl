#pragma once

namespace Engine {

// The component as the interface with that key, or null.
void* CastToInterface(Component* component, const void* key);
// Adds the type to the list and fills in what follows from its base. A second call changes nothing.
void RegisterType(ComponentType& type, const ComponentType* base);
[[noreturn]] void ThrowNotRegistered(std::string_view name);

template <class T>
const ComponentType& RegisteredType() {
  if (componentTypeOf<T>.name.empty()) ThrowNotRegistered(TypeName<T>());
  return componentTypeOf<T>;
}

// Runs one update hook on all components of exactly type T: direct calls, asked again before each.
// Those added meanwhile wait for the next round.
struct UpdateLoop {
  template <class T, class Call>
  static void Run(const std::vector<Component*>& components, std::string_view hook, Call call) {
    for (std::size_t i = 0, count = components.size(); i < count; ++i) {
      Component* component = components[i];
      if (!component->updates_) continue;
      RunHook(*component, hook, [&] { call(static_cast<T*>(component)); });
    }
  }
};

// Fields are found by their offset from the component, so no interface may stand before it.
template <class T>
consteval bool StartsWithComponent() {
  union Place {
    char none = 0;
    T made;
    constexpr Place() {}
    constexpr ~Place() {}
  };
  const Place place;
  return static_cast<const void*>(static_cast<const Component*>(&place.made)) == &place.made;
}

template <class T, class Base = Component, class... Interfaces>
void RegisterComponent() {
  static_assert(std::derived_from<T, Base> && std::derived_from<Base, Component>);
  ComponentType& type = componentTypeOf<T>;
  if (!type.name.empty()) return;
  type.name = TypeName<T>();
  if constexpr (std::is_default_constructible_v<T>) {
    static_assert(StartsWithComponent<T>(), "Name the component first among the bases, then the interfaces.");
    type.make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
  }
  // A hook that T doesn't override has the type of the class that declares it.
  using NoHook = void (Component::*)();
  if constexpr (!std::is_same_v<decltype(&T::Update), NoHook>) {
    type.update = [](const std::vector<Component*>& all) {
      UpdateLoop::Run<T>(all, "Update", [](T* self) { self->T::Update(); });
    };
  }
  if constexpr (!std::is_same_v<decltype(&T::LateUpdate), NoHook>) {
    type.lateUpdate = [](const std::vector<Component*>& all) {
      UpdateLoop::Run<T>(all, "LateUpdate", [](T* self) { self->T::LateUpdate(); });
    };
  }
  if constexpr (!std::is_same_v<decltype(&T::FixedUpdate), NoHook>) {
    type.fixedUpdate = [](const std::vector<Component*>& all) {
      UpdateLoop::Run<T>(all, "FixedUpdate", [](T* self) { self->T::FixedUpdate(); });
    };
  }
  if constexpr (requires { &T::Animate; }) {
    type.animate = [](const std::vector<Component*>& all) {
      UpdateLoop::Run<T>(all, "Animate", [](T* self) { self->T::Animate(); });
    };
  }
  if constexpr (requires { T::Parts(); }) {
    bool inherited = false;
    if constexpr (requires { Base::Parts(); }) inherited = &T::Parts == &Base::Parts;
    if (!inherited) type.parts = T::Parts();
  }
  (type.interfaces.push_back(
       {&interfaceKey<Interfaces>,
        [](Component* self) -> void* { return static_cast<Interfaces*>(static_cast<T*>(self)); }}),
   ...);
  if constexpr (std::is_same_v<Base, Component>) {
    RegisterType(type, nullptr);
  } else {
    RegisterType(type, &RegisteredType<Base>());
  }
}

// Calls a member function with type-erased arguments, when there are as many and of exactly its types.
template <auto Function>
struct OperationCall;

template <class T, class Result, class... Arguments, Result (T::*Function)(Arguments...)>
struct OperationCall<Function> {
  static bool Call(Component& self, std::span<const Value> arguments) {
    return Call(static_cast<T&>(self), arguments, std::index_sequence_for<Arguments...>());
  }

 private:
  template <std::size_t... I>
  static bool Call(T& self, std::span<const Value> arguments, std::index_sequence<I...>) {
    if (arguments.size() != sizeof...(Arguments)) return false;
    if (!(arguments[I].template Is<std::remove_cvref_t<Arguments>>() && ...)) return false;
    (self.*Function)(arguments[I].template As<std::remove_cvref_t<Arguments>>()...);
    return true;
  }
};

#define OPERATION(Owner, name) \
  ::Engine::NamedOperation { #name, &::Engine::OperationCall<&Owner::name>::Call }

}  // namespace Engine
