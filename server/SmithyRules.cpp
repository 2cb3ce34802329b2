/*
 * Answers the requests to manufacture an item, to open a design and to extract items into
 * something else. The object at the end registers a handler per request type, which hands fields
 * of its message to a function here. These functions change the player's tables directly and turn
 * a request down by throwing Refusal. Both kinds of manufacture share one routine, and the one for
 * equipment also moves presets onto the new piece.
 */
#include "protocol/GameServer.h"
#include "protocol/ItemRequests.h"
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "server/Rules.h"
#include "tables/ItemTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using TBL::ItemTable::Item;

// Makes what the smith offers, once he knows its design.
static void Manufacture(Player& player, int product, int count, std::int64_t usedUid) {
  const auto offers = player.data.All<TBL::ItemTable::ItemManufactureView>();
  const bool isOffered = std::ranges::any_of(offers, [product](const auto& offer) { return offer.ItemID == product; });
  if (!isOffered) throw Refusal{Code::GAME_MANUFACTURE_NO_MANUFACTURE_ITEM};
  // A DesignScroll_ID of 0 means that the product needs no design. Otherwise the player must own
  // the scroll and have opened it too.
  if (const int scroll = player.data.Get<Item>(product).DesignScroll_ID; scroll != 0) {
    const auto* const held = Find(player.tables.m_t_design_scroll_List, &t_design_scroll::item_id, scroll);
    if (!held || !held->is_open) throw Refusal{Code::GAME_MANUFACTURE_NO_DESIGNSCROLL_ITEM};
  }
  player.UseRecipe(product, count, usedUid);
  player.Give(product, count);
  player.CountDuty(GameSlice::eDutiesType::DUTIES_ITEM_GET_MANUFACTURE, count);
  player.CountDuty(GameSlice::eDutiesType::DUTIES_CHARACTER_MANUFACTURE_ITEM, count);
}

// Whoever wears what it is made of wears the new piece in its place.
static void ManufactureEquipment(Player& player, int product, std::int64_t usedUid) {
  // This looks at the inventory at the moment of the call, so it tells what was used up only after
  // Manufacture has run.
  const auto isGone = [&player](const auto& worn) {
    return !Find(player.tables.m_t_inventory_List, &t_inventory::item_uid, worn->item_uid);
  };
  Manufacture(player, product, 1, usedUid);
  const t_inventory& made = *player.tables.m_t_inventory_List.Items().back();
  for (const auto& preset : player.tables.m_t_equip_preset_List) {
    // A preset that lost none of its pieces is left alone.
    if (std::erase_if(preset->item_list.Items(), isGone) == 0) continue;
    if (made.item_id != product) throw Refusal{Code::GAME_INVENTORY_MAX};  // it is in the mail
    player.Wear(preset->equip_preset_uid, made.item_uid);
  }
}

static void OpenDesign(Player& player, int id) {
  t_design_scroll& scroll = Get(player.tables.m_t_design_scroll_List, &t_design_scroll::item_id, id,
                                Code::GAME_ITEM_DESIGN_SCROLL_NONEXISTENT);
  // std::exchange marks the scroll as open and returns the old state, so a second opening is
  // refused.
  if (std::exchange(scroll.is_open, true)) throw Refusal{Code::GAME_ITEM_DESIGN_SCROLL_ALREADY};
}

static void Extract(Player& player, int id, int count) {
  const Item* const item = player.data.Find<Item>(id);
  const bool isAllowed = item && item->ExtractType == static_cast<int>(GameSlice::eItemExtractType::ITEM_EXTRACT_ALLOW);
  if (!isAllowed || count < 1) throw Refusal{Code::GAME_ITEM_NO_EXTRACT};
  player.Take(id, count);
  // Widened before multiplying, since 50,000 gold for 100,000 items makes 5,000,000,000, which is
  // beyond 32 bits.
  player.Pay(1, std::int64_t{item->Extract_gold} * count);
  player.Give(item->Extract_Obtain_ItemID, std::int64_t{item->Extract_Quantity} * count);
}

const AddRules rules{
    On<ItemManufacture>(
        [](Player& player, const auto& in, auto&) { ManufactureEquipment(player, in.mf_item_id, in.mt_item_uid); }),
    On<ItemGemOrEtcManufacture>(
        [](Player& player, const auto& in, auto&) { Manufacture(player, in.item_id, in.make_count, 0); }),
    On<ItemDesignScrollOpen>([](Player& player, const auto& in, auto&) { OpenDesign(player, in.ds_item_id); }),
    On<ItemExtract>([](Player& player, const auto& in, auto&) {
      for (const auto& pick : in.item_extract_list) {
        if (pick) Extract(player, pick->item_id, pick->count);
      }
    }),
};
