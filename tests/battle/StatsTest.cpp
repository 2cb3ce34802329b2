/*
 * Checks the arithmetic behind character stats with hand-computed numbers. The first tests call
 * the damage, element and health formulas directly and need no tables. Those of StatusTest replace
 * table rows with small JSON texts, let StatusFactory fill a status manager from them, and compare
 * the outcome. The fixture resets the global constants before each test and puts the table rows
 * back after it.
 */
#include "base/Random.h"
#include "battle/stats/ConstValues.h"
#include "battle/stats/StatusFactory.h"
#include "tables/TableText.h"
#include "tests/core/Boot.h"

#include <ranges>

using namespace Tolvane::Status;
using Tolvane::Item::ItemStat;

namespace {

// Keeps the kind's choice of defence but replaces its numbers. Equal weapon bounds make the random
// weapon rate fixed, and a spread of 100 means a rate of 1.
Damage Fighter(const Damage& kind, const DamageData& base, float spread = 100) {
  Damage fighter = kind;
  fighter.base = base;
  fighter.weapon = {.min = spread, .max = spread};
  return fighter;
}

}  // namespace

TEST(DamageFormulas, ABlowMeetsTheDefenceOfItsKind) {
  const ConstValues constants;
  const Damage target = Fighter({}, {.physicalDefence = 50, .magicalDefence = 0.5f});
  // Damage is a * (a / defence), where a = attack * ratio + extra power. For the second row a = 2
  // * 100 + 50 = 250, and 250 * 250 / 50 = 1250. In the last row a would be -50, which gives 0.
  const struct {
    Damage kind;
    float powerRatio, attackPower, damage;
  } cases[] = {
      {Damage::PhysicalDamage(), 1, 0, 100 * (100 / 50.0f)},
      {Damage::PhysicalDamage(), 2, 50, 250 * (250 / 50.0f)},
      {Damage::MagicalDamage(), 1, 0, 100 * 100},  // a defence below 1 counts as 1
      {Damage(), 1, 0, 100 * 100},                 // of no kind: it meets none
      {Damage::PhysicalDamage(), 1, -150, 0},      // weakened beyond nothing
  };
  for (const auto& [kind, powerRatio, attackPower, damage] : cases) {
    EXPECT_FLOAT_EQ(Fighter(kind, {.attack = 100}).GetDamage(target, powerRatio, attackPower, constants), damage);
  }
}

TEST(DamageFormulas, GradesRaiseWhatACharacterShowsAndItsAttackAlone) {
  Damage companion = Fighter({}, {10, 20, 30, 40, 50});
  // The grade multiplies by 1.5: attack 10 shows as 15, defence 20 as 30, criticality 40 as 60.
  // The defence used against a blow stays 20, and the critical rate is 40 / 4 = 10, where the
  // raised value would give 15.
  companion.SetGradeRate(0.5f);
  EXPECT_FLOAT_EQ(companion.Attack(), 15);
  EXPECT_FLOAT_EQ(companion.PhysicalDefence(), 30);
  EXPECT_FLOAT_EQ(companion.Criticality(), 60);
  EXPECT_FLOAT_EQ(Damage::PhysicalDamage().GetDefence(companion), 20);
  EXPECT_FLOAT_EQ(companion.GetCriticalRate(Fighter({}, {.criticalResist = 4}), {}), 10);
  Random random;
  EXPECT_FLOAT_EQ(companion.GetWeaponRandomRate(random), 1);
}

TEST(DamageFormulas, SkillsGrowWithTheirLevelAndCharges) {
  // Growth starts after level 1, so level 3 counts two steps: the ratio is 1 + 2 * 0.1 = 1.2 and
  // the added power 10 + 2 * 5 = 20.
  EXPECT_FLOAT_EQ(SkillDamage::GetDamage(100, 1, 3, 0.1f, 10, 5), 1.2f * 100 + 20);
  EXPECT_FLOAT_EQ(SkillDamage::GetChargeDamage(100, 1.5f, 7), 157);
}

