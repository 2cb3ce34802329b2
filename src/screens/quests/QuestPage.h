#pragma once
#include "protocol/Quests.h"
#include "ui/NpcConversationWidget.h"
#include "ui/Page.h"
#include "ui/controls/TabButtons.h"
#include "ui/icons/DetailViewer.h"
#include "ui/icons/NpcStand.h"
#include "ui/lists/DynamicListGrid.h"

using QuestRecord = std::shared_ptr<Database::game::t_quest>;

// A quest in the list: how far it is, or what keeps the player from it.
class QuestElement : public DynamicListElement {
 public:
  Ref<Text> QuestText, _questQuantity, LockText;
  Ref<SceneObject> CompleteMark, CanCompleteMark, _mainQuestMark, _subQuestMark, LockMark;

  void Set(QuestRecord quest, Callback<const QuestRecord&> action);
  void OnConfirm() { _action(_t_quest); }
  static ComponentParts Parts();

 private:
  QuestRecord _t_quest;
  Callback<const QuestRecord&> _action;
};

// The quests to do, or those that are done; main quests first.
class QuestList : public DynamicListGrid {
 public:
  void Set(bool isDone, Callback<const QuestRecord&> action);
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;

 private:
  std::vector<QuestRecord> _t_quests;
  Callback<const QuestRecord&> _action;
};

// The player's quests, and beside them who gives them. One that is touched tells of itself in a widget over the page.
class QuestPage : public Page {
 public:
  std::vector<Ref<ButtonUIModule>> _buttonUIModules;  // to do, done
  Ref<::QuestList> QuestList;
  Ref<SceneObject> _QuestListPanel;                   // makes room for that widget
  std::vector<Ref<SceneObject>> _emptyListMsgObject;  // one for each tab
  Ref<DetailViewerButton> _detailViewerButton;
  Ref<NpcConversationWidget> _npcConversationWidget;
  Ref<CharacterUISlot> _npcSlotTransform, _questListNPCTransform;  // of who speaks, and beside the list

  Task OnEnterPage(Value data) override;
  void OnExitPage() override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  void OnQuestInformation(const QuestRecord& quest);
  void OnCloseQuestInformation();
  void SetNPCModel(int npcID);
  static ComponentParts Parts();

 private:
  void Set();
  void ShowList();
  void ShowNpc(int index, const Ref<CharacterUISlot>& stand);

  TabButtons tabs_;
  NpcStand npc_{this};
};
