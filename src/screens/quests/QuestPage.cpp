/*
 * Lists the quests under way or those done, and opens one in a QuestDetailInfoWidget over the
 * page. The selected tab decides what QuestList gathers from the player's state; each row gets the
 * callback that leads to OnQuestInformation. That hides the list and opens the widget, which
 * reports back through OnCloseQuestInformation when it closes. The list and the conversation take
 * turns with one NPC model, npc_, each on its own stand.
 */
#include "screens/quests/QuestPage.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "player/Quest.h"
#include "protocol/Characters.h"
#include "screens/quests/QuestDetailInfoWidget.h"
#include "ui/Marks.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"

#include <algorithm>

using TBL::QuestTable::QuestTable;
using namespace UIExtension::Table::Quest;

// ---- A quest

ComponentParts QuestElement::Parts() {
  static constexpr Member fields[] = MEMBERS(QuestElement, QuestText, _questQuantity, LockText, CompleteMark,
                                             CanCompleteMark, _mainQuestMark, _subQuestMark, LockMark);
  static constexpr NamedOperation operations[] = {OPERATION(QuestElement, OnConfirm)};
  return {fields, operations};
}

void QuestElement::Set(QuestRecord quest, Callback<const QuestRecord&> action) {
  constexpr int kLocked = 130061;
  _t_quest = std::move(quest);
  _action = std::move(action);
  const auto row = QuestTable::Find(_t_quest->id);
  // A row without a table entry is hidden as a whole. Setting this on each call also brings a
  // reused row back.
  SetActive(Host(), row != nullptr);
  if (!row) return;
  const bool isDone = _t_quest->is_reward;
  // A quest that is done is never locked, whatever the player's level.
  const bool isLocked = !isDone && Global::DataManager()->GameDataTable()->m_t_character->level < row->Need_lv;
  SetText(QuestText, row->QuestTitle);
  SetActive(_mainQuestMark, !isDone && row->Quest_Grade == kMainQuest);
  SetActive(_subQuestMark, !isDone && row->Quest_Grade != kMainQuest);
  SetActive(CompleteMark, isDone);
  SetActive(CanCompleteMark, !isLocked && ConditionFunction::CheckCanCompleteQuest(*_t_quest));
  SetActive(LockMark, isLocked);
  SetText(LockText, UIExtension::TextExtension::GetText(kLocked));
  const auto& needed = _t_quest->objective_quantity;
  const auto& reached = _t_quest->next_quantity;
  // The row has room for one count only: the first objective, or for a class quest the one at
  // ClassObjective.
  const std::size_t shown = row->Quest_type == kClassQuest ? ConditionFunction::ClassObjective() : 0;
  // The index must exist in both lists; otherwise the text is emptied, so that a reused row
  // doesn't keep an old count.
  const bool isCounted = shown < std::min(needed.size(), reached.size());
  SetText(_questQuantity, isCounted ? StringUtil::Format("{0}/{1}", reached[shown], needed[shown]) : "");
}

// ---- The list

// What was only offered isn't listed: its conversation comes by itself.
void QuestList::Set(bool isDone, Callback<const QuestRecord&> action) {
  _action = std::move(action);
  _t_quests.clear();
  for (const QuestRecord& quest : Global::DataManager()->GameDataTable()->m_t_quest_List) {
    // The tab of done quests takes those whose reward was taken. The other takes those not yet
    // rewarded that also have is_next set.
    if (isDone ? !quest->is_reward : quest->is_reward || !quest->is_next) continue;
    // Only quests with a table row get in, and the sort below relies on that when it dereferences
    // Find.
    if (QuestTable::Find(quest->id)) {
      _t_quests.push_back(quest);
    } else {
      Global::LogManager()->AddLog(LOG_TYPE::ERROR, "not found quest id");
    }
  }
  // Sorts by grade, lowest first, and within a grade puts what can be completed first, since false
  // comes before true. In grade 1, a quest that is ready has the key (1, false) and precedes (1,
  // true), yet both precede any of grade 2. Equal keys keep the order of the player's list.
  std::ranges::stable_sort(_t_quests, {}, [](const QuestRecord& quest) {
    return std::pair(QuestTable::Find(quest->id)->Quest_Grade, !ConditionFunction::CheckCanCompleteQuest(*quest));
  });
  SetContents(static_cast<int>(_t_quests.size()));
}

void QuestList::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  if (const auto quest = CastTo<QuestElement>(element)) quest->Set(_t_quests[static_cast<std::size_t>(index)], _action);
}

// ---- The page

ComponentParts QuestPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(QuestPage, _buttonUIModules, QuestList, _QuestListPanel, _emptyListMsgObject, _detailViewerButton,
              _npcConversationWidget, _npcSlotTransform, _questListNPCTransform);
  return {fields, {}};
}

Task QuestPage::OnEnterPage(Value data) {
  // The handler ignores the index that it is given, as Set asks tabs_ for the selected one.
  tabs_.Bind(_buttonUIModules, {this, [this](int) { Set(); }});
  ShowList();
  tabs_.Select(0);
  co_await Page::OnEnterPage(data);
}

void QuestPage::OnExitPage() {
  // The model is released before the base class leaves the page.
  npc_.Release();
  Page::OnExitPage();
}

void QuestPage::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  Set();
  Page::OnCSChangeGameDataTable(modifiedDataTypes);
}

void QuestPage::Set() {
  if (!QuestList) return;
  // Tab 1 holds the quests that are done; any other shows those under way.
  QuestList->Set(tabs_.Selected() == 1, {this, &QuestPage::OnQuestInformation});
  // Each tab has its own message for an empty list, at the same index. If there are quests, -1
  // matches none of them.
  ShowOnly(_emptyListMsgObject, QuestList->Count() == 0 ? tabs_.Selected() : -1);
}

void QuestPage::ShowList() {
  constexpr int kHost = 4;
  ShowNpc(kHost, _questListNPCTransform);
  SetActive(_QuestListPanel, true);
}

void QuestPage::OnQuestInformation(const QuestRecord& quest) {
  SetActive(_QuestListPanel, false);
  Global::PageManager()->AddWidget("Widgets/QuestDetailInfoWidget", Ref<QuestPage>(this),
                                   {this, [quest](const Ref<Widget>& widget) {
                                      if (const auto info = CastTo<QuestDetailInfoWidget>(widget)) info->Set(quest);
                                    }});
}

void QuestPage::OnCloseQuestInformation() {
  // The widget may also close when the page is no longer active; the list and its NPC must not be
  // brought back then.
  if (!GetActive()) return;
  ShowList();
  Set();
}

void QuestPage::SetNPCModel(int npcID) { ShowNpc(NpcStand::IndexOf(npcID), _npcSlotTransform); }

void QuestPage::ShowNpc(int index, const Ref<CharacterUISlot>& stand) {
  // The button for the viewer stays hidden until the callback brings the model, so that it can't
  // be used for the previous one.
  SetActive(_detailViewerButton, false);
  npc_.Show(index, stand, {this, [this](const Ref<SceneObject>& model) {
                             ShowViewer(_detailViewerButton, model);
                             if (_npcConversationWidget) _npcConversationWidget->SetNpc(model);
                           }});
}
