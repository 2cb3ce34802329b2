#pragma once
#include "engine/widgets/Box.h"
#include "ui/icons/CharacterUISlot.h"
#include "ui/icons/DisplayModel.h"

// The player's character in a party editor: its model without weapons, its level and its power.
class PartyLeader : public Component {
 public:
  Ref<CharacterUISlot> _characterUISlot;
  Ref<Text> _pcLevelText, _pcBattlePowText;

  // Loads the model once. Fails where it can't be made.
  Task Show();
  void Release();
  int Power() const { return power_; }
  static ComponentParts Parts();

 private:
  void ShowWeapons(bool isShown) const;

  DisplayModel model_{this};
  int power_ = 0;
};
