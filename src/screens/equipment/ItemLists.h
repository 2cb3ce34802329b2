#pragma once
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "tables/ItemTable.h"

#include <functional>
#include <memory>
#include <vector>

// What the player has, as screens list it.

using OwnedItem = std::shared_ptr<Database::game::t_inventory>;

// The best first: by grade, then by id and by count.
std::vector<OwnedItem> OwnedItems(const std::function<bool(const TBL::ItemTable::Item&)>& isListed);

// What the player's character wears of a type, or none.
OwnedItem FindWorn(int itemType);

// The materials of a type, each once, with how many there are.
std::vector<std::pair<int, int>> MaterialsOf(GameSlice::eItemType itemType);
