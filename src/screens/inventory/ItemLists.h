#pragma once
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "tables/ItemTable.h"
#include "ui/items/MaterialElements.h"

#include <functional>
#include <memory>
#include <vector>

// What the player has, as screens list it.

using OwnedItem = std::shared_ptr<Database::game::t_inventory>;

// The best first: by grade, then by id and by count.
std::vector<OwnedItem> OwnedItems(const std::function<bool(const TBL::ItemTable::Item&)>& isListed);

// What the player's character wears of a type, or none.
OwnedItem FindWorn(int itemType);

// Lists the materials of a type, each once; where there are none, the text takes the list's place.
void ShowMaterials(const Ref<MaterialDynamicList>& list, const Ref<Text>& none, GameSlice::eItemType itemType);
