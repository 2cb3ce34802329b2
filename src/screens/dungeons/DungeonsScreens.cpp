/*
 * Registers the component types of the dungeon screens, naming the base whose parts they extend. A
 * new component here needs its line in the function below.
 */
#include "screens/ScreenTypes.h"
#include "screens/dungeons/DailyDungeon.h"
#include "screens/dungeons/DungeonPage.h"
#include "screens/dungeons/ElementResultPage.h"
#include "screens/dungeons/MineAttack.h"
#include "screens/dungeons/MineAttackResultPage.h"

void RegisterDungeonsScreens() {
  RegisterComponent<DungeonContentsButtonUI, ButtonUIModule>();
  RegisterComponent<DungeonPage, Page>();
  // Has no second type, as it derives from `Component` directly.
  RegisterComponent<DailyDungeonElement>();
  RegisterComponent<DailyStageInfoWidget, StageInfoWidget>();
  RegisterComponent<DailyDungeon, SlideSection>();
  RegisterComponent<ElementResultPage, Page>();
  RegisterComponent<MineAttackElement, DynamicListElement>();
  RegisterComponent<MineAttackList, DynamicListGrid>();
  RegisterComponent<MineAttackStageInfoWidget, StageInfoWidget>();
  RegisterComponent<MineAttack, SlideSection>();
  RegisterComponent<MineAttackResultPage, Page>();
}
