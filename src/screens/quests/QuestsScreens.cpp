/*
 * Registers the components of the quest, mission, achievement and tutorial screens in one call,
 * each together with a more general component type.
 */
#include "screens/ScreenTypes.h"
#include "screens/quests/ContentsMissionPage.h"
#include "screens/quests/QuestDetailInfoWidget.h"
#include "screens/quests/QuestPage.h"
#include "screens/quests/QuestWidget.h"
#include "screens/quests/TutorialWidget.h"

// The second type is the base of the first, as Page is for QuestPage.
void RegisterQuestsScreens() {
  RegisterComponent<QuestElement, DynamicListElement>();
  RegisterComponent<QuestList, DynamicListGrid>();
  RegisterComponent<QuestPage, Page>();
  RegisterComponent<QuestWidget, Widget>();
  RegisterComponent<QuestDetailInfoWidget, Widget>();
  RegisterComponent<ContentsMissionElement, DynamicListElement>();
  RegisterComponent<ContentsMissionList, DynamicListGrid>();
  RegisterComponent<ContentsMissionPage, Page>();
  RegisterComponent<AchievementPage, Page>();
  RegisterComponent<TutorialWidget, Widget>();
}
