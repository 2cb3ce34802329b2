/*
 * Tries the rules for socketing gems, enchanting, raising an item's skill and opening boxes on one
 * character that owns a maul and plenty of gold. Each test stocks the inventory, sends requests
 * through Ask and compares the answer code, then reads the tables to see what was paid or left.
 * Requests name an item by its item_uid, which First looks up from the item number.
 */
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/ItemRequests.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/Skills.h"
#include "tables/ItemTable.h"
#include "tests/server/RuleTest.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using enum GameSlice::eErrorCode;

namespace {

constexpr int kMaul = 10102, kRuby = 301001, kPebble = 306001, kWhetstone = 70303, kChest = 73001;

class ItemRules : public RuleTest {
 protected:
  ItemRules() {
    player.GiveExperience(1'000'000);
    player.Give(kGoldItem, 20'000);
    player.Give(kMaul, 1);
  }
  // The item must already be in the inventory, because the result of Find is dereferenced at once.
  t_inventory& First(int item) { return *Find(tables->m_t_inventory_List, &t_inventory::item_id, item); }
};

TEST_F(ItemRules, EachSocketTakesOneGemOfItsKind) {
  player.Give(kRuby, 2);
  player.Give(kPebble, 2);
  const std::int64_t maul = First(kMaul).item_uid;
  const struct {
    int place, gem;
    GameSlice::eErrorCode answer;
  } cases[] = {{0, kPebble, GAME_ITEM_NO_SOCKET_INDEX_TYPE},
               {1, kRuby, GAME_ITEM_NO_SOCKET_INDEX_TYPE},
               {-1, kRuby, GAME_ITEM_NO_SOCKET_INDEX},
               {99, kPebble, GAME_ITEM_NO_SOCKET_INDEX},
               {0, kRuby, SUCCESS},
               {0, kRuby, GAME_ITEM_SOCKET_INDEX_ALREADY},
               {1, kPebble, SUCCESS}};
  // Two of the requests succeed, one with a ruby and one with a pebble, so the loop must use up a
  // single ruby.
  const std::int64_t rubies = player.Count(kRuby);
  for (const auto& [place, gem, answer] : cases) {
    EXPECT_EQ(Ask<ItemGemEquip>({{}, maul, place, gem}), answer) << place << ' ' << gem;
  }
  EXPECT_EQ(player.Count(kRuby), rubies - 1);
  const std::int64_t gold = tables->m_t_player->gold;
  EXPECT_EQ(Ask<ItemGemRemove>({{}, maul, 0}), SUCCESS);
  EXPECT_EQ(Ask<ItemGemRemove>({{}, maul, 0}), GAME_ITEM_NO_SOCKET_INDEX_GEM);
  EXPECT_EQ(player.Count(kRuby), rubies);
  EXPECT_EQ(tables->m_t_player->gold, gold - data.Get<TBL::ItemTable::Item>(kRuby).Removal_cost);
}

TEST_F(ItemRules, AnEnchantmentPaidInCashCostsNoGold) {
  First(kMaul).enchant_grade = 4;
  for (const int material : {70203, 290010}) player.Give(material, 20);
  player.Give(kCashItem, 10);
  // A copy rather than a reference, because the operation changes the row itself.
  const t_player before = *tables->m_t_player;
  EXPECT_EQ(Ask<ItemEnchant>({{}, First(kMaul).item_uid}), SUCCESS);
  EXPECT_EQ(tables->m_t_player->gold, before.gold);
  EXPECT_EQ(tables->m_t_player->bonus_cash, before.bonus_cash - 10);
  First(kMaul).enchant_grade = 10;
  EXPECT_EQ(Ask<ItemEnchant>({{}, First(kMaul).item_uid}), GAME_ITEM_ENCHANT_MAX_GRADE);
}

TEST_F(ItemRules, AnItemsSkillRisesToItsHighestLevel) {
  const auto raise = [this] {
    // Looked up anew at each call, since a refusal in Ask assigns the saved tables back and may
    // replace this row.
    const t_inventory& maul = First(kMaul);
    return Ask<ItemSkillUpgrade>({{}, maul.item_uid, maul.skill_list[0]->skill_id});
  };
  EXPECT_EQ(raise(), GAME_ITEM_NEED_COUNT_SHORTAGE);
  player.Give(kWhetstone, 15);
  for (int level = 1; level < 5; ++level) EXPECT_EQ(raise(), SUCCESS) << level;
  EXPECT_EQ(raise(), GAME_ITEM_NO_UPGRADE);
  // The four raises took 12 of the 15 whetstones; the refusals took none.
  EXPECT_EQ(player.Count(kWhetstone), 3);
}

TEST_F(ItemRules, OnlyAsManyBoxesAreOpenedAsThereAre) {
  player.Give(kChest, 2);
  const std::int64_t uid = First(kChest).item_uid;
  EXPECT_EQ(Ask<ItemRandomBoxOpen>({{}, First(kMaul).item_uid, 1}), GAME_ITEM_NO_RANDOM_BOX);
  // Three are asked for and two are there: none is opened, so the next request still finds both.
  EXPECT_EQ(Ask<ItemRandomBoxOpen>({{}, uid, 3}), GAME_ITEM_NEED_COUNT_SHORTAGE);
  EXPECT_EQ(Ask<ItemRandomBoxOpen>({{}, uid, 2}), SUCCESS);
  EXPECT_EQ(player.Count(kChest), 0);
}

}  // namespace
