#include "battle/hits/BodyCollider.h"

ComponentParts BodyCollider::Parts() {
  static constexpr Member fields[] = {MEMBER(BodyCollider, bodyTypeName)};
  return {fields};
}
