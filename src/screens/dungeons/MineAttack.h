#pragma once
#include "network/RequestTypes.h"
#include "screens/dungeons/MineAttackStageInfoWidget.h"
#include "ui/lists/DynamicListGrid.h"
#include "ui/lists/SlideSection.h"

// A floor of the mine: whether it can be entered, and what has become of its gold.
class MineAttackElement : public DynamicListElement {
 public:
  Ref<SceneObject> _recommandCombatPowObject;
  Ref<Text> _recommandCombatPowText, _titleText;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _goldObject;
  Ref<Text> _goldRewardText;
  Ref<SceneObject> _canGainGoldMark, _clearedMask;  // its gold can be collected today, or was
  Ref<SceneObject> _invasionObject, _entryEnableMark, _blockmark, _lockmark;

  // The party's power is for the colour of the recommended one.
  void SetInfo(const MineFloors::Floor& floor, int partyPower, Callback<int> action);
  void Mark(bool isChosen);
  static ComponentParts Parts();
};

class MineAttackList : public DynamicListGrid {
 public:
  // Scrolls to the first invasion, or to where the player stands.
  void Set(Callback<int> action);
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;
  void ShowFloor(int id);
  void ChooseFloor(int id);  // 0 for none
  void Mark(const Ref<DynamicListElement>& element, bool isChosen) override;

 private:
  Callback<int> action_;
  int partyPower_ = 0;
};

// The endless mine: its floors, its gold, and what has come back to floors that were cleared.
class MineAttack : public SlideSection {
 public:
  Ref<MineAttackList> _mineAttackList;
  Ref<MineAttackStageInfoWidget> _mineAttackStageInfoWidget;
  Ref<SceneObject> _alarmObject;
  Ref<Text> _alarmText;
  Ref<ButtonUIModule> _alarmButtonUIModule;
  Ref<SceneObject> _miningGoldObject, _miningGoldNotify;
  Ref<ButtonUIModule> _miningGoldButtonUIModule;
  Ref<Text> _miningGoldText;

  void InitializeWidget() override;
  using SlideSection::InitializeWidget;
  static ComponentParts Parts();

 protected:
  void FillPanel(int floorId) override;
  void ClearMarks() override;

 private:
  void Init();
  void ReceiveMonsterAssaultMineAttackInfo(bool result);
  void SetMiningGold();
  void SetAlarmMessage();
  void Collect(MineFloors::Gold gold);
  void RequestMineAttackReward(int miningGold);
  RequestFailed CloseOnFailure();
};
