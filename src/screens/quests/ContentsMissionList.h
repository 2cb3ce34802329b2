#pragma once
#include "protocol/Quests.h"
#include "ui/lists/DynamicListGrid.h"
#include "ui/rewards/RewardItemElement.h"

// What a row tells of a mission, or of the step of an achievement that the player is at.
struct ContentsMissionInfo {
  std::string title;
  int needLevel = 0, contentsManagerID = 0;  // 0: nothing leads there
  std::int64_t reached = 0, target = 0;
  bool isComplete = false, canComplete = false;
  bool hidesProgress = false;
  RewardItemCollection rewards = {};
  std::function<void()> claim = {};
};

// How far it is and what it brings; a button takes that, or leads to where it is done.
class ContentsMissionElement : public DynamicListElement {
 public:
  Ref<Text> MsgText, ProgressText;
  Ref<Image> ProgressSlider;
  Ref<SceneObject> _progress;  // both
  Ref<RewardItemUIModule> _rewardElementUIModule;
  Ref<ButtonUIModule> _missionButtonUIModule;
  Ref<SceneObject> RewardButton, CompleteMark, CanCompleteMark;

  void Set(const ContentsMissionInfo& info);
  void OnReward() { claim_(); }
  static ComponentParts Parts();

 private:
  void SetCondition(const ContentsMissionInfo& info);
  std::function<void()> claim_;
};

// Missions or achievements: first what can be taken, last what is done.
class ContentsMissionList : public DynamicListGrid {
 public:
  using Daily = Database::game::t_daily_mission;
  using Weekly = Database::game::t_weekly_mission;
  using Achievement = Database::game::t_achievement;
  void OnSet(const List<std::shared_ptr<Daily>>& missions) { Show(missions); }
  void OnSet(const List<std::shared_ptr<Weekly>>& missions) { Show(missions); }
  void OnSet(const List<std::shared_ptr<Achievement>>& achievements) { Show(achievements); }
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;

 private:
  template <class Record>
  void Show(const List<std::shared_ptr<Record>>& records);
  std::optional<ContentsMissionInfo> InfoOf(const auto& mission);
  std::optional<ContentsMissionInfo> InfoOf(const Achievement& achievement);
  Callback<int, bool> Received(RewardItemCollection rewards);

  std::vector<ContentsMissionInfo> infos_;
};
