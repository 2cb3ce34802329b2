#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

#include <memory>
#include <string>
#include <vector>

class FirePoint;

namespace Tolvane::NewBuff {

// Fires zones that give a skill's buffs to whoever stands in them.
class BuffColliderLauncher : public Component {
 public:
  // Set by the skill: at its reset, and before each launch.
  Ref<Character> OwnerCharacter;
  std::weak_ptr<Skill> CurrentSkill;

  std::vector<Ref<FirePoint>> firePoints;
  float randomPositionRadius = 0;
  float launchSpeed = 0;

  void Initialize();
  void Launch();
  static ComponentParts Parts();
  void OnStarted() override;

 private:
  bool hasIntialized_ = false;
};

}  // namespace Tolvane::NewBuff

// In a character's template: skills find the launcher by its name.
struct BuffColliderLauncherInfo {
  std::string keyName;
  Ref<Tolvane::NewBuff::BuffColliderLauncher> buffColliderLauncher;
  static const Type type;
};
