/*
 * Runs the campaign page, where a table of modes ties each hunt type to its button and to what it
 * shows. On entry the data kept from the last visit is overlaid with what the caller passed, and
 * the matching tab is selected. Choose records the type in the ContentsManager, and SetContents
 * clears the old view and fills the section. The ranking goes another way: it is requested first,
 * and its widget replaces the view only when a complete answer has come. On exit the target is
 * dropped while the type is kept for the next visit.
 */
#include "screens/campaign/CampaignPage.h"

#include "core/Global.h"
#include "network/requests/CharacterRequests.h"
#include "player/ContentsManager.h"
#include "player/NotificationManager.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/ScreenPaths.h"
#include "ui/UIManager.h"

#include <algorithm>

static constexpr std::string_view kRankWidget = "Widgets/CampaignRankWidget";

// A part of the page with its button, and its section where that lies in the page.
struct CampaignPage::Mode {
  HuntType type;
  Ref<ButtonUIModule> CampaignPage::* button;
  // Null for Normal and Hard, which share the stage widget, and for Rank, whose widget is added
  // when its answer arrives.
  Ref<SlideSection> CampaignPage::* section = nullptr;
  std::optional<ContentsConditionsAttrib> badge = {};  // goes out once the player has been there
};
// The position here is the tab's index, which Choose gets back, and the first row is the one
// SetButtons falls back on. Every type that _campaignData can hold needs a row, because
// SetContents uses the result of its search unchecked.
const CampaignPage::Mode CampaignPage::modes[] = {
    {HuntType::Normal, &CampaignPage::_normalButtonUIModule},
    {HuntType::Hard, &CampaignPage::_hardButtonUIModule},
    {HuntType::Request, &CampaignPage::_requestButtonUIModule, &CampaignPage::_campaignRequestWidget,
     ContentsConditionsAttrib::new_campaign_mission},
    {HuntType::Exploration, &CampaignPage::_explorationButtonUIModule, &CampaignPage::_campaignExplorationWidget},
    {HuntType::Rank, &CampaignPage::_rankButtonUIModule, nullptr, ContentsConditionsAttrib::new_campaign_rank}};

ComponentParts CampaignPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignPage, _campaignStageWidget, _campaignRequestWidget, _campaignExplorationWidget, _backdrop,
              _listAside, _partyObject, _normalButtonUIModule, _hardButtonUIModule, _requestButtonUIModule,
              _explorationButtonUIModule, _rankButtonUIModule, _detailViewerButton, _npcSlot);
  return {fields, {}};
}

// ---- Coming and going

Task CampaignPage::OnEnterPage(Value data) {
  constexpr int kGuide = 1;
  // With nothing kept, the page starts at Normal. A target that was passed in goes on top of
  // either.
  const auto* const kept = Global::ContentsManager()->CampaignData.Get<CampaignData>();
  _campaignData = kept ? *kept : CampaignData{HuntType::Normal};
  if (const auto* const target = data.Get<CampaignData>()) _campaignData.SetValue(*target);
  // The sections get these objects before SetButtons, because choosing a tab there already fills a
  // section.
  for (const Ref<SlideSection>& section : Sections()) {
    if (section) section->_listAside = _listAside;
  }
  if (_campaignStageWidget) _campaignStageWidget->_backdrop = _backdrop;
  SetButtons();
  SetActive(_detailViewerButton, false);
  co_await npc_.Show(kGuide, _npcSlot,
                     {this, [this](const Ref<SceneObject>& model) { ShowViewer(_detailViewerButton, model); }});
  co_await Page::OnEnterPage(data);
}

// What the page pointed at counts for one visit.
void CampaignPage::OnExitPage() {
  // Cleared before it is stored, so the next visit finds the type without the old target.
  _campaignData.ClearValue();
  Global::ContentsManager()->CampaignData = _campaignData;
  ClearAllContents();
  npc_.Release();
  Page::OnExitPage();
}

