#pragma once
#include "network/BattleResultData.h"
#include "screens/battle/end/LowRaidInGameListElement.h"
#include "ui/Widget.h"

// How a party raid has ended, and what each player's part in it was. After three seconds it goes on by itself.
class LowRaidInGameResultWidget : public Widget {
 public:
  Ref<LowRaidInGameListElement> _lowRaidInGameListElement;
  Ref<SceneObject> _winPanel, _losePanel;
  Ref<ButtonUIModule> _confirmButtonUIModule;

  void InitializeWidget(const Value& battleResultData) override;
  static ComponentParts Parts();

 private:
  bool IsWin() const;
  void SetPlayers();
  void ShowResultPage();
  Task WaitForEndGame();

  std::shared_ptr<BattleResultData> _battleResultData;
};
