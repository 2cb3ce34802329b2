/*
 * Fetches assets from the built-in set or through the asset bundle manager, and turns templates
 * into instances that start switched off. The typed templates of the class end in the untyped Load
 * and LoadAsync here and convert what comes back. A scene change is reported after the load and a
 * further wait for the end of the frame, progress first and completion second.
 */
#include "core/ResourceManager.h"

#include "core/AssetBundleManager.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "engine/Template.h"

Ref<Object> ResourceManager::Load(std::string_view path, bool isResourceLoad) {
  if (path.empty()) return nullptr;
  return isResourceLoad ? FindBuiltIn(path) : Global::AssetBundleManager()->LoadAsset(path);
}

Task ResourceManager::LoadAsync(std::string path, Callback<const Ref<Object>&> action, bool isResourceLoad) {
  if (path.empty()) co_return;
  if (!isResourceLoad) {
    co_await Global::AssetBundleManager()->LoadAssetAsync(std::move(path), std::move(action));
    co_return;
  }
  // A built-in asset is found at once, so this wait is what moves the callback to a later frame.
  co_await NextFrame();
  action(FindBuiltIn(path));
}

Ref<SceneObject> ResourceManager::MakeInstance(const Ref<SceneObject>& resourceObject, bool useRecycleManager) {
  const Ref<SceneObject> instance =
      useRecycleManager ? Global::RecycleManager()->GetInstance(resourceObject) : ::Instantiate(resourceObject);
  SetActive(instance, false);
  return instance;
}

Task ResourceManager::LoadSceneAsync(std::string LevelName) {
  co_await std::make_shared<SceneLoad>(std::move(LevelName));
  co_await EndOfFrame();
  OnLoadingProgressCallBack(1);
  OnSceneLoadingCompleteCallBack();
}

void ResourceManager::Destroy(const Ref<SceneObject>& character, std::string_view resourcePath) {
  ::Destroy(character);
  Global::AssetBundleManager()->UnLoadBundleByPath(resourcePath);
}
