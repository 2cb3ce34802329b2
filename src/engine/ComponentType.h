#pragma once
#include "base/Members.h"
#include "base/Value.h"
#include "engine/Component.h"

#include <array>
#include <initializer_list>
#include <memory>
#include <vector>

// What the engine knows of a component type: its name, base, fields and the operations that may be called by name.
// Whatever names code as text goes through this: templates, animation events, tables, hub events, delayed calls.
// Each folder registers its types in one list (`RegisterCoreTypes`); a type that isn't there can't be added.
//
//   class Spinner : public Component {
//    public:
//     float speed = 90;
//     void Reverse();
//     void Update() override;
//     static ComponentParts Parts();    // only where it has fields or operations for others
//   };
//
//   ComponentParts Spinner::Parts() {
//     static constexpr Member fields[] = MEMBERS(Spinner, speed);
//     static constexpr NamedOperation operations[] = {OPERATION(Spinner, Reverse)};
//     return {fields, operations};
//   }
//
//   RegisterComponent<Spinner>();                    // or <Spinner, Base>, or <Spinner, Base, Interface...>
namespace Engine {

// `call` is false when the arguments aren't of the operation's exact types.
struct NamedOperation {
  std::string_view name;
  bool (*call)(Component& self, std::span<const Value> arguments);
};

struct ComponentParts {
  std::span<const Member> fields = {};
  std::span<const NamedOperation> operations = {};
};

using UpdateAll = void (*)(const std::vector<Component*>& components);

struct ComponentType {
  struct Interface {
    const void* key;
    void* (*cast)(Component* self);
  };

  std::string_view name;
  const ComponentType* base = nullptr;
  std::unique_ptr<Component> (*make)() = nullptr;  // none for a base that is never made itself
  ComponentParts parts;                            // its own, without the base's
  std::vector<Interface> interfaces;               // its own, without the base's
  UpdateAll update = nullptr, lateUpdate = nullptr, fixedUpdate = nullptr, animate = nullptr;
  std::uint32_t number = 0;  // by order of registration
  std::uint32_t depth = 0;
  std::array<const ComponentType*, 10> line{};  // from Component down to this type

  bool Is(const ComponentType& other) const { return line[other.depth] == &other; }
};

// The type of T, or a type without a name while T isn't registered.
template <class T>
inline ComponentType componentTypeOf;

template <class T>
inline constexpr char interfaceKey = 0;

// None for a name that isn't registered.
const ComponentType* FindComponentType(std::string_view name);
const std::vector<const ComponentType*>& AllComponentTypes();
// Also finds those of the base types.
const NamedOperation* FindNamedOperation(const ComponentType& type, std::string_view name);
const Member* FindField(const ComponentType& type, std::string_view name);

// Calls an operation by name. False when there is none of that name, or not for these arguments.
bool CallOperation(const Ref<Component>& component, std::string_view name, std::span<const Value> arguments = {});

}  // namespace Engine

#include "engine/ComponentType.inl"
