#pragma once
#include "core/EventHanlder.h"
#include "engine/widgets/Box.h"

// What a stage recommends, in a colour that tells whether the party is up to it.
struct PartyPower {
  static std::string Text(int recommended, int party);
};

// Shows the combat power of the player's party, and keeps it right.
class BattlePower : public EventHanlder {
 public:
  Ref<Text> BattlePowerText;

  void Set();
  int GetBattlePow() const { return battlePow_; }
  void OnCSChangeGameDataTable(const ChangedNames&) override { Set(); }
  void OnEnabled() override;
  static ComponentParts Parts();

 private:
  int battlePow_ = 0;
};
