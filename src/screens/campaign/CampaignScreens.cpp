#include "screens/ScreenTypes.h"
#include "screens/campaign/CampaignPage.h"
#include "screens/campaign/CampaignPartySettingWidget.h"
#include "screens/campaign/CampaignResultSettlePage.h"
#include "screens/campaign/FastClearResultWidget.h"
#include "screens/campaign/PartyMemberEdit.h"

void RegisterCampaignScreens() {
  RegisterComponent<PartySettingElement>();
  RegisterComponent<PartySettingWidget, Widget>();
  RegisterComponent<PartyLeader>();
  RegisterComponent<CampaignPartySettingWidget, PartySettingWidget>();
  RegisterComponent<PartyMemberEdit, EventHanlder>();

  RegisterComponent<MonsterInfoUIElement>();
  RegisterComponent<MonsterInfoUIModule>();
  RegisterComponent<MonsterInfoWindowWidget, Widget>();
  RegisterComponent<StageInfoWidget, Widget>();
  RegisterComponent<CampaignStartButtonUIModule, ButtonUIModule>();
  RegisterComponent<CampaignStageInfoWidget, StageInfoWidget>();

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
}
