#pragma once
#include "battle/Forward.h"

#include <string>
#include <string_view>

// A character's AI from the AI tables.
namespace CharacterInfoHelper {

enum class AiTableType { Character = 0, Companion = 1, Monster = 2 };

// In place of what it has. A monster's rows are those that the game server sent for the battle, unless a setting wants
// the client's own.
void SetAiInfosFromDataTable(Character& owner, int aiId, AiTableType type);
// Makes ready whomever its skills summon.
void PreloadSummonMonsters(Character& owner);

// "SET(DONOTMOVE,true);SET(FORCEMOVEMAXSPEED,12)": settings without a column of their own. What can't be used is
// reported and left out.
void SetAiInfoExtraOptions(AI::AIController& aiController, std::string_view ExtraOptions);
void SetBattlePhaseExtraOptions(AI::BattlePhase& battlePhase, std::string_view ExtraOptions);

// Loads the music of a phase in the background, but none for those whom others have summoned.
void SetPhaseBgmSound(const Ref<Character>& owner, const std::shared_ptr<AI::BattlePhase>& battlePhase,
                      const std::string& bgmSoundPath);

}  // namespace CharacterInfoHelper
