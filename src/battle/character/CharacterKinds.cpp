/*
 * Chooses the status manager for players and companions, and sets how much drawing work each kind
 * of character costs in battle. Every InitializeForIngame runs the base class first and then
 * SaveWork, which is told whether distance may hide the character. Monsters also have a delayed
 * way of being switched off.
 */
#include "battle/character/CharacterKinds.h"

#include "battle/animation/CharacterAnimation.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/stats/StatusManager.h"
#include "core/GameManager.h"
#include "core/Global.h"

// Bones rest while nobody sees them, and in a raid characters far away aren't drawn.
static void SaveWork(Character& character, bool isFarHidden) {
  if (character.Animation->BaseAnimator) {
    character.Animation->BaseAnimator->culling = Animator::Culling::NoBonesWhileInvisible;
  }
  // Outside a raid, or for a character that must stay visible, CullDistance keeps its value.
  if (!isFarHidden || !Global::IsInGame() || !CurrentIngameSetting().IsRaid()) return;
  switch (static_cast<GraphicQulityLevel>(Global::GameManager()->GraphicQuality())) {
    case GraphicQulityLevel::High:
      character.CullDistance = 50;
      break;
    case GraphicQulityLevel::Medium:
      character.CullDistance = 40;
      break;
    default:
      character.CullDistance = 30;
  }
}

std::shared_ptr<Tolvane::Status::StatusManager> PlayerCharacter::MakeStatusManager() const {
  return std::make_shared<Tolvane::Status::PlayerStatusManager>();
}

void PlayerCharacter::InitializeForIngame() {
  Character::InitializeForIngame();
  const IngameManager* battle = Level::IngameManager();
  // The character that the battle holds as the player's own is never hidden by distance; without a
  // battle there is none to spare.
  SaveWork(*this, !battle || battle->PlayerCharacter != Ref<Character>(this));
}

std::shared_ptr<Tolvane::Status::StatusManager> CompanionCharacter::MakeStatusManager() const {
  return std::make_shared<Tolvane::Status::CompanionStatusManager>();
}

void CompanionCharacter::InitializeForIngame() {
  Character::InitializeForIngame();
  SaveWork(*this, true);
}

void MonsterCharacter::InitializeForIngame() {
  Character::InitializeForIngame();
  SaveWork(*this, false);
}

void MonsterCharacter::InvokeDisableCharacter() {
  // Stopping the earlier countdown makes a repeated call start the ten seconds afresh.
  disabling_.Stop();
  // The character is handed over as a parameter, not captured: a parameter is kept in the
  // routine's frame, while a capture would end with the lambda during the wait.
  disabling_ = StartTask(this, [](Ref<Character> self) -> Task {
    co_await Seconds(10);
    SetActive(self, false);
  }(this));
}
