/*
 * Checks how companions are summoned, evolved, promoted, fed, taught and given gems. The fixture
 * makes a character of level 8 with plenty of gold, and the tests hand out further items as they
 * need them, so that a refusal for lack of them can be seen before the success. Ask returns the
 * code of the rule; gold and bag are compared afterwards to show what the requests took.
 */
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/Skills.h"
#include "tests/server/RuleTest.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using enum GameSlice::eErrorCode;

namespace {

constexpr int kTorrel = 105, kPelka = 102, kPelkasStone = 50102, kMeal = 71003, kSeaGlass = 306002, kRuby = 301001;

class CompanionRules : public RuleTest {
 protected:
  CompanionRules() {
    player.GiveExperience(15'500);  // level 8
    player.Give(kGoldItem, 200'000);
  }
  // Pelka has to be among the companions already; the tests never summon her.
  t_companion& Pelka() { return *Find(tables->m_t_companion_List, &t_companion::character_id, kPelka); }
  std::int64_t UidOf(int item) { return Find(tables->m_t_inventory_List, &t_inventory::item_id, item)->item_uid; }
  // In the order of the list with a space after each entry, so the texts compared also show where
  // a new skill was put.
  std::string Skills() {
    std::string text;
    for (const auto& skill : Pelka().skill_list) text += fmt::format("{}:{} ", skill->skill_id, skill->level);
    return text;
  }
};

TEST_F(CompanionRules, StonesSummonAndEvolve) {
  EXPECT_EQ(Ask<CompanionEvolutionGrade>({{}, kTorrel}), GAME_COMPANION_NONEXISTENT);
  EXPECT_EQ(Ask<CompanionSummon>({{}, kTorrel}), SUCCESS);
  EXPECT_EQ(Ask<CompanionEvolutionGrade>({{}, kPelka}), GAME_ITEM_NEED_COUNT_SHORTAGE);
  // One more than the price of 20, to show that just the price is taken.
  player.Give(kPelkasStone, 21);
  const std::int64_t gold = tables->m_t_player->gold;
  EXPECT_EQ(Ask<CompanionEvolutionGrade>({{}, kPelka}), SUCCESS);
  EXPECT_EQ(Pelka().evolution_grade, 2);
  EXPECT_EQ(player.Count(kPelkasStone), 1);
  EXPECT_EQ(tables->m_t_player->gold, gold - 3000);
  // Set by hand to reach the top grade without paying for those between.
  Pelka().evolution_grade = 7;
  EXPECT_EQ(Ask<CompanionEvolutionGrade>({{}, kPelka}), GAME_COMPANION_EVOLUTION_MAX_GRADE);
}

TEST_F(CompanionRules, APromotionTakesAllItsItemsAndTeachesASkill) {
  // 70204 is kept back, so that slot 5 can't be filled at first.
  for (const int material : {70201, 70202, 70203}) player.Give(material, 100);
  EXPECT_EQ(Skills(), "10201:1 10203:1 ");
  player.Give(60102, 1);  // the second one is there already
  const std::int64_t gold = tables->m_t_player->gold;
  for (int slot = 0; slot < 6; ++slot) {
    // Asked before each slot is filled, with 0 to 5 slots in use: a promotion needs all six.
    EXPECT_EQ(Ask<CompanionUpGrade>({{}, kPelka}), GAME_COMPANION_NO_ALL_WEARING_ITEM);
    EXPECT_EQ(Ask<CompanionEquipItem>({{}, kPelka, slot}), slot < 5 ? SUCCESS : GAME_ITEM_NEED_COUNT_SHORTAGE);
  }
  player.Give(70204, 100);
  EXPECT_EQ(Ask<CompanionEquipItem>({{}, kPelka, 5}), SUCCESS);
  EXPECT_EQ(tables->m_t_player->gold, gold - 5 * 300);
  EXPECT_EQ(Ask<CompanionEquipItem>({{}, kPelka, 5}), GAME_COMPANION_WEARING_ITEM_ALREADY);
  EXPECT_EQ(Ask<CompanionEquipItem>({{}, kPelka, 6}), GAME_COMPANION_WEARING_ITEM_INDEX_NONEXISTENT);
  EXPECT_EQ(Ask<CompanionUpGrade>({{}, kPelka}), SUCCESS);
  EXPECT_EQ(Pelka().promotion_level, 1);
  EXPECT_EQ(std::ranges::count(Pelka().promotion_equip, true), 0);
  // 1500 for equipping and 1000 for the promotion make 2500.
  EXPECT_EQ(tables->m_t_player->gold, gold - 5 * 300 - 1000);
  EXPECT_EQ(Skills(), "10201:1 10203:1 10202:1 ");
}

TEST_F(CompanionRules, FoodAndSkillsLiftNobodyAboveTheCharacter) {
  player.Give(kMeal, 9);
  EXPECT_EQ(Ask<CompanionSkillUpGrade>({{}, kPelka, 10201}), GAME_COMPANION_SKILL_LEVEL_SHORTAGE);
  EXPECT_EQ(Ask<ItemExpPotionCompanion>({{}, kPelka, kMeal, 9}), SUCCESS);
  // All nine are eaten, but Pelka stops at the character's level.
  EXPECT_EQ(Pelka().level, 8);
  EXPECT_EQ(Ask<ItemExpPotionCompanion>({{}, kPelka, kMeal, 1}), GAME_ITEM_NEED_COUNT_SHORTAGE);
  player.Give(kMeal, 1);
  EXPECT_EQ(Ask<ItemExpPotionCompanion>({{}, kPelka, kMeal, 1}), GAME_COMPANION_NO_LEVEL);
  EXPECT_EQ(player.Count(kMeal), 1);
  const std::int64_t gold = tables->m_t_player->gold;
  EXPECT_EQ(Ask<CompanionSkillUpGrade>({{}, kPelka, 10201}), SUCCESS);
  EXPECT_EQ(Ask<CompanionSkillMaxUpGrade>({{}, kPelka, 10201}), SUCCESS);
  // A step costs 200 times the level it leads to: 400 for level 2, then 6600 for levels 3 to 8,
  // which the second request takes at once.
  EXPECT_EQ(tables->m_t_player->gold, gold - 200 * (2 + 3 + 4 + 5 + 6 + 7 + 8));
  EXPECT_EQ(Skills(), "10201:8 10203:1 ");
  EXPECT_EQ(Ask<CompanionSkillUpGrade>({{}, kPelka, 10202}), GAME_COMPANION_NO_SKILL);
}

TEST_F(CompanionRules, AnOrdinaryGemFitsTheSocket) {
  EXPECT_EQ(Ask<CompanionRemoveGem>({{}, kPelka, 0}), GAME_ITEM_NO_SOCKET_INDEX_GEM);
  EXPECT_EQ(Ask<CompanionEquipGem>({{}, kPelka, 0, UidOf(kRuby)}), GAME_COMPANION_NO_GEM_SOCKET);
  EXPECT_EQ(Ask<CompanionEquipGem>({{}, kPelka, 1, UidOf(kSeaGlass)}), GAME_COMPANION_NO_GEM_SOCKET);
  const std::int64_t held = player.Count(kSeaGlass);
  EXPECT_EQ(Ask<CompanionEquipGem>({{}, kPelka, 0, UidOf(kSeaGlass)}), SUCCESS);
  EXPECT_EQ(Ask<CompanionEquipGem>({{}, kPelka, 0, UidOf(kSeaGlass)}), GAME_COMPANION_GEM_EQUIPMENT_ALREADY);
  // Two requests were made, but the refused one took no gem.
  EXPECT_EQ(player.Count(kSeaGlass), held - 1);
  EXPECT_EQ(Ask<CompanionRemoveGem>({{}, kPelka, 0}), SUCCESS);
  EXPECT_EQ(player.Count(kSeaGlass), held);
}

}  // namespace
