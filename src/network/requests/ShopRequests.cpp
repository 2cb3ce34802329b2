/*
 * Sends shop and event operations to the game server and turns the replies into calls of the
 * caller's callback. Operations with result codes pass AskForCode the refusals they know, and a
 * small lambda maps the code to the callback's final bool; the login reward uses Ask and gets only
 * that bool. Cash shop calls also send the counters of the stored catalogue and can bring tables
 * back. The lambdas copy the callback and the id, so they don't depend on the locals of a call
 * that has returned.
 */
#include "network/requests/ShopRequests.h"

#include "network/Request.h"
#include "protocol/ShopCatalogues.h"

using namespace GameSlice::GameServer;
using enum GameSlice::eErrorCode;
using Code = GameSlice::eErrorCode;

// Serves purchases of which only the code matters: the reply's body is ignored and the caller's id
// handed back. With id 7, SUCCESS gives (SUCCESS, 7, true); another code gives that code, 7 and
// false.
template <class Op>
static void Buy(int id, std::vector<Code> refusals, ShopRequests::Bought received, RequestFailed exception) {
  const auto answer = [=](Code code, const auto&) { received(code, id, code == SUCCESS); };
  AskForCode<Op>({{}, id}, std::move(refusals), answer, std::move(exception));
}

// What the client has of the catalogue. Without one it asks for everything.
static std::pair<int, int> CatalogueCounters() {
  // The order must match the requests below: init counter first, then last update. Both are ints,
  // so a swap would still compile.
  const auto& catalogue = Global::DataManager()->GameCashShopTable.table;
  if (!catalogue) return {0, 0};
  return {catalogue->init_increment, catalogue->last_update_increment};
}

void ShopRequests::RequestCashShopInfo(Callback<Code, const Catalogue&, bool> received, RequestFailed exception) {
  const auto [s_ii, s_lui] = CatalogueCounters();
  // Here a reload is a good answer: GAME_SHOP_RELOAD gives (GAME_SHOP_RELOAD, tables, true). Only
  // FAILURE comes without tables and with false.
  const auto answer = [=](Code code, const auto& out) {
    received(code, code == FAILURE ? nullptr : out.cash_shop_tables, code != FAILURE);
  };
  AskForCode<CashShopList>({{}, s_ii, s_lui}, {GAME_SHOP_INIT, GAME_SHOP_RELOAD}, answer, exception);
}

void ShopRequests::RequestCashShopBuyItem(int cash_shop_index, Callback<Code, const Catalogue&, int, bool> received,
                                          RequestFailed exception) {
  const auto [s_ii, s_lui] = CatalogueCounters();
  // The two catalogue codes mean false here, unlike in RequestCashShopInfo, since nothing was
  // bought: index 7 with GAME_SHOP_RELOAD gives (GAME_SHOP_RELOAD, tables, 7, false), and SUCCESS
  // gives (SUCCESS, null, 7, true).
  const auto answer = [=](Code code, const auto& out) {
    const bool isOutdated = code == GAME_SHOP_INIT || code == GAME_SHOP_RELOAD;
    received(code, isOutdated ? out.cash_shop_tables : nullptr, cash_shop_index, code == SUCCESS);
  };
  AskForCode<CashShopBuy>({{}, s_ii, s_lui, cash_shop_index}, {GAME_SHOP_INIT, GAME_SHOP_RELOAD}, answer, exception);
}

void ShopRequests::RequestRandomShopCheck(Callback<Code, const RandomShop&, bool> received, RequestFailed exception) {
  // GAME_RANDOM_SHOP_DATA_RELOAD counts as done for a check, but as not done in the reset and the
  // purchase below.
  const auto answer = [=](Code code, const auto&) {
    received(code, nullptr, code == SUCCESS || code == GAME_RANDOM_SHOP_DATA_RELOAD);
  };
  AskForCode<RandomShopCheck>({}, {GAME_RANDOM_SHOP_NO_ACTIVATE, GAME_RANDOM_SHOP_DATA_RELOAD}, answer, exception);
}

void ShopRequests::RequestRandomShopReset(Callback<Code, const RandomShop&, bool> received, RequestFailed exception) {
  const auto answer = [=](Code code, const auto&) { received(code, nullptr, code == SUCCESS); };
  AskForCode<RandomShopReset>(
      {}, {GAME_RANDOM_SHOP_NO_ACTIVATE, GAME_RANDOM_SHOP_DATA_RELOAD, GAME_RANDOM_SHOP_RESET_MAX}, answer, exception);
}

void ShopRequests::RequestRandomShopBuy(int random_shop_id, Callback<Code, const RandomShop&, int, bool> received,
                                        RequestFailed exception) {
  const auto answer = [=](Code code, const auto&) { received(code, nullptr, random_shop_id, code == SUCCESS); };
  AskForCode<RandomShopBuy>({{}, random_shop_id},
                            {GAME_RANDOM_SHOP_NO_ACTIVATE, GAME_RANDOM_SHOP_DATA_RELOAD, GAME_RANDOM_SHOP_ITEM_EMPTY,
                             GAME_RANDOM_SHOP_ITEM_ALREADY},
                            answer, exception);
}

void ShopRequests::RequestHiddenShopBuy(int hidden_shop_id, Bought received, RequestFailed exception) {
  Buy<HiddenShopBuy>(hidden_shop_id,
                     {GAME_HIDDEN_SHOP_NO_ACTIVATE, GAME_HIDDEN_SHOP_CLOSED, GAME_HIDDEN_SHOP_DATA_RELOAD,
                      GAME_HIDDEN_SHOP_ITEM_EMPTY, GAME_HIDDEN_SHOP_ITEM_ALREADY},
                     received, exception);
}

void ShopRequests::RequestEventShopLevelUpBuy(int event_id, Bought received, RequestFailed exception) {
  // The event shops name no refusals of their own, hence the empty list; the four differ only in
  // the operation.
  Buy<EventShopLevelUpBuy>(event_id, {}, received, exception);
}

void ShopRequests::RequestEventShopQuestBuy(int event_id, Bought received, RequestFailed exception) {
  Buy<EventShopQuestBuy>(event_id, {}, received, exception);
}

void ShopRequests::RequestEventShopCharacterBuy(int event_id, Bought received, RequestFailed exception) {
  Buy<EventShopCharacterBuy>(event_id, {}, received, exception);
}

void ShopRequests::RequestEventShopItemBuy(int event_id, Bought received, RequestFailed exception) {
  Buy<EventShopItemBuy>(event_id, {}, received, exception);
}

void ShopRequests::RequestEventSystemDaysLoginReward(int group_id, Callback<int, bool> received,
                                                     RequestFailed exception) {
  // The id comes before the flag, as the callback's type wants it.
  Ask<EventSystemDaysLoginReward>({{}, group_id}, [=](bool isDone) { received(group_id, isDone); }, exception);
}
