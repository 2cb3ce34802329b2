#include "battle/hits/FirePoint.h"

#include "core/Global.h"
#include "core/RecycleManager.h"
#include "core/ResourceManager.h"

ComponentParts FirePoint::Parts() {
  static constexpr Member fields[] = {MEMBER(FirePoint, bulletResourcePath)};
  return {.fields = fields};
}

void FirePoint::LoadBulletResource() {
  if (std::exchange(hasStartedLoadBulletResources_, true)) return;
  const auto store = [this](const Ref<SceneObject>& resource) {
    bulletResource_ = resource;
    if (resource) Global::RecycleManager()->Preload(resource);
  };
  Global::StartCoroutine(
      Global::ResourceManager()->LoadAssetAsync<SceneObject>(bulletResourcePath, {this, store}, false));
}

Ref<SceneObject> FirePoint::GetBulletInstance() const {
  if (!bulletResource_) return nullptr;
  return Global::RecycleManager()->GetInstance(bulletResource_, Host()->Position(), Host()->Rotation());
}
