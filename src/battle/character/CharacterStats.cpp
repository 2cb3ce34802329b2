/*
 * Fills a status with the base numbers of a character and then with what its equipment adds.
 * SetPlayerStat and SetCompanionStat keep the same order: base stats by id and level, old item
 * stats cleared, worn things collected as EquipItem entries, and AddItemStats last to look up
 * their enchant rows and apply the result. The functions that return a status make a fresh manager
 * and run that path, adding skill levels when they are given a full record. Monsters take their
 * stats from the factory alone and wear nothing.
 */
#include "battle/character/CharacterInfoHelper.h"
#include "battle/character/CharacterManager.h"
#include "battle/stats/ItemStat.h"
#include "battle/stats/StatusFactory.h"
#include "battle/stats/StatusManager.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Items.h"
#include "protocol/Matches.h"
#include "protocol/Skills.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/ItemTable.h"
#include "tables/SkillInfoTable.h"

// How strong a character is: its row at its level, and what it wears.

namespace {

using Tolvane::Item::EquipItem;
using Tolvane::Item::ItemStat;
using Gems = List<std::shared_ptr<Database::game::t_gem>>;

// Each class has seven kinds of equipment, the weapon first.
bool IsWeapon(int itemType) { return itemType / 1000 >= 1 && itemType / 1000 <= 4 && itemType % 1000 == 1; }

// An item without a table row is dropped together with its gems, because the row is looked up
// before the sockets are read.
void AddPlayerItem(std::vector<EquipItem>& equipments, const Database::game::t_inventory& item) {
  const auto row = TBL::ItemTable::Item::Find(item.item_id);
  if (!row) return;
  // The thousands of the type must be 1 to 4 and the rest exactly 1: type 2001 is a weapon, while
  // 2002 and 5001 are not. Gems get the flag of the item that holds them, so a gem in a weapon
  // counts as weapon equipment whatever its own type is.
  const bool isWeapon = IsWeapon(row->ItemType);
  for (const auto& gem : item.gem_sockets) {
    if (const auto gemRow = gem ? TBL::ItemTable::Item::Find(gem->equip_item_id) : nullptr) {
      equipments.push_back({gem->equip_item_id, 0, gemRow->ItemType, isWeapon});
    }
  }
  equipments.push_back({item.item_id, item.enchant_grade, row->ItemType, isWeapon});
}

// Ids whose inventory record can't be found are skipped, so the list may be shorter than the set
// of equipped ids.
void AddPlayerItems(std::vector<EquipItem>& equipments, const Database::game::GameTables& tables) {
  for (const std::int64_t uid : DataExtension::Function::GetEquipItemUidList(tables, -1)) {
    if (const auto item = DataExtension::Function::GetInventoryData(tables, uid)) AddPlayerItem(equipments, *item);
  }
}

using TBL::CompanionGrowthTable::CompanionGrowth;

// Works in two ways: finished promotion levels go straight into the status, while the pieces of
// the current level and the gems go into the list. The caller must therefore still run
// AddItemStats afterwards, which handles the list and applies the whole.
void AddCompanionItems(std::vector<EquipItem>& equipments, Tolvane::Status::StatusManager& status,
                       const Database::game::t_companion& record) {
  // A record may come from another player: no more levels than the table has.
  const int levels = std::min<int>(record.promotion_level, static_cast<int>(CompanionGrowth::Count()));
  // Levels below the current one count in full. With promotion_level 3 and a large enough table,
  // levels 0, 1 and 2 are added here, and level 3 counts only by the pieces worn so far.
  for (int level = 0; level < levels; ++level) {
    const auto stats = CharacterInfoHelper::CreatePromotionItemStats(record.character_id, level);
    if (stats) status.AddPromotionItemStat(stats->itemStats, stats->rate);
  }
  const auto growth = CompanionGrowth::FindIf([&](const CompanionGrowth& row) {
    return row.Character_ID == record.character_id && row.PromotionLV == record.promotion_level;
  });
  if (!growth) return;
  // The flags of the record and the items of the row are paired by position, and the shorter list
  // ends the loop. With flags true, false, true only the items at 0 and 2 are worn.
  for (std::size_t i = 0; i < std::min(growth->PromotionItem_ID.size(), record.promotion_equip.size()); ++i) {
    const auto row = TBL::ItemTable::Item::Find(growth->PromotionItem_ID[i]);
    if (record.promotion_equip[i] && row) equipments.push_back({row->Item_ID, 0, row->ItemType, false});
  }
  for (const auto& gem : record.gem_sockets) {
    // Unlike the gems of a player, these go in with type 0 and never as part of a weapon.
    if (gem && TBL::ItemTable::Item::Find(gem->equip_item_id)) equipments.push_back({gem->equip_item_id, 0, 0, false});
  }
}

// An entry counts only if an enchant row matches both its id and its grade, so gems and promotion
// pieces need a row for grade 0.
void AddItemStats(Tolvane::Status::StatusManager& status, const std::vector<EquipItem>& equipments) {
  using TBL::ItemTable::ItemEnchant;
  for (const EquipItem& item : equipments) {
    const auto row = ItemEnchant::FindIf([&](const ItemEnchant& enchant) {
      return enchant.Item_ID == item.id && enchant.Enchant_lv == item.enchantGrade;
    });
    if (row) status.AddItemStat(ItemStat::Create(*row, item.type, item.isWeapon));
  }
  // Runs once after the loop, and also for an empty list, since a companion may have promotion
  // stats without wearing a single piece.
  status.ApplyItemStat();
}

}  // namespace

