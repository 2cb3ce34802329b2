#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <vector>

// Where characters of a battle appear.
class SpawnPoint : public Component {
 public:
  Vector3 GetSpawnPosition() const;  // at the height of the level's ground
};

// Puts a character ahead of the point and to its right, facing where it does, ready for a battle.
void Stand(Character& character, const Ref<SpawnPoint>& point, float ahead = 0, float right = 0);

// The points of a level: one for each team, and those of the monsters, to which waves refer by their place.
class CharacterSpawnPointManager : public Component {
 public:
  Ref<SpawnPoint> blueTeam, redTeam;
  std::vector<Ref<SpawnPoint>> wavePoint;

  void SetSpawnPoints();  // hands them to the battle

  static ComponentParts Parts();
};

class CharacterSpawnPoint : public Component {};  // a bare mark
