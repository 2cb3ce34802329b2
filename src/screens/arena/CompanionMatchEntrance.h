#pragma once
#include "protocol/Battles.h"
#include "screens/arena/ArenaEntrance.h"
#include "ui/icons/CompanionIcon.h"

// The league in which companions fight alone: the player's standing, his party, and until when it is open.
class CompanionMatchEntrance : public Component, public ArenaEntrance {
 public:
  std::vector<Ref<CompanionIcon>> _companionIcon;
  std::vector<Ref<SceneObject>> _emptyIcon;  // beside each
  Ref<Image> _timeGauge;
  Ref<Text> _remainTime, _myRank, _myRankPer, _winText, _drawText, _loseText, _winPer, _battlePower;

  void RequestAndPrintAll() override;
  // Goes on to the room at once.
  void OnClickShortCut();
  void OnClickReady();
  void OnClickRewardList();
  static ComponentParts Parts();

 private:
  using Standing = std::shared_ptr<GameSlice::CompanionBattleResultInfo>;
  void ReceiveCompanionBattleUserInfo(bool success, const Standing& info);

  Standing _battleInfo;
};
