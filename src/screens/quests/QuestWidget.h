#pragma once
#include "protocol/Quests.h"
#include "tables/QuestTable.h"
#include "ui/Widget.h"
#include "ui/icons/NpcStand.h"

class AcquisitionPathListElement;

// The conversation in which somebody gives the player a quest, or thanks him for it. A touch goes on; the last line of
// the beginning starts the quest by itself, a touch on that of the end takes the reward. Opened with the quest.
class QuestWidget : public Widget {
 public:
  Ref<CharacterUISlot> _npcSlotTransform;
  Ref<Text> NpcName, _npcSubNameText, ConversationText;
  Ref<SceneObject> ConversationBoxObject, PanelButton, ArrowPoint;
  Ref<SceneObject> _buttonsPanelGroupObject, _confirmButtonGroupObject, _completeButtonGroupObject;
  Ref<AcquisitionPathListElement> _acquisitionPathListElement;  // leads to where the quest is done

  void InitializeWidget(const Value& quest) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void OnRemoveSelf() override;  // goes to the last line first
  void OnClick();
  static ComponentParts Parts();

 private:
  using Dialogue = TBL::QuestTable::QuestDialogue;
  void SetConverSation(const Dialogue& dialogue);
  Task QuestStart();
  void OnQuestRewardRequest();
  void ReceivedQuestReward(int quest_id, bool is_character_levelup, bool result);
  void Close(int quest_id);  // another one may have been opened meanwhile

  std::shared_ptr<Database::game::t_quest> _t_quest;
  std::vector<const Dialogue*> NpcConversations;
  std::size_t _NpcConversationsCount = 0;
  bool _isCanComplete = false, rewardState = false;
  NpcStand npc_{this, NpcStand::Own};
};