// Given characterInfoForMulti, the gear comes from its inventory list instead of the equipped
// items in the game data. If the factory refuses the id and level, the item stats are left
// untouched here.
void CharacterManager::SetPlayerStat(Status& status, int id, int level,
                                     const std::shared_ptr<GameSlice::DisplayGameTables>& characterInfoForMulti) {
  if (!Tolvane::Status::StatusFactory::SetPlayerStat(status, id, level)) return;
  status.ClearAllItemStat();
  const auto& tables = Global::DataManager()->GameDataTable();
  if (!tables) return;
  std::vector<EquipItem> equipments;
  if (!characterInfoForMulti) {
    AddPlayerItems(equipments, *tables);
  } else {
    for (const auto& item : characterInfoForMulti->m_t_inventory_List) {
      if (item) AddPlayerItem(equipments, *item);
    }
  }
  AddItemStats(status, equipments);
}

// A given record replaces the one found by id in the game data, so the promotion, pieces and gems
// of that very record count. Without either record the companion keeps its base stats, and the
// item step runs on an empty list.
void CharacterManager::SetCompanionStat(Status& status, int id, int level, float gradeRate,
                                        const std::shared_ptr<Database::game::t_companion>& record) {
  Tolvane::Status::StatusFactory::SetCompanionStat(status, id, level, gradeRate);
  status.ClearAllItemStat();
  const auto& tables = Global::DataManager()->GameDataTable();
  if (!tables) return;
  std::vector<EquipItem> equipments;
  const auto own = record ? record : DataExtension::Function::GetCompanionData(*tables, id);
  if (own && TBL::CharacterTable::Character::Find(id)) AddCompanionItems(equipments, status, *own);
  AddItemStats(status, equipments);
}

std::shared_ptr<CharacterManager::Status> CharacterManager::GetPlayerStatusManager(int id, int level) {
  auto status = std::make_shared<Tolvane::Status::PlayerStatusManager>();
  SetPlayerStat(*status, id, level, nullptr);
  return status;
}

std::shared_ptr<CharacterManager::Status> CharacterManager::GetPlayerStatusManager(
    const Database::game::t_character& player) {
  auto status = std::make_shared<Tolvane::Status::PlayerStatusManager>();
  SetPlayerStat(*status, player.character_id, player.level, nullptr);
  // Levels of SkillType 0 are summed, while SkillType 1 keeps the level of the last one found. Two
  // skills of type 0 at levels 3 and 5 and one of type 1 at level 4 give a total of 8 and an ultra
  // of 4.
  int total = 0, ultra = 0;
  for (const auto& skill : player.skill_list) {
    const auto row = skill ? TBL::SkillInfoTable::SkillInfo::Find(skill->skill_id) : nullptr;
    if (row && row->SkillType == 0) total += skill->level;
    if (row && row->SkillType == 1) ultra = skill->level;
  }
  status->SetTotalSkillLevel(total);
  status->SetUSkillLevel(ultra);
  return status;
}

std::shared_ptr<CharacterManager::Status> CharacterManager::GetCompanionStatusManagerByRate(int id, int level,
                                                                                            float gradeRate) {
  auto status = std::make_shared<Tolvane::Status::CompanionStatusManager>();
  SetCompanionStat(*status, id, level, gradeRate, nullptr);
  return status;
}

// An id without a row gives a rate of 0 instead of an error, and that rate goes on to the factory.
static float GradeRate(int id, int evolutionGrade) {
  const auto row = TBL::CharacterTable::Character::Find(id);
  return row ? row->Evolution_StatsRate[EvolutionIndex(evolutionGrade, row->Evolution_StatsRate.size())] : 0;
}

std::shared_ptr<CharacterManager::Status> CharacterManager::GetCompanionStatusManager(int id, int level,
                                                                                      int evolutionGrade) {
  return GetCompanionStatusManagerByRate(id, level, GradeRate(id, evolutionGrade));
}

// The record must not be null, as its fields are read without a check. All its skills count
// towards the total whatever their type, and a null entry adds 0.
std::shared_ptr<CharacterManager::Status> CharacterManager::GetCompanionStatusManager(
    const std::shared_ptr<Database::game::t_companion>& record) {
  auto status = std::make_shared<Tolvane::Status::CompanionStatusManager>();
  SetCompanionStat(*status, record->character_id, record->level,
                   GradeRate(record->character_id, record->evolution_grade), record);
  int total = 0;
  for (const auto& skill : record->skill_list) total += skill ? skill->level : 0;
  status->SetTotalSkillLevel(total);
  return status;
}

std::shared_ptr<CharacterManager::Status> CharacterManager::GetMonsterStatusManager(int monsterID, int statID) {
  auto status = std::make_shared<Status>();
  Tolvane::Status::StatusFactory::SetMonsterStat(*status, monsterID, statID);
  return status;
}
