#pragma once
#include "screens/quests/ContentsMissionList.h"
#include "ui/Page.h"
#include "ui/controls/AccumulateRewardButtonUIModule.h"
#include "ui/controls/TabButtons.h"

// The missions of the day and of the week. The more of them are done, the more chests can be opened.
class ContentsMissionPage : public Page {
 public:
  std::vector<Ref<ButtonUIModule>> _buttonUIModules;  // daily, weekly
  Ref<::ContentsMissionList> ContentsMissionList;
  Ref<Text> _rewardPointText;
  std::vector<Ref<AccumulateRewardButtonUIModule>> _accumulateRewardButtonUIModules;  // for each reward of a category

  Task OnEnterPage(Value data) override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();

 private:
  void OnToggle(int index);
  void Show(int category, const auto& missions);
  void SetRewardBox(int category, int currentCount, int maxCount);
  void RequestMissionProgressRewardAsync(int rewardID);

  TabButtons tabs_;
  int toggleindex = 0;  // kept from visit to visit
};

// What the player has done since his first day, each with a reward for the next step.
class AchievementPage : public Page {
 public:
  Ref<::ContentsMissionList> ContentsMissionList;

  Task OnEnterPage(Value data) override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();

 private:
  void Set();
};
