/*
 * Checks the shop requests against tables of expectations. A row holds the request, the text of
 * the call that the server should get, the lines heard after success and after failure, and for
 * some requests a list of result codes with outcomes of their own. One listener is passed for both
 * callbacks, so the text of the line alone tells how the request ended. The cash shop has a test
 * of its own because its calls also depend on the catalogue in the data manager.
 */
#include "protocol/ShopCatalogues.h"
#include "tests/network/RequestTable.h"

using ShopRequestsTest = RequestTableTest;
using enum GameSlice::eErrorCode;

TEST_F(ShopRequestsTest, EachAsksForWhatItIsNamedAfter) {
  // The same code can end differently from one request to the next, so codes are listed per row.
  // GAME_RANDOM_SHOP_DATA_RELOAD counts as true for a check but as false for a reset or a
  // purchase, and GAME_RANDOM_SHOP_RESET_MAX gives a check no true or false at all. The 7 must
  // turn up both in the call and in the answer.
  Check({
      {[](auto& network, auto hear) { network.RequestRandomShopCheck(hear, hear); },
       "RandomShopCheck",
       "SUCCESS, none, true",
       "FAILURE, none, false",
       {{GAME_RANDOM_SHOP_NO_ACTIVATE, "GAME_RANDOM_SHOP_NO_ACTIVATE, none, false"},
        {GAME_RANDOM_SHOP_DATA_RELOAD, "GAME_RANDOM_SHOP_DATA_RELOAD, none, true"},
        {GAME_RANDOM_SHOP_RESET_MAX, "GAME_RANDOM_SHOP_RESET_MAX, no failure"}}},
      {[](auto& network, auto hear) { network.RequestRandomShopReset(hear, hear); },
       "RandomShopReset",
       "SUCCESS, none, true",
       "FAILURE, none, false",
       {{GAME_RANDOM_SHOP_NO_ACTIVATE, "GAME_RANDOM_SHOP_NO_ACTIVATE, none, false"},
        {GAME_RANDOM_SHOP_DATA_RELOAD, "GAME_RANDOM_SHOP_DATA_RELOAD, none, false"},
        {GAME_RANDOM_SHOP_RESET_MAX, "GAME_RANDOM_SHOP_RESET_MAX, none, false"}}},
      {[](auto& network, auto hear) { network.RequestRandomShopBuy(7, hear, hear); },
       "RandomShopBuy 7",
       "SUCCESS, none, 7, true",
       "FAILURE, none, 7, false",
       {{GAME_RANDOM_SHOP_NO_ACTIVATE, "GAME_RANDOM_SHOP_NO_ACTIVATE, none, 7, false"},
        {GAME_RANDOM_SHOP_DATA_RELOAD, "GAME_RANDOM_SHOP_DATA_RELOAD, none, 7, false"},
        {GAME_RANDOM_SHOP_ITEM_EMPTY, "GAME_RANDOM_SHOP_ITEM_EMPTY, none, 7, false"},
        {GAME_RANDOM_SHOP_ITEM_ALREADY, "GAME_RANDOM_SHOP_ITEM_ALREADY, none, 7, false"}}},
      {[](auto& network, auto hear) { network.RequestHiddenShopBuy(7, hear, hear); },
       "HiddenShopBuy 7",
       "SUCCESS, 7, true",
       "FAILURE, 7, false",
       {{GAME_HIDDEN_SHOP_NO_ACTIVATE, "GAME_HIDDEN_SHOP_NO_ACTIVATE, 7, false"},
        {GAME_HIDDEN_SHOP_CLOSED, "GAME_HIDDEN_SHOP_CLOSED, 7, false"},
        {GAME_HIDDEN_SHOP_DATA_RELOAD, "GAME_HIDDEN_SHOP_DATA_RELOAD, 7, false"},
        {GAME_HIDDEN_SHOP_ITEM_EMPTY, "GAME_HIDDEN_SHOP_ITEM_EMPTY, 7, false"},
        {GAME_HIDDEN_SHOP_ITEM_ALREADY, "GAME_HIDDEN_SHOP_ITEM_ALREADY, 7, false"}}},
      {[](auto& network, auto hear) { network.RequestEventShopLevelUpBuy(7, hear, hear); }, "EventShopLevelUpBuy 7",
       "SUCCESS, 7, true", "FAILURE, 7, false"},
      {[](auto& network, auto hear) { network.RequestEventShopQuestBuy(7, hear, hear); }, "EventShopQuestBuy 7",
       "SUCCESS, 7, true", "FAILURE, 7, false"},
      {[](auto& network, auto hear) { network.RequestEventShopCharacterBuy(7, hear, hear); }, "EventShopCharacterBuy 7",
       "SUCCESS, 7, true", "FAILURE, 7, false"},
      {[](auto& network, auto hear) { network.RequestEventShopItemBuy(7, hear, hear); }, "EventShopItemBuy 7",
       "SUCCESS, 7, true", "FAILURE, 7, false"},
      {[](auto& network, auto hear) { network.RequestEventSystemDaysLoginReward(7, hear, hear); },
       "EventSystemDaysLoginReward 7", "7, true", "7, false"},
  });
}

// The cash shop's catalogue comes with the answers, as far as the client's own is out of date.
TEST_F(ShopRequestsTest, TheCashShopSendsItsCatalogue) {
  // Both calls carry the two counters, the purchase ahead of its item: "CashShopBuy 3 4 7".
  // GAME_SHOP_INIT and GAME_SHOP_RELOAD bring a catalogue either way, which satisfies the request
  // for the list but leaves the purchase false.
  const auto check = [this](const std::string& counters) {
    Check({
        {[](auto& network, auto hear) { network.RequestCashShopInfo(hear, hear); },
         "CashShopList " + counters,
         "SUCCESS, exist, true",
         "FAILURE, none, false",
         {{GAME_SHOP_INIT, "GAME_SHOP_INIT, exist, true"}, {GAME_SHOP_RELOAD, "GAME_SHOP_RELOAD, exist, true"}}},
        {[](auto& network, auto hear) { network.RequestCashShopBuyItem(7, hear, hear); },
         "CashShopBuy " + counters + " 7",
         "SUCCESS, none, 7, true",
         "FAILURE, none, 7, false",
         {{GAME_SHOP_INIT, "GAME_SHOP_INIT, exist, 7, false"},
          {GAME_SHOP_RELOAD, "GAME_SHOP_RELOAD, exist, 7, false"}}},
    });
  };
  check("0 0");  // none yet
  // A reference to the shared table itself, so the catalogue assigned through it is the one whose
  // increments the second round must send.
  auto& catalogue = Global::DataManager()->GameCashShopTable.table;
  catalogue = std::make_shared<Database::ad::CashShopTables>();
  catalogue->init_increment = 3;
  catalogue->last_update_increment = 4;
  check("3 4");
}
