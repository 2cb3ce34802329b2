/*
 * Declares the page for a finished duel, which shares ownership of the result it prints and keeps
 * one Fighter bound to itself.
 */
#pragma once
#include "network/BattleResultData.h"
#include "screens/arena/Fighter.h"
#include "ui/Page.h"

class RewardItemUIModule;

// How a duel has ended, and what it has changed.
class DualMatchResultSettlePage : public Page {
 public:
  // The order must match that of the objects in _titleObjectList. Count is the number of titles
  // and not a title.
  enum eTitleObjectType { Win, Draw, Lose, Count };

  Ref<CharacterUISlot> _myCharacterUISlot;
  std::vector<Ref<SceneObject>> _titleObjectList;  // by `eTitleObjectType`
  Ref<Text> _rankText, _addScoreText, _battleScoreText, _streakWinText;
  Ref<RewardItemUIModule> _rewardItemUIModule;

  Task OnEnterPage(Value battleResultData) override;
  void OnExitPage() override;
  static ComponentParts Parts();

 private:
  void Print();
  void PrintTitle();
  void PrintAddScore();
  void PrintReward();
  void OnUserInfo();

  std::shared_ptr<BattleResultData> _battleResultData;
  Fighter _myCharacter{this};
};
