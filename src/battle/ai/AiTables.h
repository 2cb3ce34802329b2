#pragma once
#include "battle/Forward.h"

// A character's AI from the AI tables.
namespace CharacterInfoHelper {

enum class AiTableType { Character = 0, Companion = 1, Monster = 2 };

void SetAiInfosFromDataTable(Character& owner, int aiId, AiTableType type);
// Makes ready whomever its skills summon.
void PreloadSummonMonsters(Character& owner);

}  // namespace CharacterInfoHelper
