#pragma once
#include "engine/SceneObject.h"

#include <string>
#include <string_view>
#include <vector>

// Look-ups that add what they don't find, and ways to hang objects under others. Only active objects are searched
// unless a form says otherwise.
namespace Pattern {

enum class IfNotExist { AddNew = 0, ReturnNull = 1 };

struct ComponentFactory {
  template <class T>
  static Ref<T> GetComponent(const Ref<SceneObject>& sceneObject, IfNotExist ifNotExist) {
    if (!sceneObject) return nullptr;
    return ifNotExist == IfNotExist::AddNew ? sceneObject->GetOrAdd<T>() : sceneObject->Get<T>();
  }

  template <class T>
  static Ref<T> AddComponent(const Ref<SceneObject>& sceneObject) {
    return sceneObject->Add<T>();
  }

  template <class T>
  static Ref<T> GetChildComponent(const Ref<SceneObject>& parent, IfNotExist ifNotExist) {
    const std::vector<Ref<T>> found = GetChildComponents<T>(parent, ifNotExist);
    return found.empty() ? nullptr : found[0];
  }

  template <class T>
  static std::vector<Ref<T>> GetChildComponents(const Ref<SceneObject>& parent, IfNotExist ifNotExist) {
    return GetChildComponents<T>(parent, false, ifNotExist);
  }

  template <class T>
  static std::vector<Ref<T>> GetChildComponents(const Ref<SceneObject>& parent, bool includeInactive,
                                                IfNotExist ifNotExist) {
    if (!parent) return {};
    std::vector<Ref<T>> found;
    if (includeInactive || parent->IsActiveInScene()) {
      found = parent->GetAllBelow<T>(includeInactive ? Visit::All : Visit::Active);
    }
    if (found.empty() && ifNotExist == IfNotExist::AddNew) found.push_back(AddChildComponent<T>(parent));
    return found;
  }

  // A new object named after T, which it holds.
  template <class T>
  static Ref<T> AddChildComponent(const Ref<SceneObject>& parent) {
    const Ref<SceneObject> child = SceneObject::Create(std::string(TypeName<T>()), parent);
    if (parent) child->SetRotation({});  // the world's directions, whatever the parent's are
    return child->Add<T>();
  }
};

struct SceneObjectFactory {
  static std::vector<Ref<SceneObject>> GetRootSceneObject() { return RootObjects(); }
  static Ref<SceneObject> FindRootSceneObject(std::string_view tag);
  static Ref<SceneObject> FindChildSceneObject(const Ref<SceneObject>& fromSceneObject, std::string_view withName);
  // In visiting order, each once for every equal name.
  static std::vector<Ref<SceneObject>> FindChildSceneObjects(const Ref<SceneObject>& fromSceneObject,
                                                             const std::vector<std::string>& withNames);

  // Under the parent at its origin, unturned and unstretched, on the parent's layer.
  static Ref<SceneObject> AddChild(const Ref<SceneObject>& fromParent, const Ref<SceneObject>& fromChild);
  template <class T>
  static Ref<T> AddChild(const Ref<SceneObject>& fromParent, const Ref<SceneObject>& fromChild) {
    const Ref<SceneObject> child = AddChild(fromParent, fromChild);
    return child ? child->Get<T>() : nullptr;
  }

  // With `isChildren` also for everything below it, inactive objects included.
  static void SetLayer(const Ref<SceneObject>& fromSceneObject, int layerNumber, bool isChildren);
};

}  // namespace Pattern

struct SceneObjectUtil {
  static Ref<SceneObject> FindChildSceneObject(const Ref<SceneObject>& sceneObject, std::string_view name) {
    return Pattern::SceneObjectFactory::FindChildSceneObject(sceneObject, name);
  }
  // For the object and every active one below it.
  static void PropagateLayer(const Ref<SceneObject>& sceneObject, int layerID);
  template <class T>
  static std::vector<Ref<T>> GetAllChildComponents(const Ref<SceneObject>& sceneObject) {
    return Pattern::ComponentFactory::GetChildComponents<T>(sceneObject, Pattern::IfNotExist::ReturnNull);
  }
};
