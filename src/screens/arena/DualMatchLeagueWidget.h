#pragma once
#include "protocol/Matches.h"
#include "tables/PvPTable.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"
#include "ui/lists/EntryGrid.h"
#include "ui/rewards/RewardItemElement.h"

// A player of the ranking. A touch tells more of them.
class DualMatchRankListUIElement : public DynamicListElement {
 public:
  std::vector<Ref<Image>> _topRankIconImageList;  // for the first three
  Ref<Text> _ratingText, _levelText, _nickText, _scoreText, _battleScoreText;
  Ref<Image> _meMarkImage, _meBackgroundImage;
  Ref<ButtonUIModule> _buttonUIModule;

  void Set(const GameSlice::MatchRankInfo& player);
  static ComponentParts Parts();
};

class DualMatchRankListUI : public EntryGrid<DualMatchRankListUIElement, GameSlice::MatchRankInfo> {};

// What tells of one league. It begins with the player's own, and arrows lead to the others.
class DualMatchLeaguePanel : public Component {
 public:
  using League = GameSlice::eDualmatch_League;

  Ref<Text> _leagueNameText;
  Ref<ButtonUIModule> _prevLeagueButton, _nextLeagueButton;

  void Open();
  static ComponentParts Parts();

 protected:
  virtual void PrintAll(League league) = 0;
  League Shown() const { return _leagueType; }

 private:
  void Show(League league);

  League _leagueType{};
};

class DualMatchLeagueRankPanel : public DualMatchLeaguePanel {
 public:
  Ref<DualMatchRankListUI> _rankListUI;
  static ComponentParts Parts();

 protected:
  void PrintAll(League league) override;
};

class DualMatchLeagueRewardPanel : public DualMatchLeaguePanel {
 public:
  Ref<RewardItemUIModule> _leagueRewardItemUIModule;
  std::vector<Ref<RewardItemUIModule>> _rankRewardItemUIModuleList;  // of the first three
  std::vector<Ref<Text>> _rankRewardRankNameText;
  static ComponentParts Parts();

 protected:
  void PrintAll(League league) override;
};

// The leagues of the duels: who is in them, and what they bring.
class DualMatchLeagueWidget : public Widget {
 public:
  enum eInfoType { kRank = 0, kReward = 1, kLeague = 2 };

  Ref<DualMatchLeagueRankPanel> _rankPanel;
  Ref<DualMatchLeagueRewardPanel> _rewardPanel;
  Ref<SceneObject> _leagueInfoGroupObject;

  void InitializeWidget(const Value& data) override;
  using Widget::InitializeWidget;
  static ComponentParts Parts();

 private:
  void OnInfoTypeButton(int type);

  static inline int _infoType = kRank;  // kept for the whole run
  TabButtons tabs_;
};

// A card with one player's name, level, power and rank.
class DualMatchPlayerMatchInfoPanel : public Component {
 public:
  Ref<Text> _nickText, _levelText, _combatPowerText, _rankText;

  void Init() { SetActive(Host(), false); }
  void Print(const std::string& nick, int level, int combatPower, int rank);
  void Print(const GameSlice::DisplayGameTables& playerInfo);
  static ComponentParts Parts();
};
