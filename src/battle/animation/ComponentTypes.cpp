#include "battle/BattleTypes.h"
#include "battle/animation/CharacterRoot.h"

void RegisterAnimationTypes() { RegisterComponent<CharacterRoot>(); }
