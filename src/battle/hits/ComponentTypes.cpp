#include "battle/BattleTypes.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/FirePoint.h"

void RegisterHitsTypes() {
  RegisterComponent<AttackCollider>();
  RegisterComponent<BodyCollider>();
  RegisterComponent<FirePoint>();
}
