#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

// Hides characters of a battle while its object is active, and shows them all afterwards, whoever hid them.
class HideIngameCharacters : public Component {
 public:
  bool hideEnemyBoss = false, hideEnemyCompanions = false, hideEnemySummons = false;
  bool hidePlayer = false, hideAllyCompanions = false, hideAllySummons = false;

  static ComponentParts Parts();
  void OnEnabled() override { SetVisible(false); }
  void OnDisabled() override { SetVisible(true); }

 private:
  void SetVisible(bool isVisible) const;
};

// Its object's mesh is only seen outside battles.
class HideObjectInGame : public Component {
 public:
  void Update() override;
};

// A place for a trap.
class TrapAnchor : public Component {
 public:
  Vector3 GetTrapPosition() const;  // on the level's ground
};

class DisableRendererWhenStart : public Component {
 public:
  void OnStarted() override;
};

class MultithreadedRendererCamera : public Component {
 public:
  void OnCreated() override;
};
