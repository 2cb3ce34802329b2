/*
 * Registers sample screens for managing companions: the list, the tabs of one companion, evolving,
 * and the call of a new one. OpenPage is the start for all of them, as it opens the page, clears
 * away the news and picks a companion. The later steps are requests that take time, so the
 * functions run the game on with RunUntil until a part is ready, and only then go on.
 */
#include "core/GameManager.h"
#include "core/Global.h"
#include "screens/companions/CompanionManagementPage1.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"
#include "ui/data/ComposeCompanionItemData.h"

namespace {

constexpr int kPelka = 102, kSennet = 104, kTorrel = 105, kIlva = 106;

Ref<CompanionManagementPage1> OpenPage(int companion) {
  // Must be set before the page opens.
  Global::GameManager()->Setting()->_disableQuest = true;  // whose offers would lie over it
  OpenAtServer("CompanionManagementPage1");
  // So would the news of what has been done.
  constexpr const char* kNews = "Widgets/EventNotificationWidget";
  // Looks again and again for a second of game time, as the news can open some frames after the
  // page. The end is worked out once, when the lambda is made.
  RunUntil([end = Time().now + 1] {
    if (Global::PageManager()->IsOpen(kNews)) Global::PageManager()->ReleaseWidget(kNews);
    return Time().now >= end;
  });
  const auto page = CastTo<CompanionManagementPage1>(Global::PageManager()->CurrentPage());
  page->OnCompanionThumnailList(companion);
  return page;
}
void ShowAll() { OpenPage(kPelka); }
void ShowOneToCall() { OpenPage(kTorrel); }
void ShowOneAway() { OpenPage(kIlva)->OnCompanionStatusInfo(kIlva); }

void ShowTab(CompanionManagementType tab, int companion = kPelka) {
  const auto page = OpenPage(companion);
  page->OnCompanionStatusInfo(companion);
  const auto panel = page->_companionManagement;
  // The panel must be ready before its tab can be changed. The second wait below lets the new tab
  // finish, so the screen is complete when the function returns.
  RunUntil([panel] { return panel->IsReady(); });
  panel->OnCompanionManagementType(static_cast<int>(tab));
  RunUntil([panel] { return panel->IsReady(); });
}
using enum CompanionManagementType;
void ShowStats() { ShowTab(Status); }
void ShowFood() { ShowTab(LevelPotion); }
void ShowGear() { ShowTab(Equipment); }
void ShowSkills() { ShowTab(Skill); }

void ShowMaking() {
  using TBL::CompanionGrowthTable::CompanionGrowth;
  ShowTab(Equipment);
  // The row for Pelka at promotion level 3, which must exist.
  const auto growth = CompanionGrowth::FindIf(
      [](const CompanionGrowth& row) { return row.Character_ID == kPelka && row.PromotionLV == 3; });
  Global::PageManager()->AddWidget("Widgets/ComposeCompanionItemWidget",
                                   ComposeCompanionItemData(growth, kPelka, 2, growth->PromotionItem_ID[2]));
}
void ShowGems() {
  ShowTab(Equipment);
  Global::PageManager()->AddWidget("Widgets/CompanionJewelSettingWidget", kPelka);
}
void ShowEvolved() {
  const auto page = OpenPage(kSennet);
  // The list has to be ready before it can pass on a request. The second that runs after it gives
  // the change time to appear.
  RunUntil([page] { return page->_companionThumnailList->IsReady(); });
  page->_companionThumnailList->RequestCompanionEvolutionGrade(kSennet);
  RunUntil([end = Time().now + 1] { return Time().now >= end; });
}
// So many seconds after the call, and then time stands still.
void ShowCall(double seconds) {
  const auto page = OpenPage(kTorrel);
  RunUntil([page] { return page->_companionThumnailList->IsReady(); });
  page->_companionThumnailList->RequestcompanionSummon(kTorrel);
  // The seconds count from the moment the event widget is open, not from the request, so a slow
  // answer doesn't shift the picture.
  RunUntil([] { return Global::PageManager()->IsOpen("Widgets/CompanionSummonEventWidget"); });
  RunUntil([end = Time().now + seconds] { return Time().now >= end; });
  Time().scale = 0;
}
// Three moments in the course of the call, at 1.2, 2.15 and 2.8 seconds, and one at 5.
void ShowLight() { ShowCall(1.2); }
void ShowFlash() { ShowCall(2.15); }
void ShowArrival() { ShowCall(2.8); }
void ShowThere() { ShowCall(5); }

// The plain name companion-call shows the latest moment, while the numbered ones show the earlier
// three in order.
const AddSamples samples{{"companions", ShowAll, true},          {"companion-new", ShowOneToCall, true},
                         {"companion-away", ShowOneAway, true},  {"companion-stats", ShowStats, true},
                         {"companion-food", ShowFood, true},     {"companion-gear", ShowGear, true},
                         {"companion-skills", ShowSkills, true}, {"companion-make", ShowMaking, true},
                         {"companion-gems", ShowGems, true},     {"companion-evolved", ShowEvolved, true},
                         {"companion-call", ShowThere, true},    {"companion-call1", ShowLight, true},
                         {"companion-call2", ShowFlash, true},   {"companion-call3", ShowArrival, true}};

}  // namespace
