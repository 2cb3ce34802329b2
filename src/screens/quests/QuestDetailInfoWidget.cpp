/*
 * Shows one quest with its objectives, rewards and conversation, and works together with the
 * QuestPage that opened it. InitializeWidget takes the page and Set takes the quest, in that
 * order, for the first clears what the second stores. Set picks the line of conversation to begin
 * with, and SetConverSation draws it, chooses the buttons that go with it and has the page show
 * the speaker. A change of the player's state leads through RefreshData back to Set. On closing,
 * the page is told to bring its list back.
 */
#include "screens/quests/QuestDetailInfoWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/util/StringUtil.h"
#include "player/Quest.h"
#include "protocol/PlayerState.h"
#include "screens/quests/QuestPage.h"
#include "tables/CharacterTable.h"
#include "tables/HuntTable.h"
#include "tables/ItemTable.h"
#include "tables/MessageTable.h"
#include "tables/MonsterTable.h"
#include "ui/PageManager.h"
#include "ui/items/AcquisitionPathWidget.h"
#include "ui/rewards/Rewards.h"

using Database::game::t_quest;
using TBL::QuestTable::QuestTable;
using namespace UIExtension::Table::Quest;

ComponentParts QuestDetailInfoWidget::Parts() {
  using Widget = QuestDetailInfoWidget;
  static constexpr Member fields[] =
      MEMBERS(Widget, _rewardUIModule, QuestTitleText, DescriptionText, ObjectiveText, _conversationText,
              _conversationNpcName, _mainQuestMark, _subQuestMark, QuestCompleteMark, _conversationNextMark,
              _questCanCompleteBtn, _conversationNextBtn, _acquisitionPathForShortcutButton);
  static constexpr NamedOperation operations[] = {OPERATION(Widget, OnQuestWidget)};
  return {fields, operations};
}

void QuestDetailInfoWidget::InitializeWidget(const Value& questPage) {
  const auto* const page = questPage.Get<Ref<QuestPage>>();
  // Without a page the widget removes itself, and the base class isn't initialized. The quest is
  // cleared, so RefreshData and OnQuestWidget do nothing until Set has been called.
  _questPage = page ? *page : nullptr;
  _t_quest = nullptr;
  if (!_questPage) return OnRemoveSelf();
  Widget::InitializeWidget(questPage);
}

void QuestDetailInfoWidget::FinalizeWidget() {
  Widget::FinalizeWidget();
  // The page may be missing if InitializeWidget was given none.
  if (_questPage) _questPage->OnCloseQuestInformation();
}

// What the quest aims at; empty where the tables don't know it.
static std::string NameOfObjective(int type, int id) {
  const auto name = [](const auto& row, auto column) { return row ? (*row).*column : std::string(); };
  // Kinds of quests are told apart by ranges, so the order of these tests matters: each relies on
  // the ones before having taken the lower types. A type between kStageQuest and kOtherQuest names
  // a character; from kOtherQuest on there is no name.
  if (type < kItemQuest) return name(TBL::MonsterTable::Monster::Find(id), &TBL::MonsterTable::Monster::Name);
  if (type < kStageQuest) return name(TBL::ItemTable::Item::Find(id), &TBL::ItemTable::Item::Name);
  if (type == kStageQuest) return name(TBL::HuntTable::MonsterHunt::Find(id), &TBL::HuntTable::MonsterHunt::Hunt_Title);
  if (type < kOtherQuest) return name(TBL::CharacterTable::Character::Find(id), &TBL::CharacterTable::Character::Name);
  return "";
}

// A line for each objective, with how far it is. Some have no name.
static std::string Objectives(const QuestTable& row, const t_quest& quest) {
  std::string lines;
  // The record's two lists may differ in length, and from the table's too; only what all three
  // have is listed. Three objectives with two counts give at most two lines.
  const std::size_t known = std::min(quest.next_quantity.size(), quest.objective_quantity.size());
  for (std::size_t i = 0; i < std::min(row.Objective_ID.size(), known); ++i) {
    // A class quest lists only the objective at the index from ClassObjective and skips the rest.
    if (row.Quest_type == kClassQuest && i != ConditionFunction::ClassObjective()) continue;
    const int id = row.Objective_ID[i];
    const std::string name = id == 0 ? "" : NameOfObjective(row.Quest_type, id);
    // ID 0 stands for an objective without a name, which is asked if its quantity in the table
    // isn't 0; with 4 reached of 10 its line is just "4/10". Any other ID needs a name, so one
    // that the tables don't know is left out.
    const bool isAsked = id == 0 ? row.Objective_quantity[i] != 0 : !name.empty();
    if (!isAsked) continue;
    if (!name.empty()) lines += StringUtil::Format("<color=yellow>{0}</color> ", name);
    lines += StringUtil::Format("{0}/{1}\n", quest.next_quantity[i], quest.objective_quantity[i]);
  }
  return lines;
}

