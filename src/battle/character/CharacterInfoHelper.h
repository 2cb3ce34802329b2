#pragma once
#include "battle/Forward.h"
#include "battle/actions/ActionHelpers.h"
#include "engine/Object.h"
#include "engine/Task.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Database::game {
struct t_character;
struct t_companion;
}  // namespace Database::game
namespace GameSlice {
struct DisplayGameTables;
}
namespace TBL {
namespace CharacterTable {
struct Character;
}
namespace MonsterTable {
struct Monster;
}
namespace EffectInfoTable {
struct EffectInfo;
}
}  // namespace TBL
namespace Tolvane::Item {
struct PromotionItemStat;
}

// Makes of a template the character that its rows and records describe. The routines load parts, so their character may
// be gone when they go on; then they end.
namespace CharacterInfoHelper {

using CharacterRow = std::shared_ptr<const TBL::CharacterTable::Character>;
using MonsterRow = std::shared_ptr<const TBL::MonsterTable::Monster>;

// Whose records count.
struct Records {
  std::shared_ptr<Database::game::t_character> character;
  std::shared_ptr<Database::game::t_companion> companion;
  std::shared_ptr<GameSlice::DisplayGameTables> characterInfoForMulti;  // those of another player
  bool isPlayerOwnedCharacter = false;
  bool describeInstance = false;  // its level and items are those of the records, not only its looks and skills
};

// What the row says: names, attacks, skills, AI, body and parts.
Task SetCharacterInfo(Ref<Character> owner, CharacterRow row, Records records, int layerId);
// Then what makes it this one: level, equipment, items for battle.
Task SetCharacterInstanceInfo(Ref<Character> owner, CharacterRow row, Records records, int characterLevel, int layerId,
                              bool isInitItem);
// A level below 1 leaves that of the monster.
Task SetMonsterInfo(Ref<Character> owner, MonsterRow row, int monsterLevel);
// A character that was placed by hand, from the ids that it bears. Reads the tables anew and forgets the player's
// state.
Task ApplyTableData(Ref<Character> owner, int layerId);

// How a character of this row moves, takes hits and is revived.
void ApplyCharacterRow(Character& owner, const TBL::CharacterTable::Character& row);
void SetPlayerControlInfoFromDataTable(Character& owner, int playerControlInfoId);
void ApplyEffectInfo(EffectInfo& effectInfo, const TBL::EffectInfoTable::EffectInfo& row);
std::vector<std::shared_ptr<EffectInfo>> MakeEffectInfos(std::span<const int> ids);  // ids without a row are skipped
// None where there is no such level.
std::unique_ptr<Tolvane::Item::PromotionItemStat> CreatePromotionItemStats(int id, int promotionLevel);

// "A/B/C" gives "A/B/B_", to which a part's name and number are added; empty without a folder.
std::string GetCharacterPartResourcePathBase(int characterResourcePathId);
std::string PartPath(const std::string& base, const std::string& partName, int number);

}  // namespace CharacterInfoHelper
