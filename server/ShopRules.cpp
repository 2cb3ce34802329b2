#include "protocol/GameServer.h"
#include "protocol/ShopCatalogues.h"
#include "protocol/Shops.h"
#include "server/Rules.h"
#include "tables/CharacterTable.h"
#include "tables/ShopCashTable.h"
#include "tables/ShopRandomTable.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using Database::ad::CashShopTables;
using Database::game::t_random_shop_random_item;
using TBL::ShopCashTable::CashShop;
using TBL::ShopCashTable::CashShopPackage;
using TBL::ShopRandomTable::ShopRandomGroup;

static int PriceOf(const auto& offer) {
  const bool isSale = offer.bargain_price != 0 && offer.bargain_price < offer.price;
  return isSale ? offer.bargain_price : offer.price;
}

// One of the group by their ratios, of what the player's class can use.
static const ShopRandomGroup* Draw(Player& player, int group) {
  std::vector<const ShopRandomGroup*> candidates;
  int all = 0;
  for (const auto& row : player.data.All<ShopRandomGroup>()) {
    if (row.RandomGroup_NO != group || (row.Class_Type != 0 && row.Class_Type != player.Class())) continue;
    candidates.push_back(&row);
    all += row.Ratio_Amount;
  }
  int drawn = player.random.Between(0, all);
  for (const ShopRandomGroup* row : candidates) {
    drawn -= row->Ratio_Amount;
    if (drawn < 0) return row;
  }
  return nullptr;
}

static void FillRandomShop(Player& player) {
  auto& shop = *player.tables.m_t_random_shop;
  shop.reset_date = player.now.DayNumber();
  shop.item_list = {};
  for (const auto& place : player.data.All<TBL::ShopRandomTable::ShopGroupList>()) {
    const ShopRandomGroup* const row = Draw(player, place.RandomGroup_NO);
    if (!row) continue;
    auto& offer = Add(shop.item_list, &t_random_shop_random_item::id, place.ID);
    offer.item_id = row->Item_ID;
    offer.count = player.random.Between(row->Item_Quantity_Min, row->Item_Quantity_Max + 1);
    offer.price_type = row->Price_Type;
    offer.price = row->Price;
    offer.bargain_price = row->Bargain_Price;
  }
}

static void BuyRandom(Player& player, int id) {
  auto& offer = Get(player.tables.m_t_random_shop->item_list, &t_random_shop_random_item::id, id,
                    Code::GAME_RANDOM_SHOP_ITEM_EMPTY);
  if (offer.is_buy) throw Refusal{Code::GAME_RANDOM_SHOP_ITEM_ALREADY};
  player.Pay(offer.price_type, PriceOf(offer));
  player.Give(offer.item_id, offer.count);
  offer.is_buy = true;
}

static std::shared_ptr<CashShopTables> Catalogue(const Player& player) {
  auto catalogue = std::make_shared<CashShopTables>();
  for (const CashShop& row : player.data.All<CashShop>()) {
    auto& offer = Add(catalogue->m_t_cash_shop_List, &Database::ad::t_cash_shop::id, row.ID);
    offer.eflag = InternalBase::eDirtyFlag::CHANGE;
    offer.activate = row.Activate;
    offer.category = row.Category;
    offer.order = row.Order;
    offer.item_id = row.Item_ID;
    offer.item_quantity = row.Item_Quantity;
    offer.price_type = row.Price_Type;
    offer.price = row.Price;
    offer.bargain_price = row.Bargain_Price;
    offer.icon_path = row.Icon_Path;
    offer.desc = row.Descriptions[0];
    for (const auto& item : player.data.All<CashShopPackage>()) {
      if (row.Package_NO == 0 || item.Package_NO != row.Package_NO) continue;
      Add(offer.package_list, &Database::ad::t_cash_shop_package::item_id, item.Item_ID).item_quantity =
          item.Item_Quantity;
    }
  }
  return catalogue;
}

// Whether the client knows the catalogue and its prices; else it is told. The catalogue never changes while the server
// runs, nor do its counters.
static bool KnowsCatalogue(const Player& player, const auto& in, auto& out) {
  const CashShopTables current;
  if (in.s_ii == current.init_increment && in.s_lui == current.last_update_increment) return true;
  out.cash_shop_tables = Catalogue(player);
  out.ret = Code::GAME_SHOP_INIT;
  return false;
}

static void BuyCash(Player& player, int id) {
  const auto catalogue = Catalogue(player);
  const auto& offer =
      Get(catalogue->m_t_cash_shop_List, &Database::ad::t_cash_shop::id, id, Code::GAME_SHOP_ITEM_NONEXISTENT);
  if (!offer.activate) throw Refusal{Code::GAME_SHOP_ITEM_NONEXISTENT};
  player.Pay(offer.price_type, PriceOf(offer));
  if (offer.package_list.empty()) player.Give(offer.item_id, offer.item_quantity);
  for (const auto& item : offer.package_list) player.Give(item->item_id, item->item_quantity);
}

const AddRules rules{
    On<RandomShopCheck>([](Player& player, const auto&, auto&) {
      if (player.tables.m_t_random_shop->reset_date != player.now.DayNumber()) FillRandomShop(player);
    }),
    On<RandomShopReset>([](Player& player, const auto&, auto&) {
      player.Pay(1, player.Weight("RandomShopRefresh_Cost"));
      FillRandomShop(player);
    }),
    On<RandomShopBuy>([](Player& player, const auto& in, auto&) { BuyRandom(player, in.random_shop_id); }),
    On<CashShopList>([](Player& player, const auto& in, auto& out) { KnowsCatalogue(player, in, out); }),
    On<CashShopBuy>([](Player& player, const auto& in, auto& out) {
      if (KnowsCatalogue(player, in, out)) BuyCash(player, in.index);
    })};