void QuestDetailInfoWidget::Set(const std::shared_ptr<t_quest>& quest) {
  const auto row = QuestTable::Find(quest->id);
  // An unknown quest is logged, and the widget keeps what it showed before.
  if (!row) return Global::LogManager()->AddLog(LOG_TYPE::ERROR, "QuestDetailInfoWidget");
  // Stored before the conversation is set, because SetConverSation reads it.
  _t_quest = quest;
  if (_rewardUIModule) _rewardUIModule->SetInfo(GetRewardCollection(*row));
  SetText(QuestTitleText, row->QuestTitle);
  SetText(DescriptionText, row->QuestDescription);
  SetText(ObjectiveText, Objectives(*row, *quest));
  SetActive(_mainQuestMark, row->Quest_Grade == kMainQuest);
  SetActive(_subQuestMark, row->Quest_Grade != kMainQuest);
  // Under way, the last words tell what is to be done; afterwards the player may hear the thanks again.
  NpcConversations = ConditionFunction::LinesOf(*row, quest->is_reward);
  // With no lines, size() - 1 below would wrap round to a huge index.
  if (NpcConversations.empty()) return;
  // Of four lines, a quest under way begins at index 3 and one already rewarded at index 0.
  _currentNpcConversation = quest->is_reward ? 0 : NpcConversations.size() - 1;
  SetConverSation(*NpcConversations[_currentNpcConversation]);
}

void QuestDetailInfoWidget::SetConverSation(const Dialogue& dialogue) {
  const bool isLast = ConditionFunction::IsLast(dialogue), isDone = _t_quest->is_reward;
  // What can be done about the quest is offered only with the last line. There, the shortcut shows
  // only if the quest is neither rewarded nor ready to be completed.
  const bool canComplete = isLast && ConditionFunction::CheckCanCompleteQuest(*_t_quest);
  SetActive(_conversationNextMark, !isLast);
  if (_conversationNextBtn) {
    // On the last line the button gets an empty callback, which replaces the one that led on from
    // the line before.
    _conversationNextBtn->SetButtonAction(
        true, isLast ? Callback<>() : Callback<>(this, &QuestDetailInfoWidget::OnNextConversation));
  }
  SetActive(QuestCompleteMark, isLast && isDone);
  SetActive(_questCanCompleteBtn, canComplete);
  if (_questCanCompleteBtn)
    _questCanCompleteBtn->SetButtonAction(true, {this, &QuestDetailInfoWidget::OnCanCompleteBtn});
  SetActive(_acquisitionPathForShortcutButton, isLast && !isDone && !canComplete);
  const auto row = QuestTable::Find(_t_quest->id);
  if (_acquisitionPathForShortcutButton && row) {
    _acquisitionPathForShortcutButton->SetShortcutButton(row->QuestLocationType, row->QuestLocationValue);
  }
  if (_questPage) _questPage->SetNPCModel(dialogue.NPC_ID);
  const auto script = TBL::MessageTable::NPCScript::Find(dialogue.Script_ID);
  // Without a script the name and the text stay as they were, though the marks and the speaker
  // have changed already.
  if (!script) return;
  SetText(_conversationNpcName, script->NPC_Name);
  SetText(_conversationText, script->Script);
}

void QuestDetailInfoWidget::OnNextConversation() {
  // Adding 1 to the index avoids taking 1 from a size that may be 0. At the last line nothing
  // happens.
  if (_currentNpcConversation + 1 < NpcConversations.size()) {
    SetConverSation(*NpcConversations[++_currentNpcConversation]);
  }
}

void QuestDetailInfoWidget::RefreshData() {
  if (!_t_quest) return;
  const auto& quests = Global::DataManager()->GameDataTable()->m_t_quest_List;
  // Looks the quest up again by its ID, since the state may now hold another record for it. Set
  // then starts the conversation anew at its first or last line. A quest that is no longer listed
  // stays on show as it was.
  const auto found = std::ranges::find(quests, _t_quest->id, &t_quest::id);
  if (found != quests.end()) Set(*found);
}

void QuestDetailInfoWidget::OnQuestWidget() {
  if (_t_quest && !ConditionFunction::FindDialogue(*_t_quest).empty()) OnCanCompleteBtn();
}

void QuestDetailInfoWidget::OnCanCompleteBtn() { Global::PageManager()->AddWidget("Widgets/QuestWidget", _t_quest); }
