/*
 * Sells goods in four ways: a daily random shop, a hidden trader who stays for a while, a
 * catalogue, and offers of events. The first two keep drawn offers in the player's state, filled
 * by FillShop and sold by BuyOnce, so what a player sees stays put until the next filling. The
 * catalogue is built from the tables when it is needed, and event shops store only the ids already
 * bought. A sale checks for refusals first, then takes the price and gives the goods, and where a
 * thing is sold once, marks it last.
 */
#include "protocol/GameServer.h"
#include "protocol/ShopCatalogues.h"
#include "protocol/Shops.h"
#include "server/ComeFar.h"
#include "server/Rules.h"
#include "tables/CharacterTable.h"
#include "tables/ShopCashTable.h"
#include "tables/ShopEventCharacterTable.h"
#include "tables/ShopEventItemTable.h"
#include "tables/ShopEventLevelupTable.h"
#include "tables/ShopEventQuestTable.h"
#include "tables/ShopHiddenTable.h"
#include "tables/ShopRandomTable.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using Database::ad::CashShopTables;
using TBL::ShopCashTable::CashShop;
using TBL::ShopCashTable::CashShopPackage;

// A bargain price counts only when it is set and lower: price 100 with bargain 80 costs 80, with
// bargain 0 or 120 it costs 100.
static int PriceOf(const auto& offer) {
  const bool isSale = offer.bargain_price != 0 && offer.bargain_price < offer.price;
  return isSale ? offer.bargain_price : offer.price;
}

// One of the group by their ratios, of what the player's class can use and what isn't offered yet.
template <class Row, class Offer>
static const Row* DrawOffer(Player& player, int group, const RowList<Offer>& offered) {
  std::vector<const Row*> candidates;
  for (const auto& row : player.data.All<Row>()) {
    // Class_Type 0 suits every class.
    if (row.RandomGroup_NO != group || (row.Class_Type != 0 && row.Class_Type != player.Class())) continue;
    // `offered` holds the places filled so far, so no item appears twice in one shop.
    if (Find(offered, &Offer::item_id, row.Item_ID)) continue;
    candidates.push_back(&row);
  }
  return Draw(player.random, candidates, &Row::Ratio_Amount);
}

// An offer for each place, of that place's group.
template <class Place, class Row, class Offer>
static void FillShop(Player& player, RowList<Offer>& offers) {
  // Emptied first, so that items of the last filling can be drawn again and nothing still counts
  // as bought.
  offers = {};
  for (const auto& place : player.data.All<Place>()) {
    const Row* const row = DrawOffer<Row>(player, place.RandomGroup_NO, offers);
    // A place for which nothing can be drawn stays out of the list, and buying it is refused as
    // missing.
    if (!row) continue;
    Offer& offer = Add(offers, &Offer::id, place.ID);
    offer.item_id = row->Item_ID;
    offer.count = player.random.Between(row->Item_Quantity_Min, row->Item_Quantity_Max + 1);
    offer.price_type = row->Price_Type;
    offer.price = row->Price;
    offer.bargain_price = row->Bargain_Price;
  }
}

static void FillRandomShop(Player& player) {
  auto& shop = *player.tables.m_t_random_shop;
  // Keeps RandomShopCheck from filling the shop again on the same day, which would forget what was
  // bought.
  shop.reset_date = player.now.DayNumber();
  FillShop<TBL::ShopRandomTable::ShopGroupList, TBL::ShopRandomTable::ShopRandomGroup>(player, shop.item_list);
}

template <class Offer>
static void BuyOnce(Player& player, const RowList<Offer>& offers, int id, Code none, Code already) {
  // The list is const but its rows aren't: the offer is reached through a shared pointer, so
  // marking it changes the player's state.
  Offer& offer = Get(offers, &Offer::id, id, none);
  if (offer.is_buy) throw Refusal{already};
  player.Pay(offer.price_type, PriceOf(offer));
  player.Give(offer.item_id, offer.count);
  offer.is_buy = true;
}

// ---- The trader with secret goods

// The more often he has come today, the less likely he comes again.
void MeetHiddenTrader(Player& player) {
  using namespace TBL::ShopHiddenTable;
  auto& shop = *player.tables.m_t_hidden_shop;
  const auto& managers = player.data.All<HiddenShopManager>();
  // While he is here he doesn't come again, so his offers aren't replaced before they expire.
  if (shop.expire_date > player.now || managers.empty() || !managers[0].Activate) return;
  // Writes today's number and compares the one it replaces: the first try of a new day starts the
  // count at 0 again, even if he then stays away.
  if (std::exchange(shop.exposure_reset_date, player.now.DayNumber()) != player.now.DayNumber()) {
    shop.exposure_count = 0;
  }
  const auto time = static_cast<std::size_t>(shop.exposure_count);
  const HiddenShopManager& manager = managers[0];
  // The ratios are looked up by the visits so far today. With three ratios, a fourth visit on one
  // day is impossible.
  if (time >= manager.Exposure_Ratio.size() || player.random.Between(0.f, 1.f) > manager.Exposure_Ratio[time]) return;
  ++shop.exposure_count;
  // `time` still holds the count from before the increment, so ratio and duration come from the
  // same position.
  shop.expire_date = player.now + TimeSpan(manager.Exposure_Time[time] * TimeSpan::kTicksPerSecond);
  FillShop<HiddenShop, HiddenShopRandomGroup>(player, shop.item_list);
}

