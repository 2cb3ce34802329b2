/*
 * Registers the components of the companions' screens, so that they are known by type along with
 * the base class they build on. It only makes these calls and keeps no state; a new component of
 * these screens needs its line here.
 */
#include "screens/ScreenTypes.h"
#include "screens/companions/CompanionEquipmentWidget.h"
#include "screens/companions/CompanionJewelSettingWidget.h"
#include "screens/companions/CompanionLevelPotionWidget.h"
#include "screens/companions/CompanionManagementPage1.h"
#include "screens/companions/CompanionSkillManagementWidget.h"
#include "screens/companions/CompanionStatInfoWidget.h"
#include "screens/companions/CompanionSummonEventWidget.h"
#include "screens/companions/ComposeCompanionItemWidget.h"

void RegisterCompanionsScreens() {
  RegisterComponent<CompanionManagementPage1, Page>();
  // Registered in its own right, ahead of the roster and the panel, which both name it as their
  // base.
  RegisterComponent<CompanionView, EventHanlder>();
  RegisterComponent<CompanionThumnailList, CompanionView>();
  RegisterComponent<CompanionManagement, CompanionView>();
  // The class also derives from CharacterThumbnail, but EventHanlder is the base named here.
  RegisterComponent<CompanionThumnailListElement, EventHanlder>();
  RegisterComponent<CompanionStatInfoWidget, StatInfoWidget>();
  RegisterComponent<CompanionLevelPotionWidget, Widget>();
  RegisterComponent<LevelPotionItem>();
  RegisterComponent<CompanionEquipmentWidget, Widget>();
  RegisterComponent<PromotionItemElement>();
  RegisterComponent<CompanionSocketElement>();
  RegisterComponent<ComposeCompanionItemWidget, Widget>();
  RegisterComponent<CompanionJewelSettingWidget, Widget>();
  RegisterComponent<CompanionSkillManagementWidget, Widget>();
  RegisterComponent<CompanionSkillStatusInfo>();
  RegisterComponent<CompanionSkillElement, EventHanlder>();
  RegisterComponent<CompanionSkillIcon, SkillIcon>();
  RegisterComponent<CompanionSummonEventWidget, Widget>();
}
