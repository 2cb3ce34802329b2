#pragma once
#include "battle/level/IngameSetting.h"
#include "network/BattleResultData.h"
#include "screens/battle/end/BattleStatisticsItem.h"
#include "screens/campaign/CampaignStartButtonUIModule.h"
#include "ui/Widget.h"

// How a battle of one player has ended: won or lost, in which time, with how many stars and by whom. From here the
// player goes back, on to other screens, or straight into the same battle once more.
class IngameSingleResultWidget : public Widget {
 public:
  // From its layout.
  enum resultType { campaignWin, minAttackWin, lose };
  std::vector<Ref<SceneObject>> GameResultImages;
  Ref<Text> BattleElapsedTimeText;
  Ref<SceneObject> CampaignNormalWinMarkObject;  // of a stage without stars
  Ref<SceneObject> StarMarkObject;
  std::vector<Ref<SceneObject>> StarMarks;
  float StarDelayTime = 0.3f;  // from one star to the next
  Ref<SceneObject> _campaignButtonObjects, _dungeonButtonObjects;
  Ref<CampaignStartButtonUIModule> _retry_Campaign_buttonUIModule;
  Ref<ButtonUIModule> _dungeon_mineAttack_retryButton;
  Ref<BattleStatisticsItem> _battleStatisticsItem;

  void InitializeWidget(const Value& battleResultData) override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  void Update() override;
  void SetConfirmAction(Callback<> action) { _action = std::move(action); }

  void OnConfirm();
  void OnExitButton();
  void OnLobbyButton();
  static ComponentParts Parts();

 private:
  void Init();
  void ShowElapsedTime(bool isWin);
  void ShowStars(bool isWin);
  void SetBattleStatistics(bool isWin);
  void UpdateStarImages();
  void LinkToGrowth();

  void SetRetryStartButton();
  void StartCampaignIngame();

  std::shared_ptr<BattleResultData> _battleResultData;
  Callback<> _action;
  int _clearPoint = 0, UpdateStaridx = 0;
  float _deltaTime = 0;
};
