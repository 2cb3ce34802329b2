#pragma once
#include "core/Global.h"
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "engine/Task.h"
#include "engine/assets/Asset.h"

class ResourceManagerSetting : public ManagerSetting {};

// Loads assets and scenes by path. `isResourceLoad` chooses where assets come from: what is part of the program, or the
// downloaded content. A load calls back once, with none where there is no such asset of that type; for an empty path it
// doesn't call back.
class ResourceManager : public GlobalManager<ResourceManagerSetting> {
 public:
  Event<float> OnLoadingProgressCallBack;  // 1 when a scene has taken over
  Event<> OnSceneLoadingCompleteCallBack;  // after that

  template <class T = Object>
  Ref<T> LoadAsset(std::string_view Resourcepath, bool isResourceLoad) {
    return AssetAs<T>(Load(Resourcepath, isResourceLoad));
  }
  template <class T>
  Task LoadAssetAsync(std::string Resourcepath, Callback<const Ref<T>&> action, bool isResourceLoad) {
    const auto pass = [action](const Ref<Object>& asset) { action(AssetAs<T>(asset)); };
    return LoadAsync(std::move(Resourcepath), {this, pass}, isResourceLoad);
  }

  // A new or pooled instance of a template, switched off, is handed over as its component of type T.
  template <class T>
  void Instantiate(std::string_view resourcePath, const Callback<const Ref<T>&>& action, bool useRecycleManager) {
    DoAction<T>(LoadAsset<SceneObject>(resourcePath, true), action, useRecycleManager);
  }
  template <class T>
  Task InstantiateAsync(std::string resourcePath, Callback<const Ref<T>&> action, bool useRecycleManager) {
    const auto pass = [this, action, useRecycleManager](const Ref<Object>& asset) {
      DoAction<T>(AssetAs<SceneObject>(asset), action, useRecycleManager);
    };
    return LoadAsync(std::move(resourcePath), {this, pass}, false);
  }
  template <class T>
  void DoAction(const Ref<SceneObject>& resourceObject, const Callback<const Ref<T>&>& action, bool useRecycleManager) {
    const Ref<SceneObject> instance = MakeInstance(resourceObject, useRecycleManager);
    if constexpr (std::same_as<T, SceneObject>) {
      action(instance);
    } else {
      action(instance ? instance->Get<T>() : nullptr);
    }
  }

  // To be run by a task whose owner survives the change.
  Task LoadSceneAsync(std::string LevelName);

  // With the bundle of its template.
  void Destroy(const Ref<SceneObject>& character, std::string_view resourcePath);

 private:
  static Ref<Object> Load(std::string_view path, bool isResourceLoad);
  Task LoadAsync(std::string path, Callback<const Ref<Object>&> action, bool isResourceLoad);
  static Ref<SceneObject> MakeInstance(const Ref<SceneObject>& resourceObject, bool useRecycleManager);
};

// For routines: `const Ref<SceneObject> plane = co_await Load<SceneObject>("environment/ShadowPlane", this);`
template <class T, class Owner>
Engine::Wanted<Ref<T>> Load(std::string path, const Owner& owner, bool isResourceLoad = false) {
  return Engine::Want<Ref<T>>(owner, [&](auto give) {
    return Global::ResourceManager()->LoadAssetAsync<T>(std::move(path), std::move(give), isResourceLoad);
  });
}
