/*
 * Moves the tutorial on when the player's own character enters the trigger: anybody else is
 * ignored, the intro widget takes its next step if it is found, and the marker of the place is
 * hidden either way.
 */
#include "screens/battle/scenes/TutorialEvent.h"

#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "screens/battle/scenes/IngameIntroTutorialWidget.h"
#include "ui/PageManager.h"

void TutorialEvent::OnTriggerEnter(const Ref<Collider>& other) {
  const IngameManager* const battle = Level::IngameManager();
  const Ref<Character> whoever = other->Host()->GetAbove<Character>();
  if (!battle || !whoever || whoever != battle->PlayerCharacter) return;
  const auto tutorial =
      Global::PageManager()->GetWidget<IngameIntroTutorialWidget>("Widgets/IngameIntroTutorialWidget");
  if (tutorial) tutorial->NextStep();
  SetActive(FindObject("Tutorial_Move"), false);
}
