/*
 * Turns the recovery items of a character's record into battle skills and countable items, and
 * spends them. SetupUseItems makes a skill for each usable row and adds a UseItem only where at
 * least one may be used. The other two look an item up by its place in useItems, where
 * RemainUseCount decides whether it can still be used.
 */
#include "base/Entries.h"
#include "battle/actions/ActionHelpers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/UseItem.h"
#include "battle/character/Character.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Math.h"
#include "player/HeldItems.h"
#include "protocol/Characters.h"
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "protocol/PlayerState.h"
#include "tables/ItemTable.h"
#include "tables/Lookups.h"

#include <algorithm>

// The potions that a player takes into a battle.

void UseItem::ApplyActionTask(const Ref<Character>& owner) {
  Owner = owner;
  RemainUseCount = maxUseCount;
}
void UseItem::Inherit(const Ref<Character>& owner) {
  Owner = owner;
  if (Skill) Skill->Inherit(owner);
}

// The skills of all of them, also of those that are used up: a skill goes by its place in the list, which must be the
// same for everybody.
void UseItemInfoHelper::SetupUseItems(Character& owner, const std::shared_ptr<Database::game::t_character>& character,
                                      bool isPlayerOwnedCharacter, bool isMultiPlayerGame) {
  const auto state = Global::DataManager()->GameDataTable();
  // A record that is handed in wins over the one in the game data.
  const auto record = character ? character : state ? state->m_t_character : nullptr;
  const auto limit = UIExtension::Table::GlobalWeight::Function::GetGlobalWeightTableWithTag("Ingame_PotionLimitCount");
  if (!record || !limit) return;
  const bool isOwn = isPlayerOwnedCharacter || !isMultiPlayerGame;
  const HeldItems held;
  for (const auto& chosen : record->item_use) {
    const auto row = chosen ? TBL::ItemTable::Item::Find(chosen->item_id) : nullptr;
    if (!row || row->ItemType != static_cast<int>(GameSlice::eItemType::ITEM_TYPE_RECOVERY_REMEDY)) continue;
    const auto skill = SkillInfoHelper::CreateItemSkill(owner, row->BindingSkill_ID, 0);
    if (!skill) continue;
    skill->IsItemSkill = true;
    owner.Battle->Skills.push_back(skill);
    // The player's own count is capped by the table: 12 held with a limit of 5 gives 5. Another
    // player's character in a multiplayer game gets 1, whatever is held here.
    const std::int64_t count = isOwn ? std::min<std::int64_t>(held[row->Item_ID], ToWhole<int>(limit->value)) : 1;
    if (count < 1) continue;
    const auto item = std::make_shared<UseItem>();
    item->itemId = row->Item_ID;
    item->itemSkillIcon = row->Icon_path;
    item->maxUseCount = static_cast<int>(count);
    item->Skill = skill;
    // Must follow maxUseCount, which ApplyActionTask copies into RemainUseCount.
    item->ApplyActionTask(&owner);
    owner.Battle->useItems.push_back(item);
  }
}

bool CharacterBattle::IsEnableItemSkill(int index) const {
  const auto item = At(useItems, index);
  return item && item->RemainUseCount > 0 && item->IsEnable();
}

bool CharacterBattle::LocalUseItemSkill(int index, int useCount) {
  const auto item = At(useItems, index);
  if (!item) return false;
  if (item->Skill) item->Skill->ConsumeSkill();
  // A negative useCount spends one, any other sets what is left: from 3, -1 gives 2 and 0 gives 0.
  // It never falls below 0.
  item->RemainUseCount = std::max(0, useCount < 0 ? item->RemainUseCount - 1 : useCount);
  return true;
}
