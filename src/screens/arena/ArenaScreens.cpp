/*
 * Makes the arena's components known by their types, in one function that covers the page, its
 * three modes and their windows, lists and result pages. A second template argument names the base
 * that a component is registered under, such as Page, Widget or a list class. Components without
 * one stand directly on Component, as CompanionMatchEntrance does.
 */
#include "screens/ScreenTypes.h"
#include "screens/arena/ArenaPage.h"
#include "screens/arena/CompanionMatchEntrance.h"
#include "screens/arena/CompanionMatchLists.h"
#include "screens/arena/CompanionMatchPartySettingWidget.h"
#include "screens/arena/CompanionMatchResultPage.h"
#include "screens/arena/CompanionMatchRoomWidget.h"
#include "screens/arena/DualMatchEntrance.h"
#include "screens/arena/DualMatchLeagueWidget.h"
#include "screens/arena/DualMatchMatchingPage.h"
#include "screens/arena/DualMatchResultSettlePage.h"
#include "screens/arena/MonsterChallengeEntrance.h"
#include "screens/arena/MonsterChallengeMatchingPage.h"
#include "screens/arena/MonsterChallengeReadyWidget.h"

void RegisterArenaScreens() {
  RegisterComponent<DisplaySkillTooltip>();
  RegisterComponent<DisplayCahracterInfo>();
  RegisterComponent<NetworkMatchPlayerInfo>();
  RegisterComponent<DualMatchEntrance>();
  RegisterComponent<MonsterChallengeEntrance>();
  // It also derives from ArenaEntrance, but that is a plain interface and no component, so it
  // isn't named here.
  RegisterComponent<CompanionMatchEntrance>();
  RegisterComponent<ArenaPage, Page>();

  RegisterComponent<DualMatchRankListUIElement, DynamicListElement>();
  RegisterComponent<DualMatchRankListUI, DynamicListGrid>();
  RegisterComponent<DualMatchLeaguePanel>();
  // This panel and the next are registered under DualMatchLeaguePanel, which has its own
  // registration just before.
  RegisterComponent<DualMatchLeagueRankPanel, DualMatchLeaguePanel>();
  RegisterComponent<DualMatchLeagueRewardPanel, DualMatchLeaguePanel>();
  RegisterComponent<DualMatchLeagueWidget, Widget>();
  RegisterComponent<DualMatchPlayerMatchInfoPanel>();
  RegisterComponent<DualMatchMatchingPage, Page>();
  RegisterComponent<DualMatchResultSettlePage, Page>();

  RegisterComponent<MonsterChallengeRoundInfoElement>();
  RegisterComponent<MonsterChallengeReadyWidget, Widget>();
  RegisterComponent<MonsterChallengePartyMemberEdit, PartyMemberEdit>();
  RegisterComponent<MonsterChallengeMatchingPage, Page>();

  RegisterComponent<CompanionMatchListElement, DynamicListElement>();
  // The class derives from the template EntryGrid, while the base given here is the list class
  // DynamicListGrid.
  RegisterComponent<CompanionMatchGrid, DynamicListGrid>();
  RegisterComponent<CompanionMatchRoomWidget, Widget>();
  // Registered under the party editor that it extends, not under Widget.
  RegisterComponent<CompanionMatchPartySettingWidget, PartySettingWidget>();
  RegisterComponent<CompanionMatchRecordWidget, Widget>();
  RegisterComponent<CompanionMatchRewardListElement>();
  RegisterComponent<CompanionMatchRewardListWidget, Widget>();
  RegisterComponent<CompanionMatchResultPage, Page>();
}
