#include "battle/hits/AttackCollider.h"

ComponentParts AttackCollider::Parts() {
  static constexpr Member fields[] = {MEMBER(AttackCollider, effectAnchor)};
  return {fields};
}
