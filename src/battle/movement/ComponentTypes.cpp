/*
 * Makes the movement components known, RepulsiveBodyCollider also as a ContactHandler.
 */
#include "battle/BattleTypes.h"
#include "battle/movement/RepulsiveBodyCollider.h"

void RegisterMovementTypes() {
  RegisterComponent<RepulsiveBodyCollider, Component, ContactHandler>();
  RegisterComponent<WallCollider>();
}
