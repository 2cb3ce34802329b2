#pragma once
#include "network/BattleResultData.h"
#include "ui/Widget.h"
#include "ui/rewards/RewardItemElement.h"

// How a round of a monster challenge has ended, and what it has earned.
class IngameMonsterChallengeResultWidget : public Widget {
 public:
  enum resultType { kWin, kLose };
  std::vector<Ref<SceneObject>> GameResultImages;
  Ref<RewardItemUIModule> _rewardElementUIModule;
  Ref<Text> _roundText;

  void InitializeWidget(const Value& battleResultData) override;
  void SetConfirmAction(Callback<> action) { _action = std::move(action); }
  void OnConfirm();
  void OnExitButton();  // to the entrance of the challenge
  static ComponentParts Parts();

 private:
  void Init(const BattleResultData& result);
  void SetReward();
  void PrintRoundInfo();

  Callback<> _action;
};
