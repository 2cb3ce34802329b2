/*
 * Registers three component types for buffs, BuffCollider together with Component and
 * ContactHandler.
 */
#include "battle/BattleTypes.h"
#include "battle/buffs/BuffCollider.h"
#include "battle/buffs/BuffColliderLauncher.h"
#include "battle/buffs/BuffEffectLoader.h"

using namespace Tolvane::NewBuff;

void RegisterBuffsTypes() {
  RegisterComponent<BuffCollider, Component, ContactHandler>();
  RegisterComponent<BuffColliderLauncher>();
  RegisterComponent<BuffEffectLoader>();
}
