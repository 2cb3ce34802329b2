#pragma once
#include "screens/campaign/StageInfoWidget.h"
#include "tables/MonsterAssaultTable.h"

// What is told of a den wherever it is shown: what it brings, who waits there, and how often one may still enter today.
class LowRaidStageInfoBaseWidget : public StageInfoWidget {
 public:
  using MonsterDen = TBL::MonsterAssaultTable::MonsterDen;

  Ref<Text> _entryCountText, _titleText;
  Ref<RewardItemUIModule> _contribution_rewardItemUIModule;

  virtual void Set(const MonsterDen::Handle& den);
  // Whether one may still enter. If not, the button offers another entry.
  static bool CheckEntry(const Ref<ButtonUIModule>& button);
  static RewardItemCollection RewardsOf(const MonsterDen& den);  // to everybody who wins there
  static ComponentParts Parts();

 protected:
  MonsterDen::Handle _tbl_MonsterDen;

 private:
  void Set_entryCount();
};

// In the party's room.
class LowRaidSettingInfoWidget : public LowRaidStageInfoBaseWidget {};

// In the list of dens, with the ways into a room: one that waits for players is searched for, or a new one is made.
class LowRaidStageInfoWidget : public LowRaidStageInfoBaseWidget {
 public:
  Ref<ButtonUIModule> _quickJoin_ButtonUIModule, _makeRoom_ButtonUIModule;
  Ref<SceneObject> _waitingPanel;  // while a room is searched for

  void Set(const MonsterDen::Handle& den) override;
  void OnDisabled() override;
  static ComponentParts Parts();

 private:
  void StartQuickJoin();
  Task Search(int search);
  void EndSearch();
  void CreateParty();
  void EnterRoom(std::int64_t room, const std::string& address);
  Callback<> Cancel() { return {this, &LowRaidStageInfoWidget::EndSearch}; }

  int search_ = 0;  // an answer to an earlier one counts for nothing
  bool isSearching_ = false;
};
