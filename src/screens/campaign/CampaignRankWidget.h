#pragma once
#include "ui/Widget.h"
#include "ui/data/CampaignData.h"
#include "ui/icons/CompanionIcon.h"
#include "ui/lists/DynamicListGrid.h"

namespace GameSlice {
struct SinglegameRanker;
}

// A player of the ranking. A touch tells more of them.
class CampaignRankElement : public DynamicListElement {
 public:
  std::vector<Ref<Image>> _topRankIconImageList;  // of the first three ranks
  Ref<Text> _ratingText, _levelText, _nickText, _scoreText;
  Ref<Image> _meMarkImage, _meBackgroundImage;  // on the player's own row
  Ref<ButtonUIModule> _buttonUIModule;

  void Set(const GameSlice::SinglegameRanker& ranker, Callback<std::int64_t> action);
  static ComponentParts Parts();
};

class CampaignRankListUI : public DynamicListGrid {
 public:
  void OnSet(CharacterRequests::Rankers rankList);
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;

 private:
  CharacterRequests::Rankers rankList_;
};

// The campaign's ranking: where the player stands, and the others.
class CampaignRankWidget : public Widget {
 public:
  Ref<Text> _myLevelText, _myNickText, _myHighScoreText, _myScoreText, _myRatingText;
  Ref<CompanionIcon> _myCharacterIcon;
  Ref<Text> _remainTimeText;
  Ref<CampaignRankListUI> _rankListUI;
  // `ButtonList` has the button that lists the rewards.

  void InitializeWidget(const Value& campaignRankInfos) override;
  using Widget::InitializeWidget;
  void Update() override { PrintRemainTime(); }
  void OnRankRewardPopup();
  static ComponentParts Parts();

 private:
  void PrintBasicInfo();
  void PrintRemainTime();

  CampaignRankBasicInfo info_;
  DateTime openTime_;
};

// "3.4": the first decimal is cut off, and nobody is better than 0.1.
std::string ChangeRatingRateToString(float ratingRate);
// When the ranking was last settled: a day of the week and a time, as the tuning value says. None where it says no
// time.
std::optional<DateTime> LastCheckTime(int ddhhmm, DateTime now);
