#pragma once
#include "protocol/Stages.h"
#include "screens/campaign/CampaignStageInfoWidget.h"
#include "ui/lists/DynamicListGrid.h"
#include "ui/lists/SlideSection.h"

// A hunt mission, and what it pays.
class CampaignMissionListElement : public DynamicListElement {
 public:
  Ref<Text> _titleText, _objectiveText;
  Ref<RewardItemUIModule> _rewardItemUIModule;
  Ref<ButtonUIModule> _buttonUIModule;
  std::vector<Ref<SceneObject>> _modeImages;  // for a normal and for a hard stage

  void Set(int missionId, Callback<int> action);  // one that the tables don't know stays empty
  void SetPicked(int missionId);                  // marks it if it is this one
  void OnClick();                                 // as the player does
  static ComponentParts Parts();

 private:
  int id_ = 0;
};

class CampaignMissionList : public DynamicListGrid {
 public:
  using Missions = List<std::shared_ptr<Database::game::t_hunt_mission_item>>;

  // Picks the one again that was picked, or the first one where that has gone; 0 picks none.
  void Set(Missions missions, int picked, Callback<int> action);
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;
  void SetPicked(int missionId);

 private:
  Missions missions_;
  Callback<int> action_;
  int target_ = -1, picked_ = 0;
};

// The hunt missions that the server offers. Some sets are free each day, and more can be bought.
class CampaignRequestWidget : public SlideSection {
 public:
  Ref<CampaignMissionList> _campaignMissionList;
  Ref<Text> _completedMissionCountText, _resetCountText;
  Ref<ButtonUIModule> _resetButtonUIModule, _cashResetButtonUIModule;
  Ref<Text> _cashResetCostText;
  Ref<CampaignStageInfoWidget> _campaignStageInfoWidget;

  void InitializeWidget() override;
  using SlideSection::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames&) override { Set(); }
  static ComponentParts Parts();

 protected:
  void FillPanel(int missionId) override;
  void ClearMarks() override;

 private:
  void Set();
  void SetResetCount();
  void SetResetButtonUIModule(bool isRemainFree);
  void OnResetCashPopup();
  void RequestHuntMissionRefresh();

  int picked_ = 0;
};
