#include "screens/ScreenTypes.h"
#include "screens/battle/CompanionSkillCutSceneWidget.h"
#include "screens/battle/CutSceneWidget.h"
#include "screens/battle/CutsceneController.h"
#include "screens/battle/IngameMonsterChallengeResultWidget.h"
#include "screens/battle/IngameSingleResultWidget.h"
#include "screens/battle/IngameTutorialWidget.h"
#include "screens/battle/LowRaidInGameResultWidget.h"
#include "screens/battle/PausePanel.h"
#include "screens/battle/ResurrectionWidget.h"
#include "screens/battle/UIBattleStatusModule.h"

void RegisterBattleScreens() {
  RegisterComponent<PausePanel>();
  RegisterComponent<BattleStatisticsItem>();
  RegisterComponent<UIBattleStatusModule, MonoUIModule>();
  RegisterComponent<IngameSingleResultWidget, Widget>();
  RegisterComponent<IngameMonsterChallengeResultWidget, Widget>();
  RegisterComponent<LowRaidInGameListElement>();
  RegisterComponent<LowRaidInGameResultWidget, Widget>();
  RegisterComponent<ResurrectionWidget, Widget>();
  RegisterComponent<CutsceneController, Component, BattleCutscene>();
  RegisterComponent<DirectorHideGameCharacters, CutsceneClip>();
  RegisterComponent<CutSceneWidget, Widget>();
  RegisterComponent<CompanionSkillCutSceneWidget, Widget>();
  RegisterComponent<IngameTutorialWidget, Widget>();
}
