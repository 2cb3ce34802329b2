/*
 * Gives a character its level values, item skills, weapon infos and dressed body parts.
 * SetCharacterInstanceInfo drives the work: it applies the row, picks a level, gathers the worn
 * item ids from the records or the row, and follows each id through the items it brings along.
 * Loading a part suspends the routine, so it looks whether the character still exists after each
 * load. Weapon infos are taken out of the character's old list while the new one is built, and
 * SetWeapons installs the new list at the very end. CreatePromotionItemStats stands apart and only
 * reads tables.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterInfoHelper.h"
#include "battle/character/CharacterManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/ItemStat.h"
#include "battle/stats/StatusManager.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Items.h"
#include "protocol/Matches.h"
#include "protocol/Skills.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/ItemTable.h"
#include "tables/LevelTable.h"

#include <ranges>
#include <set>

// A character's level, and what it wears: weapons, and items that dress parts of the body.

namespace CharacterInfoHelper {

namespace {

using TBL::CompanionGrowthTable::CompanionGrowth;

struct WornItem {
  int id = 0;
  int skillLevel = 0;  // of the skill that it gives
};

// The element at the place, or the nearest one; none for an empty list.
template <class Row>
std::shared_ptr<const Row> RowAt(const std::vector<std::shared_ptr<const Row>>& rows, int place) {
  // The empty case has to go first, since the upper limit would be -1 there. With three rows,
  // place 5 gives the third and place -1 the first.
  return rows.empty() ? nullptr : rows[static_cast<std::size_t>(Clamp(place, 0, static_cast<int>(rows.size()) - 1))];
}

template <class Row, class Test>
std::vector<std::shared_ptr<const Row>> RowsWhere(const Test& test) {
  // This is a copy of the list, so erasing leaves the table's own list whole. The order of the
  // rows survives, and callers rely on it when they pick a row by its place.
  auto rows = Row::All();
  std::erase_if(rows, [&](const auto& row) { return !test(*row); });
  return rows;
}

WornItem Worn(const Database::game::t_inventory& item) {
  // Only the first skill counts. The list may be empty or hold a null there, and the level is then
  // 0.
  const bool hasSkill = !item.skill_list.empty() && item.skill_list[0];
  return {item.item_id, hasSkill ? item.skill_list[0]->level : 0};
}

std::vector<WornItem> ItemsOfPlayer(const TBL::CharacterTable::Character& row, const Records& records) {
  std::vector<WornItem> worn;
  const auto& tables = Global::DataManager()->GameDataTable();
  // Without records or tables the character wears the items its row starts it with, their skills
  // at level 0.
  if (!records.describeInstance || !records.character || !tables) {
    for (const int id : row.Initialize_ItemID) worn.push_back({id});
  } else if (records.characterInfoForMulti) {
    // Another player's list is taken whole, while the branch below asks for the equipped uids and
    // looks each of them up.
    for (const auto& item : records.characterInfoForMulti->m_t_inventory_List) {
      if (item) worn.push_back(Worn(*item));
    }
  } else {
    for (const std::int64_t uid : DataExtension::Function::GetEquipItemUidList(*tables, -1)) {
      if (const auto item = DataExtension::Function::GetInventoryData(*tables, uid)) worn.push_back(Worn(*item));
    }
  }
  return worn;
}

std::vector<WornItem> ItemsOfCompanion(const TBL::CharacterTable::Character& row, const Records& records) {
  const auto& record = records.companion;
  const int grade = record ? record->evolution_grade : 0;
  // The item of the evolution grade always comes first; without a record the grade counts as 0.
  std::vector<WornItem> worn{{row.Evolution_EquipItemID[EvolutionIndex(grade, row.Evolution_EquipItemID.size())]}};
  if (!record) return worn;
  // The promotion level serves as a place among this companion's rows, not as a value to match.
  // With rows at places 0 to 3, level 2 takes the third row and level 9 the last.
  const auto growth = RowAt(
      RowsWhere<CompanionGrowth>([&](const CompanionGrowth& step) { return step.Character_ID == row.character_id; }),
      record->promotion_level);
  // The record's flags and the row's item ids belong together by index, so the shorter list sets
  // the end. Without a growth row the loop doesn't start.
  for (std::size_t i = 0; growth && i < std::min(record->promotion_equip.size(), growth->PromotionItem_ID.size());
       ++i) {
    if (record->promotion_equip[i]) worn.push_back({growth->PromotionItem_ID[i]});
  }
  return worn;
}

using ItemRow = std::shared_ptr<const TBL::ItemTable::Item>;

// An item and those that it brings along, each once.
std::vector<ItemRow> WithSubItems(int id) {
  std::vector<ItemRow> items;
  std::set<int> seen;
  // The set of seen ids ends a chain that leads back into itself: 5 to 8 to 5 gives 5 and 8. An id
  // of 0 or less is the normal end.
  while (id > 0 && seen.insert(id).second) {
    const ItemRow row = TBL::ItemTable::Item::Find(id);
    // An id without a row ends the chain, but the items found so far are kept.
    if (!row) break;
    items.push_back(row);
    id = row->Sub_Item;
  }
  return items;
}

void ApplyLevel(Character& owner, int level) {
  using LevelRow = TBL::LevelTable::Character;
  // The level itself has no upper limit here, only the row has: with ten rows, level 12 stays 12
  // but reads the tenth row, and level 1 reads the first.
  owner.Level = std::max(1, level);
  const auto row =
      RowAt(RowsWhere<LevelRow>([&](const LevelRow& step) { return step.character_id == owner.characterTableIDX; }),
            owner.Level - 1);
  // A character without level rows keeps the battle and movement values it had; only its level has
  // changed.
  if (!row) return;
  CharacterBattle& battle = *owner.Battle;
  battle.skillPointType = static_cast<SkillPointType>(row->SkillPointType);
  battle.SetMaxSkillPoint(row->SP_MaxValue);
  battle.spRegen = {row->SP_RegenPerHPLossPct, row->SP_RegenPerHit, row->SP_RegenPerTick, row->SP_RegenTick};
  owner.baseAttackMotionSpeed = row->AttackMotionSpeed;
  owner.baseMovingMotionSpeed = row->MovingMotionSpeed;
  owner.Movement->movingControlPower = row->movingControlPower;
  owner.Movement->rotationControlPower = row->rotationControlPower;
  owner.Movement->movingParamControlSpeed = 5;
}

using Weapons = std::vector<std::shared_ptr<WeaponInfo>>;

// A weapon that the character already wears keeps its loaded object.
std::shared_ptr<WeaponInfo> TakeWeapon(Weapons& worn, int itemId) {
  const auto found = std::ranges::find(worn, itemId, [](const auto& weapon) { return weapon->weaponIndex; });
  if (found == worn.end()) return std::make_shared<WeaponInfo>();
  const auto weapon = *found;
  // The pointer was copied before this, because erasing makes the iterator invalid. Once erased,
  // the entry can't be given out twice: a second item with the same id gets an object of its own.
  worn.erase(found);
  return weapon;
}

void SetWeapons(Character& owner, const Weapons& weapons, int layerId) {
  // Old entries that no item has claimed go here. The kept ones are held by the given list, so
  // they outlive the clearing.
  owner.Part->ClearAllWeaponInfos();
  for (const auto& weapon : weapons) {
    owner.Part->WeaponInfos.push_back(weapon);
    owner.Part->OnInitializeWeaponInfo(weapon, layerId);
  }
}

}  // namespace

// The parameters are passed by value because the routine suspends: row and records must live in
// its own frame. Owner and row must not be null at the start.
Task SetCharacterInstanceInfo(Ref<Character> owner, CharacterRow row, Records records, int characterLevel, int layerId,
                              bool isInitItem) {
  const bool isCompanion = row->Character_division == static_cast<int>(GameSlice::eCharacterDivisionType::COMPANION);
  const bool isPlayers = row->Character_division == static_cast<int>(GameSlice::eCharacterDivisionType::CHARACTER);
  ApplyCharacterRow(*owner, *row);
  // Skills are emptied here and added again further down under the same flag, so a change of
  // equipment without it leaves the present skills alone.
  if (isInitItem) {
    owner->Battle->EquipmentItemSkills.clear();
    owner->Battle->useItems.clear();
    if (Global::IsInGame() && !isCompanion && records.describeInstance) {
      UseItemInfoHelper::SetupUseItems(*owner, records.character, records.isPlayerOwnedCharacter,
                                       CurrentIngameSetting().IsMultiPlayerGame());
    }
  }
  // The last match wins: the character's record, then the companion's, then the level passed in.
  // Records that don't describe the instance have no say in it.
  int level = characterLevel;
  if (records.describeInstance && records.companion) level = records.companion->level;
  if (records.describeInstance && records.character) level = records.character->level;
  ApplyLevel(*owner, level);

  // A row that is neither a companion's nor a player character's wears nothing, and its weapon
  // list ends up empty.
  std::vector<WornItem> worn;
  if (isCompanion) worn = ItemsOfCompanion(*row, records);
  if (isPlayers) worn = ItemsOfPlayer(*row, records);
  const std::string base = GetCharacterPartResourcePathBase(row->Resource_Path_ID);
  Weapons weapons;
  for (const WornItem& item : worn) {
    const std::vector<ItemRow> items = WithSubItems(item.id);
    for (const ItemRow& each : items) {
      if (each->BindingSkill_ID > 0 && Global::IsInGame() && isInitItem) {
        // The recorded skill level belongs to the worn item itself, which is the first of its
        // chain. Skills of the items it brings along start from 0.
        const int skillLevel = each == items.front() ? item.skillLevel : 0;
        if (auto skill = SkillInfoHelper::CreateItemSkill(*owner, each->BindingSkill_ID, skillLevel)) {
          owner->Battle->EquipmentItemSkills.push_back(std::move(skill));
        }
      }
      // Every item of the chain gets a weapon info, whether or not it dresses a part. The stats
      // are set anew even on a reused object.
      weapons.push_back(TakeWeapon(owner->Part->WeaponInfos, each->Item_ID));
      weapons.back()->SetWeaponInfoStat(*row, *each);
    }
    // The item itself dresses a part last: over what it brings along.
    for (const ItemRow& each : std::views::reverse(items)) {
      for (std::size_t slot = 0; !base.empty() && slot < each->PartName.size(); ++slot) {
        const std::string& name = each->PartName[slot];
        // A slot without a name or with an index below 1 leaves that part of the body as it is.
        if (name.empty() || each->PartIndex[slot] < 1) continue;
        co_await owner->Part->SetCharacterPart(name, PartPath(base, name, each->PartIndex[slot]), layerId);
        // The character may have gone during the load, and nothing below may touch it then.
        if (!owner) co_return;
      }
    }
  }
  SetWeapons(*owner, weapons, layerId);
}

std::unique_ptr<Tolvane::Item::PromotionItemStat> CreatePromotionItemStats(int id, int promotionLevel) {
  using TBL::ItemTable::ItemEnchant;
  const auto growth = CompanionGrowth::FindIf(
      [&](const CompanionGrowth& step) { return step.Character_ID == id && step.PromotionLV == promotionLevel; });
  if (!growth) return nullptr;
  auto bonus = std::make_unique<Tolvane::Item::PromotionItemStat>();
  bonus->rate = growth->Promotion_PerStat;
  for (const int item : growth->PromotionItem_ID) {
    // Items without an enchant row are left out, so the stats can be fewer than the item ids and
    // don't match them by index.
    const auto enchant = ItemEnchant::FindIf([&](const ItemEnchant& row) { return row.Item_ID == item; });
    if (enchant) bonus->itemStats.push_back(Tolvane::Item::ItemStat::Create(*enchant, 0, false));
  }
  return bonus;
}

}  // namespace CharacterInfoHelper
