#pragma once
#include "network/BattleResultData.h"
#include "ui/Page.h"
#include "ui/icons/CharacterUISlot.h"

// How a battle of the companions' league has ended, and what it has brought.
class CompanionMatchResultPage : public Page {
 public:
  std::vector<Ref<SceneObject>> _gameResult;  // by `eGameResult`
  Ref<Text> _rank, _score, _record;
  std::vector<Ref<SceneObject>> _winHonor, _killHonor;  // a mark for each
  std::vector<Ref<CharacterUISlot>> CharacterUISlots;

  Task OnEnterPage(Value battleResultData) override;
  void OnExitPage() override;
  void OnClickConfirm();
  static ComponentParts Parts();

 private:
  void Init(const BattleResultData& result);
  Task InitCompanionCharacter();

  std::vector<Ref<Character>> companions_;
};
