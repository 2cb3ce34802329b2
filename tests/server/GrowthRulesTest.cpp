/*
 * Checks what makes a player stronger: weapons and gems that are made, equipment that is
 * extracted, experience and skills. A request is mostly tried first where it must be refused; then
 * the test supplies what was lacking, or asks for less, and expects success. Some amounts are read
 * from the same tables in data that hold the materials and prices, so those checks follow a change
 * of the tables.
 */
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/ItemRequests.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/Skills.h"
#include "tables/ItemTable.h"
#include "tables/LevelTable.h"
#include "tables/SkillLevelTable.h"
#include "tests/server/RuleTest.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using enum GameSlice::eErrorCode;

namespace {

constexpr int kHammer = 10101, kMaul = 10102, kDesign = 70601, kRuby = 301001, kBrightRuby = 301002, kTimber = 70203,
              kFire = 290010;

class SmithyRules : public RuleTest {
 protected:
  t_inventory& First(int item) { return *Find(tables->m_t_inventory_List, &t_inventory::item_id, item); }
  // A material that the player holds already is not given again. Were a second hammer given for
  // the maul, one would be left when the test expects none.
  void GiveMaterials(int product) {
    for (const auto& line : data.All<TBL::ItemTable::ItemManufacture>()) {
      const bool isOwn = line.Subject_item_ID == product && player.Count(line.Material_item_ID) > 0;
      if (line.Subject_item_ID == product && !isOwn) player.Give(line.Material_item_ID, line.Material_quantity);
    }
    player.Give(kTimber, 100);
    player.Give(kGoldItem, 50'000);
  }
  auto WornIn(int preset) const { return tables->m_t_equip_preset_List[preset]->item_list; }
};

TEST_F(SmithyRules, AWeaponIsMadeFromTheOneThatIsWorn) {
  player.GiveExperience(1'000'000);
  GiveMaterials(kMaul);
  t_inventory& hammer = First(kHammer);
  const std::int64_t uid = hammer.item_uid;
  const auto make = [&] { return Ask<ItemManufacture>({{}, kMaul, uid}); };
  EXPECT_EQ(make(), GAME_MANUFACTURE_NO_DESIGNSCROLL_ITEM);
  EXPECT_EQ(Ask<ItemDesignScrollOpen>({{}, kDesign}), GAME_ITEM_DESIGN_SCROLL_NONEXISTENT);
  player.Give(kDesign, 1);
  EXPECT_EQ(player.Count(kDesign), 0);  // it isn't kept in the bag
  // Having been given the scroll isn't enough; it has to be opened, too.
  EXPECT_EQ(make(), GAME_MANUFACTURE_NO_DESIGNSCROLL_ITEM);
  EXPECT_EQ(Ask<ItemDesignScrollOpen>({{}, kDesign}), SUCCESS);
  // The grade comes from the table's Enchant_lv, and the gem is there to see what becomes of it:
  // it must return to the bag.
  First(kHammer).enchant_grade = data.Get<TBL::ItemTable::Item>(kHammer).Enchant_lv;
  First(kHammer).gem_sockets.Items() = {std::make_shared<t_gem>()};
  First(kHammer).gem_sockets[0]->equip_item_id = kBrightRuby;
  EXPECT_EQ(make(), SUCCESS);
  EXPECT_EQ(player.Count(kHammer), 0);
  EXPECT_EQ(player.Count(kBrightRuby), 1);
  for (const int preset : {0, 1, 2}) {
    // The maul takes the hammer's place in all three presets: one maul each and still seven items,
    // so nothing was merely added or lost.
    EXPECT_EQ(std::ranges::count(WornIn(preset), kMaul, &t_inventory::item_id), 1) << preset;
    EXPECT_EQ(WornIn(preset).size(), 7u) << preset;
  }
}

TEST_F(SmithyRules, ExtractionTakesWhatNobodyWearsAndLeastOfWorth) {
  for (int i = 0; i < 2; ++i) player.Give(kHammer, 1);
  // Now there are three hammers: the worn one, a plain one and one with grade 3.
  tables->m_t_inventory_List.Items().back()->enchant_grade = 3;
  const auto extract = [this](std::int16_t count) {
    const auto pick = std::make_shared<GameSlice::ItemExtractInfo>();
    pick->item_id = kHammer;
    pick->count = count;
    return Ask<ItemExtract>({{}, std::vector{pick}});
  };
  // The third would have to be the worn one.
  EXPECT_EQ(extract(3), GAME_ITEM_WEARING_EQUIPMENT);
  EXPECT_EQ(extract(-1), GAME_ITEM_NO_EXTRACT);
  EXPECT_EQ(extract(1), SUCCESS);
  EXPECT_EQ(player.Count(kHammer), 2);
  EXPECT_EQ(tables->m_t_inventory_List.Items().back()->enchant_grade, 0);  // essences are the last now
  // Counted over the whole list, as the last entry no longer is a hammer: the plain one went and
  // the one with grade 3 stayed.
  EXPECT_EQ(std::ranges::count(tables->m_t_inventory_List, 3, &t_inventory::enchant_grade), 1);
  EXPECT_EQ(player.Count(kFire), data.Get<TBL::ItemTable::Item>(kHammer).Extract_Quantity);
}

TEST_F(SmithyRules, AGemIsMadeAsOftenAsItIsAskedFor) {
  // A ruby takes 8, so 20 are too few for three (24), and two (16) leave 4.
  player.Give(kFire, 20);
  EXPECT_EQ(Ask<ItemGemOrEtcManufacture>({{}, kRuby, 3}), GAME_ITEM_NEED_COUNT_SHORTAGE);
  EXPECT_EQ(Ask<ItemGemOrEtcManufacture>({{}, kRuby, 0}), GAME_TABLE_NO_MANUFACTURE_ITEM);
  EXPECT_EQ(Ask<ItemGemOrEtcManufacture>({{}, kTimber, 1}), GAME_MANUFACTURE_NO_MANUFACTURE_ITEM);
  EXPECT_EQ(Ask<ItemGemOrEtcManufacture>({{}, kRuby, 2}), SUCCESS);
  EXPECT_EQ(player.Count(kFire), 4);
}

// Screens look for the level that experience belongs to.
TEST_F(RuleTest, NobodyGrowsBeyondTheLastLevel) {
  for (int i = 0; i < 2; ++i) player.GiveExperience(1'500'000);
  const t_character& hero = *tables->m_t_character;
  // The experience must still lie within the range of some level; a sum beyond the last MaxExp
  // would belong to none.
  EXPECT_TRUE(std::ranges::any_of(data.All<TBL::LevelTable::Character>(), [&](const auto& level) {
    return level.character_id == hero.character_id && level.MinExp <= hero.exp && hero.exp <= level.MaxExp;
  }));
}

using SkillRules = RuleTest;

TEST_F(SkillRules, AGroupHasOneLevelAndEachPresetItsOwnChoice) {
  constexpr int kGroup = 101, kVariant = 106, kUltra = 104, kDodge = 105, kOthers = 201;
  // The row for level 2 has the price of the step up to it. With the price in the bag, the first
  // refusal can only come from the character's level.
  const auto& price = *data.Find<TBL::SkillLevelTable::Skill_Level>(2);
  player.Give(price.Character_NormalSkill_ItemID, price.Character_NormalSkill_Cost);
  EXPECT_EQ(Ask<CharacterSkillUpGrade>({{}, kGroup}), GAME_CHARACTER_SKILL_LEVEL_SHORTAGE);
  EXPECT_EQ(Ask<CharacterSkillChange>({{}, 1, kGroup, kVariant}), GAME_CHARACTER_SKILL_LEVEL_SHORTAGE);
  player.GiveExperience(1'000'000);
  const auto level = [&] {
    return Find(tables->m_t_character->skill_list, &t_character_skill::skill_id, kGroup)->level;
  };
  EXPECT_EQ(Ask<CharacterSkillUpGrade>({{}, kGroup}), SUCCESS);
  EXPECT_EQ(level(), 2);
  // The level belongs to the group's id; the variant can't be raised by itself, nor can the
  // others.
  for (const int other : {kVariant, kDodge, kOthers}) {
    EXPECT_EQ(Ask<CharacterSkillUpGrade>({{}, other}), GAME_CHARACTER_NO_SKILL) << other;
  }
  EXPECT_EQ(Ask<CharacterSkillChange>({{}, 1, kGroup, kUltra}), GAME_CHARACTER_NO_SKILL);
  EXPECT_EQ(Ask<CharacterSkillChange>({{}, 1, kGroup, kVariant}), SUCCESS);
  const auto chosen = [&](int preset) {
    return tables->m_t_skill_preset_List[preset]->skill_preset_list[0]->sub_skill_id;
  };
  // Preset 0 keeps its choice although preset 1 got another.
  EXPECT_EQ(std::pair(chosen(0), chosen(1)), std::pair(kGroup, kVariant));
  EXPECT_EQ(Ask<CharacterSkillGroupChange>({{}, 3}), GAME_CHARACTER_NO_SKILL_GROUP_INDEX);
  EXPECT_EQ(Ask<CharacterSkillGroupChange>({{}, 1}), SUCCESS);
  EXPECT_EQ(tables->m_t_character->selected_skill_group_uid, 1);
}

}  // namespace
