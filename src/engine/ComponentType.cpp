/*
 * Keeps the registry of component types and looks things up in it by name or interface key.
 * RegisterType works out a type's place in the hierarchy and appends it to the one shared list.
 * Lookups of fields, operations and interfaces climb from a type through its bases. A base must be
 * registered before what derives from it, since its depth and line are copied.
 */
#include "engine/ComponentType.h"

#include <algorithm>
#include <fmt/format.h>

namespace Engine {

namespace {

std::vector<const ComponentType*>& Types() {
  static std::vector<const ComponentType*> types;
  return types;
}

// Starts at the type itself and climbs, so a part of a derived type hides one of the same name in
// a base.
template <class Part>
const Part* FindPart(const ComponentType& type, std::span<const Part> ComponentParts::* list, std::string_view name) {
  for (const ComponentType* owner = &type; owner; owner = owner->base) {
    for (const Part& part : owner->parts.*list) {
      if (part.name == name) return &part;
    }
  }
  return nullptr;
}

}  // namespace

void RegisterType(ComponentType& type, const ComponentType* base) {
  type.base = base;
  // Place 0 of the line is Component, so a type without a base gets depth 1 and one derived from
  // that depth 2. With ten places, 9 is the last depth that fits.
  type.depth = base ? base->depth + 1 : 1;
  if (type.depth >= type.line.size()) {
    throw std::logic_error(fmt::format("{} has too many bases: enlarge ComponentType::line.", type.name));
  }
  if (base) type.line = base->line;
  type.line[0] = &componentTypeOf<Component>;
  type.line[type.depth] = &type;
  type.number = static_cast<std::uint32_t>(Types().size());
  Types().push_back(&type);
}

void ThrowNotRegistered(std::string_view name) {
  throw std::logic_error(fmt::format("{} is no registered component: name it in its folder's list of types.", name));
}

const ComponentType* FindComponentType(std::string_view name) {
  const auto found = std::ranges::find(Types(), name, &ComponentType::name);
  return found == Types().end() ? nullptr : *found;
}

const std::vector<const ComponentType*>& AllComponentTypes() { return Types(); }

const NamedOperation* FindNamedOperation(const ComponentType& type, std::string_view name) {
  return FindPart(type, &ComponentParts::operations, name);
}

const Member* FindField(const ComponentType& type, std::string_view name) {
  return FindPart(type, &ComponentParts::fields, name);
}

bool CallOperation(const Ref<Component>& component, std::string_view name, std::span<const Value> arguments) {
  Component* self = component.Get();
  const NamedOperation* operation = self ? FindNamedOperation(self->Type(), name) : nullptr;
  return operation && operation->call(*self, arguments);
}

void* CastToInterface(Component* component, const void* key) {
  for (const ComponentType* type = &component->Type(); type; type = type->base) {
    for (const ComponentType::Interface& interface : type->interfaces) {
      if (interface.key == key) return interface.cast(component);
    }
  }
  return nullptr;
}

}  // namespace Engine