TEST(DamageFormulas, ElementsAreStrongAndWeakInACircle) {
  ConstValues constants;
  // The two factors are unlike each other, so each case reveals which was applied. The physical
  // row gets both, 3 * 0.5 = 1.5.
  constants.EL_ADVANTAGE = 3;
  constants.EL_PENALTY = 0.5f;
  const struct {
    DamageType attack, property;
    float factor;
  } cases[] = {{DamageType::Fire, DamageType::Metal, 3},
               {DamageType::Fire, DamageType::Water, 0.5f},
               {DamageType::Fire, DamageType::Soil, 1},
               {DamageType::Fire, DamageType::Max, 1},
               {DamageType::Physical, DamageType::Max, 1.5f}};
  for (const auto& [type, property, factor] : cases) {
    ElementalDamage attacker, target;
    attacker.AddAttackData(type, 100);
    if (property != DamageType::Max) target.AddAttackData(property, 1);
    // Defences of one type add up to 25. The base damage is then 100 * 0.04 * sqrt(100 / 25) = 8,
    // which the factor multiplies.
    target.AddDefence(type, 20);
    target.AddDefence(type, 5);
    EXPECT_FLOAT_EQ(attacker.GetDamage(target, 1, 0, constants), 8 * factor);
  }
  // A player's elements are summed, 10 + 5 = 15, under the type of the last one that wasn't zero.
  // They give the player no property, so Max remains.
  ElementalDamage player = ElementalDamage::PlayerElementalDamage();
  player.AddAttackData(DamageType::Fire, 10);
  player.AddAttackData(DamageType::Water, 5);
  player.AddAttackData(DamageType::Soil, 0);
  EXPECT_FLOAT_EQ(player.Attack().value, 15);
  EXPECT_EQ(player.Attack().ToString(), "value 15 type Water");
  EXPECT_EQ(player.Property(), DamageType::Max);
}

TEST(HPControlTest, HealthStaysWithinAMaximumOfThreeParts) {
  HPControl hp;
  hp.ExtraMaxHP = 100;
  hp.Init(500);
  EXPECT_EQ(hp.HP(), 600);
  // A rate of 0 still leaves one point of health.
  hp.SetHPWithRate(0);
  EXPECT_EQ(hp.HP(), 1);
  hp.BuffMaxHP = 1;
  // The maximum is now 500 + 100 + 1 = 601, and half of it is cut to 300.
  hp.SetHPWithRate(0.5f);
  EXPECT_EQ(hp.HP(), 300);
  // The rate is the share taken away, from the base part alone: 500 * 0.75 = 375, while the extra
  // 101 stay whole. Taking everything leaves a base of 2, not 0.
  hp.SetMaxHPWithRate(0.25f);
  EXPECT_EQ(hp.MaxHP(), 375 + 101);
  hp.SetMaxHPWithRate(1);
  EXPECT_EQ(hp.MaxHP(), 2 + 101);
  EXPECT_EQ(hp.HP(), 300) << "until it is changed";
  hp.SetHP(300);
  EXPECT_EQ(hp.HP(), 103);
  // Brings back the base of 500 given to Init, so the reductions above aren't lasting.
  hp.SetDefaultMaxHP();
  EXPECT_EQ(hp.MaxHP(), 601);
  hp.SetInfiniteHP();
  EXPECT_EQ(hp.MaxHP(), std::numeric_limits<int>::max());
}

class StatusTest : public BootTest {
 protected:
  StatusTest() {
    Boot();
    CurrentConstValues() = {};
  }
  // Other tests get their rows back: those that were there first.
  ~StatusTest() override {
    // A test may read the same table twice, and its second copy then holds the rows of the first
    // reading. Going backwards writes that copy first and the original rows last.
    for (const auto& [table, rows] : std::views::reverse(kept_)) *table = rows;
  }
  void Read(std::string_view name, std::string_view text) {
    const TableFile& file = *FindTableFile(name);
    // The copies have to be made before ReadTableFile overwrites the rows. One file can fill
    // several tables, so all its row classes are kept.
    for (const RowClass& rows : file.rowClasses) kept_.emplace_back(rows.data, *rows.data);
    ReadTableFile(file, PackTableText(file, text, "eng"));
  }

 private:
  std::vector<std::pair<TableData*, TableData>> kept_;
};

