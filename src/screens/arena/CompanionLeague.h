#pragma once
#include "engine/widgets/Box.h"
#include "protocol/Companions.h"

#include <vector>

// What the screens of the companions' league tell of the player.
struct CompanionLeague {
  static const Database::game::t_companion_battle& Record();
  static std::vector<int> Party();  // its places; 0 is empty
  static bool IsPartyFull();
  static int PartyPower();
  static int WinRate();                                                    // in percent
  static void ShowHours(const Ref<Image>& gauge, const Ref<Text>& label);  // until when it is open
};
