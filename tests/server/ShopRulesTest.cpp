/*
 * Checks the hidden trader, the shop for reached levels and the calendar of login rewards, mainly
 * that each thing can be had once. Purchases go through Ask with the fixture's player; where time
 * must pass, After gives a Player with a later clock that shares the same tables.
 */
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Quests.h"
#include "protocol/Shops.h"
#include "tests/server/RuleTest.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using enum GameSlice::eErrorCode;

namespace {

class ShopRules : public RuleTest {
 protected:
  // The same player, later.
  Player After(double seconds) { return {data, random, *tables, player.now + TimeSpan::Seconds(seconds)}; }
  static constexpr double kDay = 24 * 3600;
};

TEST_F(ShopRules, TheHiddenTraderSellsEachThingOnceWhileHeIsThere) {
  EXPECT_EQ(Ask<HiddenShopBuy>({{}, 1}), GAME_HIDDEN_SHOP_CLOSED);
  MeetHiddenTrader(player);
  player.Give(kGoldItem, 1'000'000);
  player.Give(kCashItem, 1000);
  // Goes over a copy, because purchases and the refusals in Ask change the tables that hold the
  // list.
  for (const auto& offer : Copy(tables->m_t_hidden_shop->item_list)) {
    const auto count = player.Count(offer->item_id);
    EXPECT_EQ(Ask<HiddenShopBuy>({{}, offer->id}), SUCCESS);
    EXPECT_EQ(player.Count(offer->item_id), count + offer->count);
    EXPECT_EQ(Ask<HiddenShopBuy>({{}, offer->id}), GAME_HIDDEN_SHOP_ITEM_ALREADY);
  }
  EXPECT_EQ(Ask<HiddenShopBuy>({{}, 99}), GAME_HIDDEN_SHOP_ITEM_EMPTY);
  const DateTime end = tables->m_t_hidden_shop->expire_date;
  Player later = After(60);
  MeetHiddenTrader(later);  // he is there already
  EXPECT_EQ(tables->m_t_hidden_shop->expire_date, end);
}

TEST_F(ShopRules, AnEventSellsItsOfferOnce) {
  tables->m_t_player->gold = 0;
  EXPECT_EQ(Ask<EventShopLevelUpBuy>({{}, 5}), GAME_GOLD_SHORTAGE);
  player.Give(kGoldItem, 5000);
  EXPECT_EQ(Ask<EventShopLevelUpBuy>({{}, 5}), SUCCESS);
  // No gold is left, yet the next answer is ALREADY: that check comes before the one for gold.
  EXPECT_EQ(tables->m_t_player->gold, 0);
  EXPECT_EQ(Ask<EventShopLevelUpBuy>({{}, 5}), GAME_EVENT_SHOP_LEVEL_UP_ALREADY);
}

// A reward each day, for as long as he likes; and one of his own for whoever comes back after long.
TEST_F(ShopRules, TheCalendarOfLoginsNeverEnds) {
  // Claims the one reward due on that day and gives its id, or -1 unless exactly one is due. The
  // rule is run by hand because Ask uses the fixture's player, whose clock stands still.
  const auto take = [this](double day) {
    Player then = After(day * kDay);
    WelcomeBack(then);
    const List<int> due = LoginRewards(then);
    if (due.size() != 1) return -1;
    const auto rule = std::ranges::find(AllRules(), &EventSystemDaysLoginReward::info, &Rule::operation);
    const EventSystemDaysLoginReward::In in{{}, due[0]};
    EventSystemDaysLoginReward::Out out{};
    rule->run(then, &in, &out);
    EXPECT_TRUE(LoginRewards(then).empty());
    return due[0];
  };
  for (int day = 0; day < 9; ++day) EXPECT_EQ(take(day), day % 7 + 1);
  // The long absence brings reward 101 and leaves the calendar where it was: day 8 gave 2, so day
  // 31 gives 3.
  EXPECT_EQ(take(30), 101);
  EXPECT_EQ(take(31), 3);
}

}  // namespace
