#include "battle/animation/CharacterRoot.h"

#include "tables/CharacterTable.h"

ComponentParts CharacterRoot::Parts() {
  static constexpr Member fields[] = {MEMBER(CharacterRoot, InGameControllerPath),
                                      MEMBER(CharacterRoot, OutGameControllerPath),
                                      MEMBER(CharacterRoot, motionRootTransform)};
  return {fields};
}

void CharacterRoot::InitControllerPath(const TBL::CharacterTable::Character& row) {
  InGameControllerPath = row.InGameAnimator_Path;
  OutGameControllerPath = row.OutGameAnimator_Path;
}

// Does nothing until controllers are assets.
void CharacterRoot::SetAnimatorController(bool /*isInGame*/) {}
