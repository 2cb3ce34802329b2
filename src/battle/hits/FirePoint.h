#pragma once
#include "engine/SceneObject.h"
#include "engine/Task.h"

#include <string>

// Where shots leave: it loads their template once and hands out pooled instances of it, placed at itself.
class FirePoint : public Component {
 public:
  std::string bulletResourcePath;

  void LoadBulletResource();
  Ref<SceneObject> GetBulletInstance() const;  // none until the template has been loaded

  static ComponentParts Parts();

 private:
  Ref<SceneObject> bulletResource_;
  bool hasStartedLoadBulletResources_ = false;
};
