#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/ItemRequests.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "server/Rules.h"
#include "tables/ItemTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

static void Sell(Player& player, std::int64_t uid, int count) {
  auto& items = player.tables.m_t_inventory_List;
  t_inventory& item = Get(items, &t_inventory::item_uid, uid, Code::GAME_ITEM_NONEXISTENT);
  if (count < 1) throw Refusal{Code::FAILURE};
  if (count > item.count) throw Refusal{Code::GAME_ITEM_SELL_COUNT_SHORTAGE};
  const auto& row = player.data.Get<TBL::ItemTable::Item>(item.item_id);
  player.tables.m_t_player->gold += std::int64_t{row.Sell_reward} * count;
  item.count -= count;
  if (item.count == 0) Remove(items, &t_inventory::item_uid, uid);
}

static void Enchant(Player& player, std::int64_t uid) {
  t_inventory& item = Get(player.tables.m_t_inventory_List, &t_inventory::item_uid, uid, Code::GAME_ITEM_NONEXISTENT);
  ++item.enchant_grade;
  for (const auto& step : player.data.All<TBL::ItemTable::ItemEnchant>()) {
    if (step.Item_ID != item.item_id || step.Enchant_lv != item.enchant_grade) continue;
    for (std::size_t i = 0; i < step.Material_IDS.size(); ++i) {
      player.Take(step.Material_IDS[i], step.Material_quantitys[i]);
    }
    player.Pay(1, step.Require_gold);
    player.Pay(2, step.Require_cash);
    return player.CountDuty(GameSlice::eDutiesType::DUTIES_ITEM_GET_ENCHANT);
  }
  throw Refusal{Code::GAME_ITEM_ENCHANT_MAX_GRADE};
}

// What the character takes into battles.
static void ChooseForBattle(Player& player, const List<int>& items) {
  auto& chosen = player.tables.m_t_character->item_use;
  chosen = {};
  for (const int id : items) {
    if (id == 0) continue;  // a place left empty
    if (player.Count(id) < 1) throw Refusal{Code::GAME_ITEM_NONEXISTENT};
    Add(chosen, &t_item_use::item_id, id);
  }
}

static void UseInBattle(Player& player, int id, int count) {
  const auto& chosen = player.tables.m_t_character->item_use;
  if (count < 1 || !Find(chosen, &t_item_use::item_id, id)) throw Refusal{Code::GAME_ITEM_NO_USE};
  player.Take(id, count);
}

const AddRules rules{
    On<ItmeUseSelect>([](Player& player, const auto& in, auto&) { ChooseForBattle(player, in.use_item_ids); }),
    On<ItemUse>([](Player& player, const auto& in, auto&) { UseInBattle(player, in.item_id, in.item_count); }),
    On<ItemSell>([](Player& player, const auto& in, auto&) { Sell(player, in.item_uid, in.sell_count); }),
    On<ItemSellAll>([](Player& player, const auto& in, auto&) {
      for (const auto& sale : in.item_sell_list) {
        if (sale) Sell(player, sale->item_uid, sale->sell_count);
      }
    }),
    On<ItemEnchant>([](Player& player, const auto& in, auto&) { Enchant(player, in.item_uid); }),
    On<ItemChange>([](Player& player, const auto& in, auto&) {
      auto& presets = player.tables.m_t_equip_preset_List;
      Remove(Get(presets, &t_equip_preset::equip_preset_uid, in.group_id, Code::GAME_CHARACTER_NO_EQUIP_GROUP_INDEX)
                 .item_list,
             &t_inventory::item_uid, in.item_uid);
      if (in.to_item_uid != 0) player.Wear(in.group_id, in.to_item_uid);
    })};
