#pragma once
#include "protocol/Quests.h"
#include "tables/QuestTable.h"
#include "ui/Widget.h"
#include "ui/rewards/RewardItemElement.h"

class AcquisitionPathListElement;
class QuestPage;

// A quest in full, over the page that lists it: what it asks and brings, and what was said last. Opened with the page,
// then told the quest.
class QuestDetailInfoWidget : public Widget {
 public:
  Ref<RewardItemUIModule> _rewardUIModule;
  Ref<Text> QuestTitleText, DescriptionText, ObjectiveText, _conversationText, _conversationNpcName;
  Ref<SceneObject> _mainQuestMark, _subQuestMark, QuestCompleteMark, _conversationNextMark;
  Ref<ButtonUIModule> _questCanCompleteBtn, _conversationNextBtn;
  Ref<AcquisitionPathListElement> _acquisitionPathForShortcutButton;  // leads to where the quest is done

  void InitializeWidget(const Value& questPage) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void OnCSChangeGameDataTable(const ChangedNames&) override { RefreshData(); }
  void Set(const std::shared_ptr<Database::game::t_quest>& quest);
  void RefreshData();
  void OnCanCompleteBtn();
  void OnQuestWidget();  // for a button of a layout: opens the conversation, if there is one
  void OnNextConversation();
  static ComponentParts Parts();

 private:
  using Dialogue = TBL::QuestTable::QuestDialogue;
  void SetConverSation(const Dialogue& dialogue);

  std::shared_ptr<Database::game::t_quest> _t_quest;
  std::vector<const Dialogue*> NpcConversations;
  std::size_t _currentNpcConversation = 0;
  Ref<QuestPage> _questPage;
};
