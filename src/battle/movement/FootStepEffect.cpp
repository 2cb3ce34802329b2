/*
 * Loads a step's effect and sound templates through coroutines and later places instances of them;
 * Create makes nothing until the template has arrived.
 */
#include "battle/movement/FootStepEffect.h"

#include "core/Global.h"
#include "core/RecycleManager.h"
#include "core/ResourceManager.h"

static constexpr Member members[] =
    MEMBERS(FootStepEffect, effectResourcePath, soundResourcePath, isPersistentParent, parentTransform, localPosition,
            localRotation, localScale, attackTriggerName);
constinit const Type FootStepEffect::type = StructType<FootStepEffect>(members);

void FootStepEffect::Preload(const Ref<Component>& owner) {
  const auto load = [&](const std::string& path, Ref<SceneObject>& resource) {
    if (path.empty() || resource) return;
    // This writes into a field of this object after Preload has returned, so the object must stay
    // at its address until the load is over.
    const auto store = [&resource](const Ref<SceneObject>& loaded) { resource = loaded; };
    Global::StartCoroutine(Global::ResourceManager()->LoadAssetAsync<SceneObject>(path, {owner, store}, false));
  };
  load(effectResourcePath, effectResource);
  load(soundResourcePath, soundResource);
}

// What doesn't stay with the bone lies where the bone was at that moment.
void FootStepEffect::Create(const Ref<SceneObject>& resource, const Ref<SceneObject>& baseTransform) const {
  if (!resource) return;
  // One of the two must be set, because place gives the world pose below.
  const Ref<SceneObject>& place = parentTransform ? parentTransform : baseTransform;
  const Quaternion turn = FromEuler(localRotation);
  const Ref<SceneObject> made = Global::RecycleManager()->GetInstance(
      resource, place->ToWorld(localPosition), place->Rotation() * turn, isPersistentParent ? place : nullptr);
  if (!made) return;
  if (isPersistentParent) {
    // The instance was asked for with a world pose; as a child it gets the exact local one.
    made->SetLocalPosition(localPosition);
    made->SetLocalRotation(turn);
  }
  made->SetLocalScale(localScale);
}
