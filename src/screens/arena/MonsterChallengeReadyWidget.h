#pragma once
#include "screens/campaign/PartyMemberEdit.h"
#include "screens/campaign/PartySettingElement.h"
#include "ui/Widget.h"
#include "ui/data/ArenaData.h"
#include "ui/rewards/RewardItemElement.h"

// One round of a challenge: what it brings, and whether it is won, lost, the next one, or still to come.
class MonsterChallengeRoundInfoElement : public Component {
 public:
  Ref<Text> _roundNumText;
  Ref<RewardItemUIModule> _rewardUIModule;
  std::vector<Ref<SceneObject>> _clearStateObjectList, _failStateObjectList, _readyStateObjectList,
      _closeStateObjectList;

  void PrintAll(const GeneralClassForUI::MonsterChallengeForUI& challenge, int round);
  static ComponentParts Parts();

 private:
  void PrintReward(const GeneralClassForUI::MonsterChallengeForUI& challenge, std::size_t round);
};

// The rounds of a challenge, and the way into the next one. Closed by the player it leaves the arena's page as new.
class MonsterChallengeReadyWidget : public Widget {
 public:
  enum eDetailPanelState { Info = 0, AllClear = 1 };
  enum eButtonSetState { Ready = 0, Confirm = 1 };

  std::vector<Ref<MonsterChallengeRoundInfoElement>> _roundInfoUIList;
  std::vector<Ref<SceneObject>> _detailPanelStateList;  // by `eDetailPanelState`
  Ref<Text> _titleOfDetailPanelText, _commentOfDetailPanelText;
  std::vector<Ref<SceneObject>> _buttonSetStateList;  // by `eButtonSetState`

  void InitializeWidget(const Value& monsterChallenge) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  static ComponentParts Parts();

 private:
  void PrintAll();
  void PrintDatailPanel();
  void OnMatchingStartButton();
  void StartMatching();
  void OnGiveupButton();

  GeneralClassForUI::MonsterChallengeForUI _monsterChallenge;
};

// The party of a challenge, whose wounds stay from round to round.
class MonsterChallengePartyMemberEdit : public PartyMemberEdit {
 public:
  std::vector<Ref<PartySettingElement>> _partyElementList;  // the player's character, then its companions
  Ref<Text> _battlePowerText;

  static ComponentParts Parts();

 protected:
  void Set() override;
  void SetPartyIcons() override;
  void PartyGroupSetting() override;
  void OnPartyGroupSetting(const std::vector<int>& groupMemberids) override;
};
