#pragma once
#include "tables/HuntTable.h"
#include "ui/Widget.h"
#include "ui/rewards/RewardItemElement.h"

enum class CampaignStageRewardState { able, disable, clear };  // enough stars, not enough, taken already

// A tier of a chapter's rewards: how many stars it needs, and whether it can be taken.
class CampaignStageRewardElement : public Component {
 public:
  using Tier = TBL::HuntTable::ChapterInfo::Handle;

  Ref<Text> _text;
  std::vector<Ref<SceneObject>> _campaignStageRewardStatesObject;  // by state
  Ref<Button> _button;

  void Set(const Tier& tier, int stars, Callback<CampaignStageRewardState, const Tier&> action);
  void OnClick();
  static ComponentParts Parts();

 private:
  Tier tier_;
  Callback<CampaignStageRewardState, const Tier&> action_;
  CampaignStageRewardState state_ = CampaignStageRewardState::disable;
};

// The stars of a chapter, and what they bring.
class CampaignStageRewardWidget : public EventHanlder {
 public:
  using Tier = CampaignStageRewardElement::Tier;

  Ref<Text> _userClearedPointText;
  Ref<Image> _gauge;
  std::vector<Ref<CampaignStageRewardElement>> _campaignStageRewardElement;

  void Set(int chapterId);
  static ComponentParts Parts();

 private:
  void OnReceiveitems(CampaignStageRewardState state, const Tier& tier);
  void ReceivedSingleGameStageReward(bool isDone, int tierId);

  int _chapterId = -1;
};

// Shows rewards before they are earned.
class CampaignStageRewardWindowWidget : public Widget {
 public:
  Ref<RewardItemUIModule> _rewardItemUIModule;
  Ref<SceneObject> EffectObject, NotEnoughText;
  Ref<Text> _titleText, _helpText;

  void InitializeWidget(const Value& rewardInfo) override;
  using Widget::InitializeWidget;
  Task RemoveDelay();  // closes it after a while, for whoever starts it
  static ComponentParts Parts();
};
