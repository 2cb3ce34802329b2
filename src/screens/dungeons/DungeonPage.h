#pragma once
#include "ui/Page.h"
#include "ui/Widget.h"
#include "ui/data/DungeonData.h"
#include "ui/icons/DetailViewer.h"
#include "ui/icons/NpcStand.h"

class NpcConversationWidget;

// The button of a content, with the entries that today still has.
class DungeonContentsButtonUI : public ButtonUIModule {
 public:
  Ref<Text> _limitText;

  void Set(int entrycount, Callback<> action);
  void ShowEntries(int entrycount);
  static ComponentParts Parts();
};

// The way to the dungeons: a button for each content, and the panel of the one that was chosen.
class DungeonPage : public Page {
 public:
  Ref<DungeonContentsButtonUI> _mineAttack_ButtonUIModule, _daily_ButtonUIModule, _lowRaid_ButtonUIModule;
  Ref<Widget> _mineAttack, _dailyDungeon, _lowRaid;  // one whose panel is missing is locked
  Ref<SceneObject> _listAside;                       // the guard, who makes room for what is told of a dungeon
  Ref<DetailViewerButton> _detailViewerButton;
  Ref<CharacterUISlot> _npcSlotTransform;
  Ref<NpcConversationWidget> _npcConversationWidget;

  Task OnEnterPage(Value dungeonData) override;
  void OnExitPage() override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  void OnContents(DungeonContents contents);
  static ComponentParts Parts();

 private:
  void Init();
  void SetButtons();
  void SetConversation(int pageFlowIndex);

  DungeonContents dungeonContents_ = DungeonContents::Daily;  // kept from visit to visit
  NpcStand npc_{this};
};
