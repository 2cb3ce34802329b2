/*
 * Registers the component types of the campaign's screens, from party setup and stage lists to
 * exploration, ranks and hunting. The first template argument is the component itself, and the
 * second, where there is one, is the class it derives from. A type whose base is also registered
 * here comes after that base, as CampaignPartySettingWidget comes after PartySettingWidget. The
 * function takes no input and keeps no state of its own.
 */
#include "screens/ScreenTypes.h"
#include "screens/campaign/CampaignExplorationWidget.h"
#include "screens/campaign/CampaignPage.h"
#include "screens/campaign/CampaignPartySettingWidget.h"
#include "screens/campaign/CampaignRankRewardWidget.h"
#include "screens/campaign/CampaignRankWidget.h"
#include "screens/campaign/CampaignRequestWidget.h"
#include "screens/campaign/CampaignResultSettlePage.h"
#include "screens/campaign/ExpeditionPartySettingWidget.h"
#include "screens/campaign/FastClearResultWidget.h"
#include "screens/campaign/HPUsePartySettingWidget.h"
#include "screens/campaign/HuntModules.h"
#include "screens/campaign/HuntingList.h"
#include "screens/campaign/MonsterHuntDebugUIModule.h"
#include "screens/campaign/PartyMemberEdit.h"

void RegisterCampaignScreens() {
  RegisterComponent<PartySettingElement>();
  RegisterComponent<PartySettingWidget, Widget>();
  RegisterComponent<PartyLeader>();
  RegisterComponent<CampaignPartySettingWidget, PartySettingWidget>();
  RegisterComponent<PartyMemberEdit, EventHanlder>();

  // The base given is the direct one: CampaignStageInfoWidget names StageInfoWidget, which is
  // itself listed with Widget two lines earlier.
  RegisterComponent<MonsterInfoUIElement>();
  RegisterComponent<MonsterInfoUIModule>();
  RegisterComponent<MonsterInfoWindowWidget, Widget>();
  RegisterComponent<StageInfoWidget, Widget>();
  RegisterComponent<CampaignStartButtonUIModule, ButtonUIModule>();
  RegisterComponent<CampaignStageInfoWidget, StageInfoWidget>();

  // An entry without a second argument, such as CampaignStageRewardElement, derives straight from
  // Component.
  RegisterComponent<CampaignListItem>();
  RegisterComponent<CampaignListItemElement>();
  RegisterComponent<CampaignChapterButton>();
  RegisterComponent<CampaignStageRewardElement>();
  RegisterComponent<CampaignStageRewardWidget, EventHanlder>();
  RegisterComponent<CampaignStageRewardWindowWidget, Widget>();
  RegisterComponent<CampaignStageWidget, SlideSection>();
  RegisterComponent<CampaignPage, Page>();
  RegisterComponent<CampaignResultSettlePage, Page>();
  RegisterComponent<FastClearResultWidget, Widget>();

  RegisterComponent<CampaignMissionListElement, DynamicListElement>();
  RegisterComponent<CampaignMissionList, DynamicListGrid>();
  RegisterComponent<CampaignRequestWidget, SlideSection>();
  RegisterComponent<CompanionExplorationData>();
  RegisterComponent<CampaignExplorationPowerRewardElement, RewardItemElement>();
  RegisterComponent<CampaignExplorationSettingWidget, Widget>();
  RegisterComponent<CampaignExplorationListElement, EventHanlder>();
  RegisterComponent<CampaignExplorationWidget, SlideSection>();
  RegisterComponent<ExpeditionPartySettingElement, PartySettingElement>();
  RegisterComponent<ExpeditionPartySettingWidget, PartySettingWidget>();
  // This chain is three deep: PartySettingWidget, then CampaignPartySettingWidget, then this one,
  // so both earlier entries stand above it.
  RegisterComponent<HPUsePartySettingWidget, CampaignPartySettingWidget>();
  RegisterComponent<CampaignRankElement, DynamicListElement>();
  RegisterComponent<CampaignRankListUI, DynamicListGrid>();
  RegisterComponent<CampaignRankWidget, Widget>();
  RegisterComponent<CampaignRankRewardListElement>();
  RegisterComponent<CampaignRankRewardWidget, Widget>();
  RegisterComponent<HuntingListItemWidget, DynamicListElement>();
  RegisterComponent<HuntingList, DynamicListGrid>();
#ifndef NDEBUG
  // Left out when NDEBUG is defined, so nothing that runs in such a build may count on this
  // registration.
  RegisterComponent<MonsterHuntDebugUIModule, MonoUIModule>();
#endif
}
