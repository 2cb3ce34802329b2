#pragma once

namespace Engine {

template <class T>
void* MatchOf(Component* component) {
  if constexpr (std::derived_from<T, Component>) {
    return component->Type().Is(componentTypeOf<T>) ? static_cast<T*>(component) : nullptr;
  } else {
    return CastToInterface(component, &interfaceKey<T>);
  }
}

template <class T>
Ref<T> RefTo(Component* component, void* as) {
  return component ? Ref<T>(static_cast<T*>(as), component) : nullptr;
}

template <class T>
std::vector<Ref<T>> RefsTo(const std::vector<std::pair<Component*, void*>>& found) {
  std::vector<Ref<T>> refs;
  refs.reserve(found.size());
  for (const auto& [component, as] : found) refs.push_back(RefTo<T>(component, as));
  return refs;
}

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
