/*
 * Moves the intro tutorial on by a step and switches off its movement object, the latter even when
 * the tutorial widget isn't found.
 */
#include "screens/battle/TutorialEvent.h"

#include "core/Global.h"
#include "screens/battle/IngameIntroTutorialWidget.h"
#include "ui/PageManager.h"

void TutorialEvent::OnTriggerEnter(const Ref<Collider>& other) {
  if (other->Host()->Name() == "LevelSetting") return;
  const auto tutorial =
      Global::PageManager()->GetWidget<IngameIntroTutorialWidget>("Widgets/IngameIntroTutorialWidget");
  if (tutorial) tutorial->NextStep();
  SetActive(FindObject("Tutorial_Move"), false);
}