static void BuyHidden(Player& player, int id) {
  const auto& shop = *player.tables.m_t_hidden_shop;
  if (shop.expire_date < player.now) throw Refusal{Code::GAME_HIDDEN_SHOP_CLOSED};
  BuyOnce(player, shop.item_list, id, Code::GAME_HIDDEN_SHOP_ITEM_EMPTY, Code::GAME_HIDDEN_SHOP_ITEM_ALREADY);
}

// ---- What is sold at any time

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
      // Package 0 means a single item; its list stays empty, which is how BuyCash tells the two
      // apart.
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
  // A new object carries the counters that stand for the current catalogue; a client that sends
  // others gets all of it along with GAME_SHOP_INIT.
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
  constexpr int kMoney = 100;  // there is nobody to pay it to
  if (!offer.activate || offer.price_type == kMoney) throw Refusal{Code::GAME_SHOP_ITEM_NONEXISTENT};
  player.Pay(offer.price_type, offer.price);
  // A package gives what is in it and not the item_id of its own row.
  if (offer.package_list.empty()) player.Give(offer.item_id, offer.item_quantity);
  for (const auto& item : offer.package_list) player.Give(item->item_id, item->item_quantity);
}

// ---- What events offer, each once

template <class Row, class Bought>
static void BuyOfEvent(Player& player, int id, RowList<Bought>& bought, Code already) {
  if (Find(bought, &Bought::id, id)) throw Refusal{already};
  const Row* const offer = player.data.Find<Row>(id);
  if (!offer) throw Refusal{Code::GAME_SHOP_ITEM_NONEXISTENT};
  // Events number the kinds of price one lower than Pay does: 0 here is the 1 that RandomShopReset
  // pays with.
  player.Pay(offer->Price_Type + 1, offer->Price);
  // Item_ID and Item_Quantity run in parallel, so there must be at least as many quantities as
  // items.
  for (std::size_t i = 0; i < offer->Item_ID.size(); ++i) player.Give(offer->Item_ID[i], offer->Item_Quantity[i]);
  Add(bought, &Bought::id, id);
}

const AddRules rules{
    On<RandomShopCheck>([](Player& player, const auto&, auto&) {
      if (player.tables.m_t_random_shop->reset_date != player.now.DayNumber()) FillRandomShop(player);
    }),
    On<RandomShopReset>([](Player& player, const auto&, auto&) {
      player.Pay(1, player.Weight("RandomShopRefresh_Cost"));
      FillRandomShop(player);
    }),
    On<RandomShopBuy>([](Player& player, const auto& in, auto&) {
      BuyOnce(player, player.tables.m_t_random_shop->item_list, in.random_shop_id, Code::GAME_RANDOM_SHOP_ITEM_EMPTY,
              Code::GAME_RANDOM_SHOP_ITEM_ALREADY);
    }),
    On<HiddenShopBuy>([](Player& player, const auto& in, auto&) { BuyHidden(player, in.hidden_shop_id); }),
    On<EventShopLevelUpBuy>([](Player& player, const auto& in, auto&) {
      BuyOfEvent<TBL::ShopEventLevelupTable::LevelupEventShop>(
          player, in.event_id, player.tables.m_t_event_shop_level_up_List, Code::GAME_EVENT_SHOP_LEVEL_UP_ALREADY);
    }),
    On<EventShopQuestBuy>([](Player& player, const auto& in, auto&) {
      BuyOfEvent<TBL::ShopEventQuestTable::QuestEventShop>(player, in.event_id, player.tables.m_t_event_shop_quest_List,
                                                           Code::GAME_EVENT_SHOP_QUEST_ALREADY);
    }),
    On<EventShopCharacterBuy>([](Player& player, const auto& in, auto&) {
      BuyOfEvent<TBL::ShopEventCharacterTable::CharacterEventShop>(
          player, in.event_id, player.tables.m_t_event_shop_character_List, Code::GAME_EVENT_SHOP_CHARACTER_ALREADY);
    }),
    On<EventShopItemBuy>([](Player& player, const auto& in, auto&) {
      BuyOfEvent<TBL::ShopEventItemTable::ItemEventShop>(player, in.event_id, player.tables.m_t_event_shop_item_List,
                                                         Code::GAME_EVENT_SHOP_ITEM_ALREADY);
    }),
    On<CashShopList>([](Player& player, const auto& in, auto& out) { KnowsCatalogue(player, in, out); }),
    On<CashShopBuy>([](Player& player, const auto& in, auto& out) {
      // With outdated counters the answer is the catalogue and nothing is bought, so the client
      // has to ask again.
      if (KnowsCatalogue(player, in, out)) BuyCash(player, in.index);
    })};
const AddLateState late(MeetHiddenTrader);
