/*
 * Plays a quest's dialogue line by line and lets its last line lead to a server request, either to
 * start the quest or to take its reward. InitializeWidget decides once whether the quest can be
 * completed, and SetConverSation uses that to choose what the last line offers. Touches and
 * attempts to close both move one counter towards that line. Answers may arrive after the widget
 * was closed or given another quest, so Close and the start's confirmation compare quest ids
 * first.
 */
#include "screens/quests/QuestWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "network/NetworkManager.h"
#include "network/requests/QuestRequests.h"
#include "player/NotificationManager.h"
#include "player/Quest.h"
#include "player/Tutorial.h"
#include "tables/MessageTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/items/AcquisitionPathWidget.h"
#include "ui/rewards/Rewards.h"

using TBL::QuestTable::QuestTable;
using UIExtension::Table::Quest::ConditionFunction;

static void LogFault(std::string_view text) { Global::LogManager()->AddLog(LOG_TYPE::ERROR, text); }

ComponentParts QuestWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(QuestWidget, _npcSlotTransform, NpcName, _npcSubNameText, ConversationText, ConversationBoxObject,
              PanelButton, ArrowPoint, _buttonsPanelGroupObject, _confirmButtonGroupObject, _completeButtonGroupObject,
              _acquisitionPathListElement);
  static constexpr NamedOperation operations[] = {OPERATION(QuestWidget, OnClick)};
  return {fields, operations};
}

void QuestWidget::InitializeWidget(const Value& quest) {
  const auto* const record = quest.Get<std::shared_ptr<Database::game::t_quest>>();
  // Reset ahead of the early return, because FinalizeWidget reads it and would otherwise still see
  // the last quest's reward.
  rewardState = false;
  _t_quest = record ? *record : nullptr;
  if (_t_quest && _t_quest->is_reward) LogFault("Already got quest reward");
  NpcConversations = _t_quest ? ConditionFunction::FindDialogue(*_t_quest) : ConditionFunction::Dialogue();
  // An absent quest ends here too, as it has no lines; past this point _t_quest is set. Without
  // lines OnRemoveSelf has nothing to jump to and closes at once.
  if (NpcConversations.empty()) return OnRemoveSelf();
  _isCanComplete = ConditionFunction::CheckCanCompleteQuest(*_t_quest);
  _NpcConversationsCount = 0;
  Widget::InitializeWidget(quest);
  SetActive(ConversationBoxObject, false);
  SetConverSation(*NpcConversations[0]);
}

// The reward's popup asks for the next notice itself.
void QuestWidget::FinalizeWidget() {
  npc_.Release();
  // Answers still on their way then find no quest, so confirm and Close do nothing.
  _t_quest = nullptr;
  Widget::FinalizeWidget();
  if (!rewardState && Global::NotificationManager()) Global::NotificationManager()->EventNotifyRefresh();
}

void QuestWidget::SetConverSation(const Dialogue& dialogue) {
  const bool isLast = ConditionFunction::IsLast(dialogue);
  SetActive(PanelButton, !isLast);
  SetActive(ArrowPoint, !isLast);
  SetActive(_buttonsPanelGroupObject, isLast);
  // Stays hidden even on the last line until QuestStart confirms. It has to come before QuestStart
  // begins, which may confirm without asking the server.
  SetActive(_confirmButtonGroupObject, false);
  SetActive(_completeButtonGroupObject, isLast && _isCanComplete);
  if (isLast && !_isCanComplete) {
    const auto row = QuestTable::Find(_t_quest->id);
    if (_acquisitionPathListElement && row) {
      _acquisitionPathListElement->SetShortcutButton(row->QuestLocationType, row->QuestLocationValue);
    }
    // The tutorial would lead the player back at once.
    SetActive(_acquisitionPathListElement, !FindTutorial(*Global::DataManager()->GameDataTable()));
    StartCustomCoroutine(QuestStart());
  }
  // Looked up after the buttons are set, so a line without a script can still be passed and the
  // last one still starts the quest.
  const auto script = TBL::MessageTable::NPCScript::Find(dialogue.Script_ID);
  if (!script) return;
  npc_.Show(NpcStand::IndexOf(script->NPC_ID), _npcSlotTransform);
  SetText(NpcName, script->NPC_Name);
  SetText(_npcSubNameText, script->NPC_SubName);
  SetText(ConversationText, script->Script);
  SetActive(ConversationBoxObject, true);
}

