#include "battle/level/IngameSetting.h"
#include "core/Global.h"
#include "engine/World.h"
#include "screens/battle/scenes/IngameIntroTutorialWidget.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

// The first battle of a new character, from step to step.

namespace {

void ShowLesson(int steps, int character = 1) {
  SignInAtServer(character);
  BattleDescription battle;
  battle.IngameBattleType = IngameBattleType::Tutorial;
  constexpr int kTutorialArea = 90;
  StartBattle(battle, kTutorialArea);
  const auto lesson = [] {
    return Global::PageManager()->GetWidget<IngameIntroTutorialWidget>("Widgets/IngameIntroTutorialWidget");
  };
  RunUntil([&] { return bool{lesson()}; });
  constexpr int kLongestStep = 200;  // frames until a line is read, and messages have gone on by themselves
  for (; steps > 0; --steps) {
    for (int frame = 0; frame < kLongestStep; ++frame) World::Current().RunFrame(1.0 / 60);
    lesson()->NextStep();
  }
}

const AddSamples samples{
    {"lesson-talk", [] { ShowLesson(0); }, true},  {"lesson-walk", [] { ShowLesson(2); }, true},
    {"lesson-fight", [] { ShowLesson(3); }, true}, {"lesson-aim", [] { ShowLesson(3, 3); }, true},
    {"lesson-skill", [] { ShowLesson(5); }, true}, {"lesson-cutscene", [] { ShowLesson(9); }, true},
    {"lesson-dodge", [] { ShowLesson(7); }, true}, {"lesson-end", [] { ShowLesson(13); }, true}};

}  // namespace
