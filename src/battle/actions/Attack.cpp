#include "battle/actions/Attack.h"

#include "battle/character/Character.h"

void Attack::FindAttackTargets() {
  AttackTargets.clear();
  AttackTarget = {};
  HasFindAttackTargets = true;
  const Ref<Character> target = Owner ? Owner->TargetCharacter() : nullptr;
  if (!target) return;
  const Ref<SceneObject>& aim = target->Battle->transformForAim;
  AttackTarget.target = target;
  AttackTarget.targetPosition = (aim ? aim : target->Host())->Position();
  AttackTargets = {AttackTarget};
}
