#include "battle/ai/AiTables.h"

// Nobody has an AI yet.
namespace CharacterInfoHelper {
void SetAiInfosFromDataTable(Character&, int, AiTableType) {}
void PreloadSummonMonsters(Character&) {}
}  // namespace CharacterInfoHelper
