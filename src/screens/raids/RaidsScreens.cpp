/*
 * Makes the components of the party raid screens known to the engine, each registered with its
 * base type where it names one, so that the two info widgets count as kinds of the stage info
 * widget they share.
 */
#include "screens/ScreenTypes.h"
#include "screens/raids/LowRaid.h"
#include "screens/raids/LowRaidResultPage.h"
#include "screens/raids/LowRaidRoomSettingPage.h"

void RegisterRaidsScreens() {
  RegisterComponent<LowRaidElement>();
  RegisterComponent<LowRaidStageInfoBaseWidget, StageInfoWidget>();
  RegisterComponent<LowRaidStageInfoWidget, LowRaidStageInfoBaseWidget>();
  RegisterComponent<LowRaidSettingInfoWidget, LowRaidStageInfoBaseWidget>();
  RegisterComponent<LowRaid, SlideSection>();
  RegisterComponent<LowRaidPartyElement>();
  RegisterComponent<LowRaidPartyMemberEdit, PartyMemberEdit>();
  RegisterComponent<LowRaidRoomSettingPage, Page>();
  RegisterComponent<LowRaidResultPage, Page>();
}
