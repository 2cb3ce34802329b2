#pragma once
#include "engine/SceneObject.h"

#include <string>

// Where shots leave: it loads their templates once and hands out pooled instances of them, placed at itself.
class FirePoint : public Component {
 public:
  bool useDebugLog = false;
  std::string bulletResourcePath, landMineResourcePath;
  Ref<SceneObject> fireEffect;

  void LoadBulletResource();
  // None until the template has been loaded.
  Ref<SceneObject> GetBulletInstance() const { return GetInstance(bulletResource_); }
  Ref<SceneObject> GetLandMineInstance() const { return GetInstance(landMineResource_); }
  void PlayFireEffect();
  void StopFireEffect() { SetActive(fireEffect, false); }

  static ComponentParts Parts();
  void OnStarted() override { StopFireEffect(); }

 private:
  Ref<SceneObject> GetInstance(const Ref<SceneObject>& resource) const;

  Ref<SceneObject> bulletResource_, landMineResource_;
  bool hasStartedLoadBulletResources_ = false;
};
