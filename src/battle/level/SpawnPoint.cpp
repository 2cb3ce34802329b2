/*
 * Supplies places to appear at: a point gives its own place, raised or lowered to the level's
 * spawn height where a level is loaded, and the manager passes its points to the running battle,
 * or does nothing without one.
 */
#include "battle/level/SpawnPoint.h"

#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "core/GameManager.h"
#include "core/Global.h"

Vector3 SpawnPoint::GetSpawnPosition() const {
  Vector3 place = Host()->Position();
  const Ref<LevelSetting> level = Global::GameManager() ? Global::GameManager()->GetData<LevelSetting>() : nullptr;
  // With the ground's collider at 2 the character appears at 2.5, however high the point itself
  // was placed.
  if (level) place.y = level->CharacterSpawnHeight();
  return place;
}

ComponentParts CharacterSpawnPointManager::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterSpawnPointManager, blueTeam, redTeam, wavePoint);
  return {fields};
}

void CharacterSpawnPointManager::SetSpawnPoints() {
  IngameManager* battle = Level::IngameManager();
  if (!battle) return;
  battle->MonsterSpawnPoint = wavePoint;
  battle->BlueTeamSpawnPoint = blueTeam;
  battle->RedTeamSpawnPoint = redTeam;
}
