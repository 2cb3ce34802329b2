/*
 * Loads effect and bullet templates into their users' fields and hands out, takes back and
 * restarts the instances made from them.
 */
#include "battle/hits/Bodies.h"

#include "core/Global.h"
#include "core/RecycleManager.h"
#include "core/ResourceManager.h"

static Task Nothing() { co_return; }

Task LoadPooled(Component& user, Ref<SceneObject>& into, const std::string& path) {
  if (into || path.empty()) return Nothing();
  // The field is written when the load completes, so the reference must stay valid until then.
  const auto store = [&into](const Ref<SceneObject>& resource) {
    into = resource;
    if (resource) Global::RecycleManager()->Preload(resource);
  };
  return Global::ResourceManager()->LoadAssetAsync<SceneObject>(path, {&user, store}, false);
}

Ref<SceneObject> GetPooled(const Ref<SceneObject>& resource, const Vector3& position, const Quaternion& rotation) {
  return resource ? Global::RecycleManager()->GetInstance(resource, position, rotation) : nullptr;
}

void ReturnPooled(const Ref<SceneObject>& object) {
  if (!object) return;
  // The pool component decides what becomes of its object; only objects without one are destroyed
  // here.
  if (const auto pooled = object->Get<RecycleObject>()) return pooled->Destroy();
  Destroy(object);
}

void PlayEffect(const Ref<SceneObject>& effect) {
  // Switching off first makes an effect that is already showing start again.
  SetActive(effect, false);
  SetActive(effect, true);
}
