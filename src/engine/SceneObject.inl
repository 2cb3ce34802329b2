#pragma once

namespace Engine {

template <class T>
void* MatchOf(Component* component) {
  static_assert(sizeof(T) > 0, "Include the header of the type that you look for.");
  if constexpr (std::derived_from<T, Component>) {
    return component->Type().Is(componentTypeOf<T>) ? static_cast<T*>(component) : nullptr;
  } else {
    return CastToInterface(component, &interfaceKey<T>);
  }
}

template <class T>
Ref<T> RefTo(Component* component, void* as) {
  return as ? Ref<T>(static_cast<T*>(as), component) : nullptr;
}

// The component as the subclass or interface that it may be, or none.
template <class T>
Ref<T> CastTo(const Ref<Component>& component) {
  Component* target = component.Get();
  return target ? RefTo<T>(target, MatchOf<T>(target)) : nullptr;
}

template <class T>
std::vector<Ref<T>> RefsTo(const std::vector<std::pair<Component*, void*>>& found) {
  std::vector<Ref<T>> refs;
  refs.reserve(found.size());
  for (const auto& [component, as] : found) refs.push_back(RefTo<T>(component, as));
  return refs;
}

// How the fields of a component that refer to objects or components are read and set without knowing T.
struct ReferenceRules {
  template <class T>
  static ObjectId Get(const void* reference) {
    return static_cast<const Ref<T>*>(reference)->Id();
  }
  // The object itself, or the component on it that fits; false when there is none.
  template <class T>
  static bool Set(void* reference, const Ref<SceneObject>& object) {
    Ref<T>& target = *static_cast<Ref<T>*>(reference);
    if constexpr (std::same_as<T, SceneObject>) {
      target = object;
    } else if constexpr (!std::derived_from<T, Asset>) {
      target = object ? object->Get<T>() : nullptr;
    }
    return static_cast<bool>(target);
  }
  template <class T>
  static bool SetAsset(void* reference, const Ref<Object>& asset) {
    return static_cast<bool>(*static_cast<Ref<T>*>(reference) = AssetAs<T>(asset));
  }
  template <class T>
  static void SetComponent(void* reference, Component* component) {
    if constexpr (!std::same_as<T, SceneObject> && !std::derived_from<T, Asset>) {
      *static_cast<Ref<T>*>(reference) = RefTo<T>(component, MatchOf<T>(component));
    }
  }
};

template <class T>
Ref<T> SceneObject::Get() const {
  void* as = nullptr;
  Component* found = First(&MatchOf<T>, &as);
  return RefTo<T>(found, as);
}

template <class T>
std::vector<Ref<T>> SceneObject::GetAll() const {
  std::vector<std::pair<Component*, void*>> found;
  Collect(&MatchOf<T>, found);
  return RefsTo<T>(found);
}

template <class T>
Ref<T> SceneObject::GetBelow(Visit visit) const {
  void* as = nullptr;
  Component* found = FirstBelow(&MatchOf<T>, visit, &as);
  return RefTo<T>(found, as);
}

template <class T>
std::vector<Ref<T>> SceneObject::GetAllBelow(Visit visit) const {
  std::vector<std::pair<Component*, void*>> found;
  CollectBelow(&MatchOf<T>, visit, found);
  return RefsTo<T>(found);
}

template <class T>
Ref<T> SceneObject::GetAbove() const {
  for (Ref<SceneObject> object(const_cast<SceneObject*>(this)); object; object = object->Parent()) {
    if (Ref<T> found = object->Get<T>()) return found;
  }
  return nullptr;
}

template <class T>
Ref<T> SceneObject::Add() {
  Component* added = Add(RegisteredType<T>()).Get();
  return added ? Ref<T>(static_cast<T*>(added)) : nullptr;
}

template <class T>
Ref<T> SceneObject::GetOrAdd() {
  const Ref<T> found = Get<T>();
  return found ? found : Add<T>();
}

std::vector<std::pair<Component*, void*>> FindComponentsInScenes(Match match, bool firstOnly);

template <class T>
Ref<T> FindInScenes() {
  const auto found = FindComponentsInScenes(&MatchOf<T>, true);
  return found.empty() ? nullptr : RefTo<T>(found[0].first, found[0].second);
}

template <class T>
std::vector<Ref<T>> FindAllInScenes() {
  return RefsTo<T>(FindComponentsInScenes(&MatchOf<T>, false));
}

}  // namespace Engine

struct ReferenceAccess {
  Engine::ObjectId (*get)(const void* reference);
  bool (*set)(void* reference, const Engine::Ref<Engine::SceneObject>& object);
  void (*setComponent)(void* reference, Engine::Component* component);
  bool (*setAsset)(void* reference, const Engine::Ref<Engine::Object>& asset);  // none for objects and components
};

template <class T>
struct TypeFor<Engine::Ref<T>> {
  static constexpr auto FindAssetSetter() -> bool (*)(void*, const Engine::Ref<Engine::Object>&) {
    if constexpr (std::derived_from<T, Engine::Asset>) return &Engine::ReferenceRules::SetAsset<T>;
    return nullptr;
  }
  static constexpr ReferenceAccess access{&Engine::ReferenceRules::Get<T>, &Engine::ReferenceRules::Set<T>,
                                          &Engine::ReferenceRules::SetComponent<T>, FindAssetSetter()};
  static constexpr Type type{
      .name = TypeName<T>(), .kind = Kind::Reference, .size = sizeof(Engine::Ref<T>), .reference = &access};
};
