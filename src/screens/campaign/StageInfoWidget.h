#pragma once
#include "screens/campaign/MonsterInfo.h"
#include "ui/rewards/RewardItemElement.h"

// Base of the panels that tell of a stage and start its battle. It lies in the layout of its page or section, which
// fills it; changes of the player's state have it filled again.
class StageInfoWidget : public Widget {
 public:
  Ref<Text> _huntDescText;
  Ref<RewardItemUIModule> _rewardItemUIModule;
  Ref<MonsterInfoUIModule> _monsterInfoUIModule;

  // What fills it as it is filled now. Each fill registers its own.
  void RegRefreshAction(Callback<> action) { refreshAction_ = std::move(action); }
  void SetMonsterInfoUI(std::span<const int> monsterIds);
  void OnPartyGroupSetting();

  // The start button asks the server, and its answer leads to the battle.
  virtual void StartIngame() {}
  virtual void ReceivedInGameStart(bool /*isAllowed*/) {}

  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();

 private:
  Callback<> refreshAction_;
};
