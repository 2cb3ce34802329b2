#pragma once
#include "tables/HuntTable.h"
#include "ui/Widget.h"
#include "ui/rewards/RewardItemElement.h"

// What a bracket of the ranking gets.
class CampaignRankRewardListElement : public Component {
 public:
  std::vector<Ref<SceneObject>> _rankIconGroupObjectList;  // for the ranks 1 to 3, for several ranks, for a percentage
  Ref<Text> _beginRankTextOfRankIcon, _endRankTextOfRankIcon, _percentRankTextOfRankIcon, _rewardNameText;
  Ref<RewardItemUIModule> _rewardElementUIModule;

  void Set(const TBL::HuntTable::HuntRank& bracket);
  static ComponentParts Parts();

 private:
  void PrintRankIcon(const TBL::HuntTable::HuntRank& bracket);
  void SetRewardModule(const TBL::HuntTable::HuntRank& bracket);
};

class CampaignRankRewardWidget : public Widget {
 public:
  Ref<CampaignRankRewardListElement> _rewardListElement;  // made for each bracket

  void InitializeWidget(const Value& data) override;
  using Widget::InitializeWidget;
  static ComponentParts Parts();
};
