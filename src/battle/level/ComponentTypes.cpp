/*
 * Makes the level's component types known in one call. Where a second type is given, it names a
 * base: ManagerSetting for IngameManagerSetting, whose declaration derives from it, and
 * RandomSound for StepSound.
 */
#include "battle/BattleTypes.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameTester.h"
#include "battle/level/Level.h"
#include "battle/level/LevelBoundary.h"
#include "battle/level/LevelObject.h"
#include "battle/level/LevelSetting.h"
#include "battle/level/SpawnPoint.h"

void RegisterLevelTypes() {
  RegisterComponent<Level>();
  RegisterComponent<IngameManagerSetting, ManagerSetting>();
  RegisterComponent<LevelSetting>();
  RegisterComponent<LevelBoundary>();
  RegisterComponent<LevelObject>();
  RegisterComponent<StepSound, RandomSound>();
  RegisterComponent<IngameTester>();
  RegisterComponent<SpawnPoint>();
  RegisterComponent<CharacterSpawnPoint>();
  RegisterComponent<CharacterSpawnPointManager>();
}
