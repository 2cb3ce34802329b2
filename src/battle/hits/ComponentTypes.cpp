#include "battle/BattleTypes.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"

void RegisterHitsTypes() {
  RegisterComponent<AttackCollider>();
  RegisterComponent<BodyCollider>();
}
