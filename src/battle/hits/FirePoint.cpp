/*
 * Loads the two shot templates of a fire point through background coroutines and places pooled
 * instances of them at the point's own position and rotation.
 */
#include "battle/hits/FirePoint.h"

#include "battle/hits/Bodies.h"
#include "core/Global.h"
#include "core/LogManager.h"

ComponentParts FirePoint::Parts() {
  static constexpr Member fields[] =
      MEMBERS(FirePoint, useDebugLog, bulletResourcePath, landMineResourcePath, fireEffect);
  return {.fields = fields};
}

void FirePoint::LoadBulletResource() {
  if (useDebugLog) {
    Global::LogManager()->AddLog(
        LOG_TYPE::CHARACTER,
        fmt::format(R"(FirePoint[ {} ].LoadBulletResource( bulletResourcePath: "{}", landMineResourcePath: "{}" ))",
                    Host()->Name(), bulletResourcePath, landMineResourcePath));
  }
  // The flag is read and set in one step, so repeated calls, as when several launchers share a
  // point, start the two loads only once.
  if (std::exchange(hasStartedLoadBulletResources_, true)) return;
  Global::StartCoroutine(LoadPooled(*this, bulletResource_, bulletResourcePath));
  Global::StartCoroutine(LoadPooled(*this, landMineResource_, landMineResourcePath));
}

Ref<SceneObject> FirePoint::GetInstance(const Ref<SceneObject>& resource) const {
  return GetPooled(resource, Host()->Position(), Host()->Rotation());
}

void FirePoint::PlayFireEffect() { PlayEffect(fireEffect); }
