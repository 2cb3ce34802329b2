#pragma once
#include "battle/level/BattleWidgets.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

// The shots that are left in the magazine of the player's weapon, and how far it is loaded again.
class ReloadWidget : public Component, public ReloadDisplay {
 public:
  // From its layout.
  Ref<SceneObject> reloadUI;  // shown while it reloads
  Ref<Text> bulletCount;
  Ref<Image> reloadImage;

  int maxBulletCount = 0;
  float duration = 0;  // seconds

  void Initialize();
  void UpdateBulletCount(int count) override;
  void ActiveReload() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  bool isReloading_ = false;
};
