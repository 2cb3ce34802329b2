#include "app/courses/Course.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Shops.h"
#include "server/Rules.h"

#include <algorithm>
#include <stdexcept>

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
          const auto& player = *Global::DataManager()->GameDataTable();
          if (!HasBought(player.m_t_random_shop)) throw std::runtime_error("What was paid for isn't marked as sold.");
          const auto& purse = *player.m_t_player;
          if (purse.cash + purse.bonus_cash != 50)
            throw std::runtime_error("The gold cost another price than it said.");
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
    .check =
        [] {
          if (HasBought(Global::DataManager()->GameDataTable()->m_t_hidden_shop)) return;
          throw std::runtime_error("The trader still has what was bought.");
        },
});
