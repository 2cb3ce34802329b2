#pragma once
#include "protocol/Battles.h"
#include "server/Player.h"

// What the rules of all battle modes share.

// How the monsters of all battles think.
std::shared_ptr<GameSlice::waveMonsterAi> MonsterAi(const GameData& data);

// The name of a run that begins. Whoever ends it gives the name back.
std::string NameOfGame(Player& player);
// Ends the run that a record holds. Refuses where it is another one.
void EndGame(std::string& openGame, const std::string& ended, GameSlice::eErrorCode otherwise);
