#include "app/courses/Course.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Shops.h"
#include "server/Rules.h"

#include <algorithm>

static bool HasBought(const auto& shop) {
  return std::ranges::any_of(shop->item_list, [](const auto& offer) { return offer->is_buy; });
}

// Whoever has no gold is led to where pearls buy some, and then gets what he wanted.
static const AddCourse shopping({
    .name = "shopping",
    .steps =
        {
            {"lobby", "_pageShortCut_ButtonUIModule"},
            {"menu", "Shop"},
            {"store", "1,500"},
            {"offer", "Buy"},
            {"too-poor", "OK"},
            {"provisions", "50"},
            {"question", "OK"},
            {"thanks", "OK"},
            {"richer", "OnRemoveSelf"},
            {"store-again", "New goods"},
            {"refresh", "OK"},
            {"new-goods", "1,500"},
            {"offer-again", "Buy"},
            {"bought", "UIBackButton"},
        },
    .prepare = [](Player& player) { player.tables.m_t_player->gold = 0; },
    .check =
        [] {
          Expect(HasBought(State().m_t_random_shop), "What was paid for isn't marked as sold.");
          const auto& purse = *State().m_t_player;
          Expect(purse.cash + purse.bonus_cash == 50, "The gold cost another price than it said.");
        },
});

static const AddCourse trader({
    .name = "trader",
    .steps =
        {
            {"lobby", "A secret trader is here"},
            {"secret-goods", "30,000"},
            {"offer", "Buy"},
            {"bought", "UIBackButton"},
        },
    .prepare =
        [](Player& player) {
          player.Give(kGoldItem, 100'000);
          MeetHiddenTrader(player);
        },
    .check = [] { Expect(HasBought(State().m_t_hidden_shop), "The trader still has what was bought."); },
});