void CampaignPage::SetButtons() {
  std::vector<Ref<ButtonUIModule>> buttons;
  for (const Mode& mode : modes) buttons.push_back(this->*mode.button);
  tabs_.Bind(buttons, {this, &CampaignPage::Choose});
  for (const Mode& mode : modes) {
    // What counts as built depends on the mode: its own section, the screen of the ranking, or the
    // stage widget for Normal and Hard.
    const bool isBuilt = mode.section                  ? this->*mode.section != nullptr
                         : mode.type == HuntType::Rank ? FindScreenPath(kRankWidget)->IsBuilt()
                                                       : _campaignStageWidget != nullptr;
    const Ref<ButtonUIModule>& button = this->*mode.button;
    if (button && !isBuilt) button->Lock(NotOpenYet());
  }
  // The place in the table is the tab to select: Hard, the second row, gives 1.
  const auto wanted = std::ranges::find(modes, _campaignData._huntType, &Mode::type);
  tabs_.Select(static_cast<int>(wanted - std::begin(modes)));
  if (tabs_.Selected() < 0) tabs_.Select(0);  // the wanted one is locked, and has said so
}

// ---- What is shown

void CampaignPage::Choose(int index) {
  const Mode& mode = modes[index];
  // Only a change of type drops the target. If the page was entered for an exploration area, its
  // tab is selected with the same type and the target survives; a touch on Hard then clears it.
  if (_campaignData._huntType != mode.type) {
    _campaignData._huntType = mode.type;
    _campaignData.ClearValue();
  }
  Global::ContentsManager()->CampaignData = _campaignData;
  SetContents();
  if (mode.badge) Global::NotificationManager()->SaveNewContentsCondition(*mode.badge, -1);
}

void CampaignPage::SetContents() {
  // Must return before the clearing below, or the page would be empty while the request is under
  // way.
  if (_campaignData._huntType == HuntType::Rank) return RequestRank();
  ClearAllContents();
  const auto* const mode = std::ranges::find(modes, _campaignData._huntType, &Mode::type);
  // Normal and Hard both end up at the stage widget; the data passed to it below tells them apart.
  const Ref<SlideSection> section = mode->section ? this->*mode->section : Ref<SlideSection>(_campaignStageWidget);
  if (!section) return;
  SetActive(_partyObject, mode->type != HuntType::Exploration);
  section->InitializeWidget();
  section->InitializeWidget(_campaignData);
}

// Entries are null where the page has no such section, so callers test each one.
std::array<Ref<SlideSection>, 3> CampaignPage::Sections() const {
  return {_campaignRequestWidget, _campaignStageWidget, _campaignExplorationWidget};
}

// The ranking's widget is removed altogether and its reference dropped, so a second call finds
// nothing to remove. The sections belong to the page and are only finalized, whether they were
// shown or not.
void CampaignPage::ClearAllContents() {
  if (_campaignRankWidget) _campaignRankWidget->OnRemoveSelf();
  _campaignRankWidget = nullptr;
  for (const Ref<SlideSection>& section : Sections()) {
    if (section) section->FinalizeWidget();
  }
}

// The present view stays until the answer is there. Where none comes, another touch asks again.
void CampaignPage::RequestRank() {
  // True as long as no ranking list has been stored in the UIManager.
  const bool isFirst = Global::UIManager()->GetCampaignRankList().empty();
  const auto failed = [this](GameSlice::eErrorCode code, const std::exception_ptr&) {
    Global::UIManager()->ShowError(code);
    tabs_.AwaitAnother();
  };
  Requests<CharacterRequests>().RequestCampaignRankInfosAsync(isFirst, {this, &CampaignPage::ReceivedCampaignRankInfos},
                                                              {this, failed});
}

void CampaignPage::ReceivedCampaignRankInfos(const CampaignRankBasicInfo& basicInfo,
                                             const CharacterRequests::Rankers& rankList, bool isDone) {
  // The answer may come after the player has left or chosen another tab. It is dropped then, as it
  // would wipe out what is shown now.
  if (!GetActive() || _campaignData._huntType != HuntType::Rank) return;
  if (!isDone) return tabs_.AwaitAnother();
  // Stored first, because the widget is given the list from the UIManager further down.
  Global::UIManager()->SetCampaignRankList(rankList);
  ClearAllContents();
  SetActive(_listAside, false);
  // The widget is handed over through the callback and kept, so that ClearAllContents can remove
  // it.
  Global::PageManager()->AddWidget(std::string(kRankWidget),
                                   CampaignRankInfos{basicInfo, Global::UIManager()->GetCampaignRankList()},
                                   {this, [this](const Ref<Widget>& widget) { _campaignRankWidget = widget; }});
}
