/*
 * Makes TellMonsterAi the rule for the start of an arena challenge.
 */
#include "protocol/GameServer.h"
#include "server/Battles.h"
#include "server/Rules.h"

using namespace GameSlice::GameServer;

const AddRules rules{On<ArenaGameChallengeStart>(TellMonsterAi)};
