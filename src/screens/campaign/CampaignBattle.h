#pragma once
#include "battle/level/IngameSetting.h"
#include "network/RequestTypes.h"
#include "tables/HuntTable.h"

// The way into a battle of the campaign, from a stage's panel or once more from its result.

// Asks the server. Who lacks stamina is told so, and nothing is asked.
void RequestCampaignBattle(const TBL::HuntTable::MonsterHunt::Handle& stage, Callback<bool> received);
// Goes there, once the server has agreed.
void StartCampaignBattle(const TBL::HuntTable::MonsterHunt::Handle& stage, IngameBattleType type);
