#pragma once
#include "battle/actions/CharacterBattle.h"
#include "engine/SceneObject.h"

// On a part that moves by itself or strikes, such as a tail.
class CharacterPartAnimator : public Component {
 public:
  std::vector<BareHandAttackColliderInfo> bareHandAttackColliderInfos;  // they go before those of the body
  static ComponentParts Parts();
};
