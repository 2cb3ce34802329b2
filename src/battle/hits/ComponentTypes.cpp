#include "battle/BattleTypes.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/Boomerang.h"
#include "battle/hits/DestructableBody.h"
#include "battle/hits/FirePoint.h"
#include "battle/hits/FractureObject.h"

void RegisterHitsTypes() {
  RegisterComponent<AttackCollider, Component, ContactHandler>();
  RegisterComponent<AttackColliderChildPart, Component, ContactHandler>();
  RegisterComponent<AttackSweepPoint>();
  RegisterComponent<BodyCollider, Component, ContactHandler>();
  RegisterComponent<Boomerang>();
  RegisterComponent<DestructableBody>();
  RegisterComponent<DestructedBody>();
  RegisterComponent<FirePoint>();
  RegisterComponent<FractureObject, Component, ContactHandler>();
}