TEST_F(StatusTest, PlayersGetTheirNumbersFromTheirAttributesAndItems) {
  Read("PlayerStatInfoTable", R"({"Character": [
    {"id": 1, "character_id": 1, "Level": 5, "Attack_Type": 1, "Strength": 1, "Endurance": 20, "Life": 300,
     "Intelligence": 50, "Will": 30, "Spirit": 40, "Mana_RegenAmount": 3, "Mana_RegenTick": 1.5},
    {"id": 2, "character_id": 1, "Level": 5, "Life": 9}]})");
  CurrentConstValues().PC_HP = 1.5f;
  PlayerStatusManager player;
  // There is no row for level 6, so the call reports failure. For level 5 two rows match, and the
  // 450 below, 300 * 1.5, shows that the first one is taken.
  EXPECT_FALSE(StatusFactory::SetPlayerStat(player, 1, 6));
  // What it wears may change: nothing counts twice.
  for (int time = 0; time < 2; ++time) {
    ASSERT_TRUE(StatusFactory::SetPlayerStat(player, 1, 5));
    EXPECT_EQ(player.MaxHP(), 450);
    player.ClearAllItemStat();
    ItemStat staff;
    staff.baseStatus = {.intelligence = 10, .life = 100, .spirit = 2};
    staff.maxHP = 50;
    staff.maxMana = 8;
    staff.attack = {.attack = 7, .min = 90, .max = 110};
    staff.damageData = {.attack = 3, .criticality = 10};
    staff.resist = {.stun = 100};
    staff.elementalAttack[0].value = 12;
    player.AddItemStat(staff);
    player.ApplyItemStat();
    // Life from items is multiplied like the character's own, but maxHP is added afterwards: (300
    // + 100) * 1.5 + 50 = 650. Mana is 40 + 2 + 8 = 50.
    EXPECT_EQ(player.MaxHP(), 650);
    EXPECT_EQ(player.HP(), 650);
    EXPECT_EQ(player.MaxMana(), 50);
    EXPECT_EQ(player.Mana(), 50);
    // Intelligence 50 + 10 is the base of the attack, then the weapon's 7 and the item's 3 are
    // added.
    EXPECT_FLOAT_EQ(player.Damage().Attack(), 60 + 7 + 3);
    EXPECT_TRUE(player.IsResistStun());
    EXPECT_EQ(player.GetStatInfo().maxHPOfItem, 50);
    // attack (70 + 12) / 5, defence (20 + 30) / 2, health 650 / 15, mana 50 / 12, 10, 100, three skills
    EXPECT_EQ(player.GetCombatPoint(), 201);
  }
}

TEST_F(StatusTest, PromotionsMultiplyWhatCompanionsGotBefore) {
  Read("CompanionStatInfo", R"({"Companion_Type_Base_Stat": [
    {"character_id": 5, "Base_HP": 1000, "Base_Slope": 12.5, "Base_PhysicalDefense": 40, "Main_Element": 3,
     "Main_ElementAttack_Base": 20, "Main_ElementAttack_Slope": 1, "Base_Soil_Element_Defence": 4}]})");
  CompanionStatusManager companion;
  EXPECT_FALSE(StatusFactory::SetCompanionStat(companion, 6, 10, 0));
  ItemStat item;
  item.maxHP = 100;
  for (int time = 0; time < 2; ++time) {
    ASSERT_TRUE(StatusFactory::SetCompanionStat(companion, 5, 10, 0.5f));
    // Level 10 adds 10 * 12.5 to health and to defence alike: 1125 and 165. The elemental attack
    // is 20 + 10 * 1 = 30, raised by the grade to 45.
    EXPECT_EQ(companion.HPControl.MaxHP(), 1125);
    EXPECT_FLOAT_EQ(companion.Damage().Total().physicalDefence, 165);
    EXPECT_EQ(companion.ElementalDamage().Defence().size(), 1u);
    EXPECT_FLOAT_EQ(companion.ElementalDamage().Attack().value, 45);
    companion.ClearAllItemStat();
    // The order matters, because a promotion multiplies all that was gathered so far, its own
    // items included: 100 * 1.5 = 150, then (150 + 100) * 1.25 = 312.5. The plain item adds 100,
    // and 412.5 is rounded to 413.
    companion.AddPromotionItemStat({item}, 0.5f);
    companion.AddPromotionItemStat({item}, 0.25f);
    companion.AddItemStat(item);
    companion.ApplyItemStat();
    EXPECT_EQ(companion.HPControl.ExtraMaxHP, 413);
    // The grade multiplies the whole sum: (1125 + 413) * 1.5 = 2307.
    EXPECT_EQ(companion.MaxHP(), 2307);
    EXPECT_EQ(companion.HP(), 2307);
  }
  const FinalDamage hit = companion.GetFinalDamage(companion, 1, 0);
  EXPECT_EQ(hit.normalDamage, 0);
  EXPECT_GT(hit.elementalDamage, 0);
}

