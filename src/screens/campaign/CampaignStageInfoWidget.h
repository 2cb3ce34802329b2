#pragma once
#include "battle/level/IngameSetting.h"
#include "screens/campaign/CampaignStartButtonUIModule.h"
#include "screens/campaign/StageInfoWidget.h"
#include "tables/HuntMissionTable.h"

struct BattleResultData;

// A stage of the campaign, or a hunt mission with its stage: who is there, what it brings, and the ways to play it.
class CampaignStageInfoWidget : public StageInfoWidget {
 public:
  using Stage = TBL::HuntTable::MonsterHunt::Handle;
  using Mission = TBL::HuntMissionTable::HuntMission::Handle;

  Ref<SceneObject> _starMarkObject;
  std::vector<Ref<SceneObject>> StarMarks;
  Ref<Text> _stageTitleText;
  Ref<Text> _moppingUpItemText;
  Ref<SceneObject> _moppingUpButtonObject;
  moppingUpButton _moppingUp1Button, _moppingUp10Button;
  Ref<CampaignStartButtonUIModule> _campaignStartButtonUIModule;

  // The rewards of a stage with a boss, of one without, and of a mission.
  Ref<SceneObject> _huntStage_boss_RewardObject;
  Ref<RewardItemElement> _classRewardItemElement;
  Ref<SceneObject> _classRewardClearObject;  // it was given already
  Ref<RewardItemUIModule> _Stage_Boss_rewardItemUIModule;
  Ref<SceneObject> _huntStage_normal_RewardObject;
  Ref<RewardItemUIModule> _stage_normal_rewardItemUIModule;
  Ref<SceneObject> _huntMissionRewardObject;
  Ref<RewardItemUIModule> _MissionItemUIModule, _stage_mission_rewardItemUIModule;

  void Set(const Stage& stage);
  void Set(const Mission& mission);
  const Stage& GetStage() const { return stage_; }

  void StartIngame() override;
  void ReceivedInGameStart(bool isAllowed) override;
  // Wins the stage so many times with tickets, or says what is missing.
  void RequestSingleGameMoppingUpTicket(int count);
  static ComponentParts Parts();

 private:
  void Show(const std::string& title, const std::string& description);
  void SetRewardItems(const Mission& mission);
  void SetClassReward();
  void SetClearPoint(bool isShown);
  void SetmoppingUpItem(bool isPlayable);
  void ReceivedSingleGameMoppingUpTicket(bool isDone, const std::shared_ptr<BattleResultData>& result);

  Stage stage_, asked_;  // the one that is shown, and the one that the server was asked for
  IngameBattleType battleType_ = IngameBattleType::None, askedType_ = IngameBattleType::None;
};
