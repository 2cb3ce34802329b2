/*
 * Runs the dungeon page from one table that ties each content to its button, panel, entry count
 * and guard's words. Entering closes the panels, sets the buttons and then clicks the remembered
 * content, so opening by code and by hand both go through `OnContents`. That method opens one
 * panel, closes the others and changes the conversation. The guard's model is loaded last, when
 * the page is already usable.
 */
#include "screens/dungeons/DungeonPage.h"

#include "core/Global.h"
#include "player/ContentsManager.h"
#include "player/NotificationManager.h"
#include "protocol/ContentTypes.h"
#include "screens/dungeons/DungeonNpc.h"
#include "tables/PageFlowTable.h"
#include "ui/DailyEntries.h"
#include "ui/NpcConversationWidget.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/lists/SlideSection.h"

namespace {

// Button and panel are pointers to members, so the table can be constant and is applied to a page
// with `this->*`.
struct Content {
  DungeonContents contents;
  Ref<DungeonContentsButtonUI> DungeonPage::* button;
  Ref<Widget> DungeonPage::* panel;
  int contentsManagerIndex, pageFlowIndex;  // what locks it, and what the guard says of it
  std::string_view entries;
  GameSlice::eContentType type;
};

using enum GameSlice::eContentType;
// The loops below go by these rows, so a further content needs its row here besides its members in
// the page.
constexpr Content kContents[] = {
    {DungeonContents::MineAttack, &DungeonPage::_mineAttack_ButtonUIModule, &DungeonPage::_mineAttack,
     Contents::MineAttack, 120008, "MineRaid_EntryCount", CONTENT_MONSTER_ASSAULT_INFINITE_DUNGEON},
    {DungeonContents::Daily, &DungeonPage::_daily_ButtonUIModule, &DungeonPage::_dailyDungeon, Contents::DailyDungeon,
     121008, "DailyDungeon_EntryCount", CONTENT_MONSTER_ASSAULT_DAILY_DUNGEON},
    {DungeonContents::LowRaid, &DungeonPage::_lowRaid_ButtonUIModule, &DungeonPage::_lowRaid, Contents::PartyRaid,
     150010, "MonsterDen_EntryCount", CONTENT_MONSTER_ASSAULT_DEN}};

// What the guard says until a content is chosen.
constexpr int kEntryPageFlow = 113007;

}  // namespace

ComponentParts DungeonContentsButtonUI::Parts() {
  static constexpr Member fields[] = MEMBERS(DungeonContentsButtonUI, _limitText);
  return {fields, {}};
}

// Doesn't lock at zero entries: the panel can still be looked at, and its own start button does
// the locking.
void DungeonContentsButtonUI::Set(int entrycount, Callback<> action) {
  ShowEntries(entrycount);
  SetButtonAction(true, std::move(action));
}

void DungeonContentsButtonUI::ShowEntries(int entrycount) {
  SetText(_limitText, StringUtil::Format(entrycount > 0 ? "{0:n0}" : "<color=red>{0:n0}</color>", entrycount));
}

ComponentParts DungeonPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(DungeonPage, _mineAttack_ButtonUIModule, _daily_ButtonUIModule, _lowRaid_ButtonUIModule, _mineAttack,
              _dailyDungeon, _lowRaid, _listAside, _detailViewerButton, _npcSlotTransform, _npcConversationWidget);
  return {fields, {}};
}

// Closes the panels, so that a visit starts from a known state and `OnContents` finds the chosen
// one inactive and opens it.
void DungeonPage::Init() {
  for (const Content& content : kContents) {
    const Ref<Widget> panel = this->*content.panel;
    if (!panel) continue;
    // Handed over here, before any panel is opened. A panel that isn't a `SlideSection` goes
    // without.
    if (const auto section = CastTo<SlideSection>(panel)) section->_listAside = _listAside;
    panel->FinalizeWidget();
  }
}

void DungeonPage::SetButtons() {
  for (const Content& content : kContents) {
    const Ref<DungeonContentsButtonUI> button = this->*content.button;
    if (!button) continue;
    button->Set(DailyEntries::Get(content.entries, content.type).left,
                {this, [this, contents = content.contents] { OnContents(contents); }});
    // Comes after `Set`, which enables the button and would otherwise undo the lock.
    if (!(this->*content.panel)) button->Lock(NotOpenYet());
  }
}

Task DungeonPage::OnEnterPage(Value dungeonData) {
  Init();
  // Without data the content of the last visit stays, or `Daily` on the first.
  if (const auto* const data = dungeonData.Get<DungeonData>()) dungeonContents_ = data->GetDungeonContents();
  SetButtons();
  SetConversation(kEntryPageFlow);
  for (const Content& content : kContents) {
    const Ref<DungeonContentsButtonUI> button = this->*content.button;
    const bool isChosen = content.contents == dungeonContents_ && this->*content.panel;
    // Needs the action from `SetButtons`. If the content is locked or has no panel, nothing is
    // clicked and the guard keeps to the words set above.
    if (isChosen && button && ContentsManager::IsOpen(content.contentsManagerIndex)) button->OnClick();
  }
  // Hidden until the model has come, as there is nothing to view before.
  SetActive(_detailViewerButton, false);
  const auto view = [this](const Ref<SceneObject>& model) {
    ShowViewer(_detailViewerButton, model);
    if (_npcConversationWidget) _npcConversationWidget->SetNpc(model);
  };
  co_await npc_.Show(kDungeonNpc, _npcSlotTransform, {this, view});
  co_await Page::OnEnterPage(dungeonData);
}

// The player may have bought entries.
void DungeonPage::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // Changes the numbers alone, so the open panel and the chosen button stay as they are.
  for (const Content& content : kContents) {
    const Ref<DungeonContentsButtonUI> button = this->*content.button;
    if (button) button->ShowEntries(DailyEntries::Get(content.entries, content.type).left);
  }
  Page::OnCSChangeGameDataTable(modifiedDataTypes);
}

void DungeonPage::OnExitPage() {
  npc_.Release();
  Page::OnExitPage();
}

void DungeonPage::OnContents(DungeonContents contents) {
  dungeonContents_ = contents;
  for (const Content& content : kContents) {
    const bool isChosen = content.contents == contents;
    const Ref<Widget> panel = this->*content.panel;
    // Touches a panel only if its state has to change. Pressing the chosen button again therefore
    // doesn't rebuild the panel, but one that has closed itself, as the mine does on a failure, is
    // opened anew.
    if (panel && panel->IsActive != isChosen) isChosen ? panel->InitializeWidget() : panel->FinalizeWidget();
    if (this->*content.button) (this->*content.button)->SetChosen(isChosen);
    if (isChosen) SetConversation(content.pageFlowIndex);
  }
  // The mine's badge is for the content as a whole and has no floor's id, hence -1. Daily dungeons
  // clear theirs one by one in their list.
  if (contents == DungeonContents::MineAttack) {
    Global::NotificationManager()->SaveNewContentsCondition(ContentsConditionsAttrib::new_mineAttack, -1);
  }
}

void DungeonPage::SetConversation(int pageFlowIndex) {
  if (!_npcConversationWidget) return;
  if (const auto row = TBL::PageFlowTable::PageFlow::Find(pageFlowIndex)) {
    _npcConversationWidget->SetInit(row->NPCDefaultScriptGroupID);
  } else {
    _npcConversationWidget->SetEmptyConverationText();
  }
}