TEST_F(StatusTest, MonstersHitByTheKindOfTheirAttack) {
  Read("MonsterStatusInfo", R"({"MonsterStatusInfo": [
    {"ID": 3, "Level": 12, "AttackPower": 200, "PhysicalDefense": 10, "ElementAttackPower": 100,
     "ElementDefansePower": 30, "HP": 900}]})");
  Read("MonsterTable", R"({"Monster": [{"Monster_ID": 8, "Element": 2, "MonsterPhysicalDefense_Fluctuation": 2.5,
    "ElementDefense": [0, 0.5, 0, 0, 2]}]})");
  StatusManager monster, unknown;
  // The last argument picks the status row, and -1 says that it is missing. On success the result
  // is that row's level, 12, even for monster 9, which has no row in MonsterTable.
  EXPECT_EQ(StatusFactory::SetMonsterStat(monster, 8, 4), -1);
  ASSERT_EQ(StatusFactory::SetMonsterStat(monster, 8, 3), 12);
  ASSERT_EQ(StatusFactory::SetMonsterStat(unknown, 9, 3), 12);
  EXPECT_EQ(monster.HP(), 900);
  const ElementalDamage& elements = monster.ElementalDamage();
  // The general 30 is multiplied for each element: 30 * 0.5 = 15 for water and 30 * 2 = 60 for
  // soil. Elements with 0 get no entry.
  EXPECT_EQ(elements.Defence().size(), 2u);
  EXPECT_FLOAT_EQ(elements.Find(DamageType::Water), 15);
  EXPECT_FLOAT_EQ(elements.Find(DamageType::Soil), 60);

  const struct {
    DamageType type;
    float normal, elemental;
  } cases[] = {{DamageType::Max, 0, 0},
               {DamageType::Physical, 200 * (200 / 25.0f), 0},
               {DamageType::Fire, 0, 100 * 0.04f * 10},
               {DamageType::Water, 0, 100 * 0.04f * std::sqrt(100 / 15.0f)}};
  for (const auto& [type, normal, elemental] : cases) {
    monster.Damage().SetDamageType(type);
    unknown.Damage().SetDamageType(type);
    const FinalDamage hit = monster.GetFinalDamage(monster, 1, 0);
    EXPECT_FLOAT_EQ(hit.normalDamage, normal);
    EXPECT_FLOAT_EQ(hit.elementalDamage, elemental);
    EXPECT_EQ(unknown.GetFinalDamage(monster, 1, 50).Total(), 0) << "it has no numbers";
  }
}

TEST_F(StatusTest, TheFormulasConstantsComeFromTheDataTables) {
  Read("GlobalWeightTable", "{}");
  // An empty table must be reported by an exception instead of leaving the constants as they were
  // unnoticed.
  EXPECT_THROW(CurrentConstValues().InitFactorDataForPVP(), std::runtime_error);
  Read("GlobalWeightTable", R"({"GlobalWeightTable": [
    {"ID": 10040, "value": 0.25}, {"ID": 10041, "value": 2}, {"ID": 10042, "value": 3}, {"ID": 10043, "value": 4}]})");
  CurrentConstValues().InitFactorDataForPVP();
  // Checks the first and the last of the four ids. The changed constants are global, and the
  // fixture's constructor resets them for the next test.
  EXPECT_EQ(CurrentConstValues().ATTACK_REDUCTION_EXP, 0.25f);
  EXPECT_EQ(CurrentConstValues().ELEMENTAL_FACTOR, 4);
}
