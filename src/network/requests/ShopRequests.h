#pragma once
#include "network/RequestTypes.h"

namespace Database::ad {
struct CashShopTables;
struct t_random_shop_manager;
}  // namespace Database::ad

// Shops and events. What was bought is in the player's state before a callback is told. Nearly all are told the result,
// the id they were called with, and whether it's done.
struct ShopRequests {
  using Catalogue = std::shared_ptr<Database::ad::CashShopTables>;
  using RandomShop = std::shared_ptr<Database::ad::t_random_shop_manager>;  // always none: it is in the player's state

  // The catalogue is the caller's to store: it replaces the old one at GAME_SHOP_INIT, and is merged otherwise.
  void RequestCashShopInfo(Callback<GameSlice::eErrorCode, const Catalogue&, bool> received, RequestFailed exception);
  // Comes with a catalogue when the purchase was refused because of an old one.
  void RequestCashShopBuyItem(int cash_shop_index,
                              Callback<GameSlice::eErrorCode, const Catalogue&, int, bool> received,
                              RequestFailed exception);

  void RequestRandomShopCheck(Callback<GameSlice::eErrorCode, const RandomShop&, bool> received,
                              RequestFailed exception);
  void RequestRandomShopReset(Callback<GameSlice::eErrorCode, const RandomShop&, bool> received,
                              RequestFailed exception);
  void RequestRandomShopBuy(int random_shop_id, Callback<GameSlice::eErrorCode, const RandomShop&, int, bool> received,
                            RequestFailed exception);

  using Bought = Callback<GameSlice::eErrorCode, int, bool>;
  void RequestHiddenShopBuy(int hidden_shop_id, Bought received, RequestFailed exception);
  void RequestEventShopLevelUpBuy(int event_id, Bought received, RequestFailed exception);
  void RequestEventShopQuestBuy(int event_id, Bought received, RequestFailed exception);
  void RequestEventShopCharacterBuy(int event_id, Bought received, RequestFailed exception);
  void RequestEventShopItemBuy(int event_id, Bought received, RequestFailed exception);

  void RequestEventSystemDaysLoginReward(int group_id, Callback<int, bool> received, RequestFailed exception);
};
