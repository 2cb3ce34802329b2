#pragma once
#include "engine/widgets/Canvas.h"
#include "ui/Page.h"
#include "ui/data/ArenaData.h"
#include "ui/icons/CharacterUISlot.h"
#include "ui/icons/DisplayModel.h"

// Begins a round of the challenge: the player sees who comes, and then fights. Where the server doesn't answer in time
// he is back at the arena.
class MonsterChallengeMatchingPage : public Page {
 public:
  Ref<Text> _waitingTimeText;
  Ref<SceneObject> _searchImageObject, _monsterInfoObject;
  Ref<CanvasGroup> _canvasGroup;
  Ref<CharacterUISlot> _objectSlot;
  Ref<Text> _monsterNameText, _monsterElementText, _monsterBattlePowerText;

  Task OnEnterPage(Value monsterChallenge) override;
  void OnExitPage() override;
  static ComponentParts Parts();

 private:
  void RequestStart();
  Task LeadIntoBattle();
  void ShowMonsterInfoPanel(bool isShown);
  void ShowMonster();
  void StartBattle();

  GeneralClassForUI::MonsterChallengeForUI _monsterChallenge;
  int _waveGroupID = 0;  // of the round; 0 until the server has told it
  int visit_ = 0;        // an answer to an earlier one counts for nothing
  DisplayModel model_{this};
};