// Whoever has no time to listen gets the quest all the same. It would be offered again on each page.
void QuestWidget::OnRemoveSelf() {
  // With three lines and the first one showing, 0 + 1 is below 3, so the counter jumps to 2 and
  // the last line comes. The next call finds 3 >= 3 and closes.
  if (!_t_quest || _NpcConversationsCount + 1 >= NpcConversations.size()) return Widget::OnRemoveSelf();
  _NpcConversationsCount = NpcConversations.size() - 1;
  SetConverSation(*NpcConversations.back());
}

void QuestWidget::OnClick() {
  if (!_t_quest) return;
  if (_NpcConversationsCount + 1 < NpcConversations.size()) {
    return SetConverSation(*NpcConversations[++_NpcConversationsCount]);
  }
  // The counter is at its end here, so OnRemoveSelf really closes.
  _isCanComplete ? OnQuestRewardRequest() : OnRemoveSelf();
}

// ---- What the server is asked

// One request runs at a time, so this one waits for its turn. A quest that is under way is only told of again.
Task QuestWidget::QuestStart() {
  const auto confirm = [this](int quest_id, bool result) {
    if (!result) LogFault("quest start receive error");
    if (_t_quest && _t_quest->id == quest_id) SetActive(_confirmButtonGroupObject, true);
  };
  // Copied before the wait, during which _t_quest can be cleared or replaced.
  const int id = _t_quest->id;
  if (_t_quest->is_next) co_return confirm(id, true);
  co_await Until([] { return !Global::NetworkManager()->IsNotworkProcessing(); });
  if (!_t_quest || _t_quest->id != id) co_return;  // another one has been opened meanwhile
  const auto failed = [this, id](GameSlice::eErrorCode code, const std::exception_ptr&) {
    Global::UIManager()->ShowError(code, {this, [this, id] { Close(id); }});
  };
  Requests<QuestRequests>().RequestQuestStart(id, {this, confirm}, {this, failed});
}

void QuestWidget::OnQuestRewardRequest() {
  if (_t_quest->id == 0) {
    LogFault("quest id is wrong");
    return OnRemoveSelf();
  }
  const auto failed = [this, id = _t_quest->id](GameSlice::eErrorCode code, const std::exception_ptr&) {
    Global::UIManager()->ShowError(code);
    Close(id);
  };
  Requests<QuestRequests>().RequestQuestReward(_t_quest->id, {this, &QuestWidget::ReceivedQuestReward}, {this, failed});
}

void QuestWidget::ReceivedQuestReward(int quest_id, bool, bool result) {
  constexpr int kRewards = 120080, kFirstWithPopup = 100;
  // Looked up by the answered id, as _t_quest may be empty by now.
  const auto row = QuestTable::Find(quest_id);
  if (!result) LogFault("quest reward false");
  if (result && row && quest_id >= kFirstWithPopup) {
    const auto rewards = std::make_shared<RewardItemCollection>(GetRewardCollection(*row));
    // An empty collection leaves this false, so that FinalizeWidget still asks for the next
    // notice. It is set before Close, which can lead there.
    rewardState = rewards->Count() > 0;
    if (rewardState) Global::UIManager()->ShowRewards(UIExtension::TextExtension::GetText(kRewards), rewards);
  }
  Close(quest_id);
}

void QuestWidget::Close(int quest_id) {
  if (_t_quest && _t_quest->id == quest_id) OnRemoveSelf();
}
