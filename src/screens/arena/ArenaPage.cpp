/*
 * Puts one of three modes on the arena's page at a time. OnEnterPage hides the panels, then either
 * follows a shortcut into a mode's own window or selects a tab. Selecting goes through Choose,
 * which waits until the network is free and has the entrance ask the server. The chosen mode is
 * static, so it outlives the page and is selected again on the next visit.
 */
#include "screens/arena/ArenaPage.h"

#include "network/NetworkManager.h"
#include "protocol/ContentTypes.h"
#include "screens/arena/CompanionMatchEntrance.h"
#include "screens/arena/DualMatchEntrance.h"
#include "screens/arena/MonsterChallengeEntrance.h"
#include "ui/PageManager.h"

static constexpr int kArenaNpc = 2;

ComponentParts ArenaPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ArenaPage, _dualMatchEntrance, _monsterChallengeEntrance, _companionMatchEntrance,
              _dualMatchEntryCountText, _monsterChallengeEntryCountText, _npcSlotTransform, _detailViewerButton);
  return {fields, {}};
}

bool ArenaEntrance::IsThere() {
  const Ref<ArenaPage> arena = CastTo<ArenaPage>(Global::PageManager()->CurrentPage());
  return arena && arena->GetActive();
}

// An answer that fails after the player has gone elsewhere must not close the page he is on now.
void ArenaEntrance::GoBack() {
  if (IsThere()) Global::PageManager()->OnBackPage();
}

std::array<ArenaPage::Mode, 3> ArenaPage::Modes() const {
  const auto mode = [](const auto& entrance) { return Mode{entrance.Get(), entrance.Get()}; };
  // The order is that of eArenaType, since Choose uses the type as an index here.
  return {mode(_dualMatchEntrance), mode(_monsterChallengeEntrance), mode(_companionMatchEntrance)};
}

Task ArenaPage::OnEnterPage(Value shortcut) {
  const auto* const wanted = shortcut.Get<eShortcut>();
  for (const Mode& mode : Modes()) {
    if (mode.panel) SetActive(mode.panel->Host(), false);
  }
  PrintEntryCount();
  if (wanted && *wanted == eShortcut::kMonsterChallenge_Ready && _monsterChallengeEntrance) {
    _arenaType = eArenaType::kMonsterChallenge;  // shown once its window closes
    _monsterChallengeEntrance->OpenReadyWidgetWhenShortcut();
  } else if (wanted && *wanted == eShortcut::kCompanionBattle_Ready && _companionMatchEntrance) {
    _arenaType = eArenaType::kCompanionLeague;
    _companionMatchEntrance->OnClickShortCut();
  } else {
    // The number is taken over as it is, so shortcuts up to kCompanionLeague must keep the numbers
    // of eArenaType. Without such a shortcut the mode chosen last stays.
    if (wanted && *wanted <= eShortcut::kCompanionLeague) _arenaType = static_cast<eArenaType>(*wanted);
    SetFirstSetting();
  }
  SetActive(_detailViewerButton, false);
  const auto view = [this](const Ref<SceneObject>& model) { ShowViewer(_detailViewerButton, model); };
  co_await npc_.Show(kArenaNpc, _npcSlotTransform, {this, view});
  co_await Page::OnEnterPage(shortcut);
}

void ArenaPage::OnExitPage() {
  npc_.Release();
  Page::OnExitPage();
}

void ArenaPage::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  PrintEntryCount();
  if (_dualMatchEntrance) _dualMatchEntrance->SetDisplayCharacterInfo();  // he may have dressed differently
  Page::OnCSChangeGameDataTable(modifiedDataTypes);
}

void ArenaPage::Show(eArenaType type) {
  _arenaType = type;
  SetFirstSetting();
}

void ArenaPage::SetFirstSetting() {
  tabs_.Bind(ButtonList, {this, [this](int tab) { Choose(static_cast<eArenaType>(tab)); }});
  tabs_.Select(static_cast<int>(_arenaType));
}

void ArenaPage::Choose(eArenaType type) {
  _arenaType = type;
  for (const Mode& mode : Modes()) {
    if (mode.panel) SetActive(mode.panel->Host(), false);
  }
  // Whoever has just left a search is here before that has ended.
  const auto ask = [this, type] {
    // The tab may have changed while this waited. If the first tab and then the third are pressed
    // during a request, the first call finds that its type is no longer _arenaType and asks
    // nothing.
    ArenaEntrance* const entrance = Modes()[static_cast<std::size_t>(type)].entrance;
    if (entrance && GetActive() && type == _arenaType) entrance->RequestAndPrintAll();
  };
  Global::NetworkManager()->WhenFree({this, ask});
}

void ArenaPage::PrintEntryCount() {
  SetText(_dualMatchEntryCountText, DualMatchEntrance::Entries().Text());
  SetText(_monsterChallengeEntryCountText, MonsterChallengeEntrance::Entries().Text());
}
