#include "battle/camera/PlayerCamera.h"

#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"

void PlayerCamera::SetTimeStopPlayerAndAllCompanions(float sustainTime) {
  const IngameManager* battle = Level::IngameManager();
  if (!battle) return;
  if (battle->PlayerCharacter) battle->PlayerCharacter->SetTimeStop(sustainTime);
  for (const Ref<Character>& companion : battle->AllyCompanions) {
    if (companion) companion->SetTimeStop(sustainTime);
  }
}
