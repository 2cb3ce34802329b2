/*
 * Exercises the buff system on a small battle of one player character and one monster, both built
 * with round numbers so that a buff's effect can be read off directly. Most tests make a BuffInfo
 * with Info(), hand it to a character's NewBuffManager, and then look at the combat stats, at the
 * hit points or at the result of Strike(). StateOf() and Difference() turn a character into a list
 * of numbers before and after, which shows what a buff changed and whether it gave everything
 * back. Removal and expiry take effect in the manager's Update(), so the tests call Wait(),
 * Update(0) or run a frame before they check that a buff is gone.
 */
#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/buffs/Buff.h"
#include "battle/buffs/BuffCollider.h"
#include "battle/buffs/BuffKinds.h"
#include "battle/character/CharacterKinds.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameSetting.h"
#include "battle/stats/CombatPower.h"
#include "battle/stats/StatusManager.h"
#include "engine/physics/Layers.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"
#include "tables/BuffTable.h"
#include "tests/battle/BattleTest.h"

#include <fmt/ranges.h>

using namespace Tolvane::NewBuff;
using namespace Tolvane::Status;

namespace {

// A battle with a hero and a foe, each with an attack of 100, a defence of 40 and 1000 hit points.
class BuffsTest : public BattleTest {
 protected:
  BuffsTest() {
    // The level has to exist and get a frame before the fighters are made and IngameManager() is
    // used below.
    SceneObject::Create("Level")->Add<Level>();
    world.RunFrame(0.02);
    hero = Make<PlayerRangeCharacter>();
    foe = Make<MonsterCharacter>();
    foe->characterTeam = CharacterTeam::RedTeam;
    Level::IngameManager()->PlayerCharacter = hero;
    Level::IngameManager()->SetIsInBattle(true);
    CurrentIngameSetting().IngameBattleType = IngameBattleType::LowRaid;  // no death ends the battle
  }

  // Kind decides whether a player or a monster comes out; the rest is the same for both. The class
  // is set to Range because SniperMode is refused to a melee character.
  template <class Kind>
  static Ref<Character> Make() {
    const Ref<Character> character = SceneObject::Create("Somebody")->Add<Kind>();
    character->characterClass = CharacterClass::Range;
    Damage damage;
    damage.base = {.attack = 100, .physicalDefence = 40};
    character->StatusManager->Init(damage, 1000, {});
    // Each character gets a skill with a SkillInfo of its own, so a buff that changes the costs of
    // one fighter can't show up in the state of another. StateOf() reads the last skill, so the
    // list must not be empty.
    const auto skill = std::make_shared<Skill>();
    skill->ApplyActionTask(character, std::make_shared<SkillInfo>());
    skill->Info->TriggerNameHash = kTrigger;
    skill->Info->spCost = 30;
    skill->Info->coolTime = 5;
    character->Battle->Skills = {skill};
    return character;
  }

  // Defaults that make the expected numbers easy: half of a base value, or a power of 100.
  // `change` runs last and can therefore override any of them, the caster included. Every call
  // makes a new record, which matters because buffs are merged by record.
  std::shared_ptr<BuffInfo> Info(BuffType type, const std::function<void(BuffInfo&)>& change = {}) const {
    auto info = std::make_shared<BuffInfo>();
    info->buffType = type;
    info->lifeTime = 10;
    info->deltaValue = 0.5f;
    info->power = 100;
    info->maxStackCount = 3;
    info->CustomMotionTriggerHash = kTrigger;
    info->caster = info->Owner = hero;
    if (change) change(*info);
    return info;
  }

  // All that buffs can change and must give back.
  using State = std::vector<std::pair<std::string, float>>;
  // The entries come in a fixed order, because Difference() compares two states by index. Whatever
  // a new type of buff changes on its carrier needs an entry here, or the tests won't notice that
  // it is left behind.
  static State StateOf(const Character& character) {
    const BuffManager& buffs = *character.NewBuffManager;
    const CharacterBattle& battle = *character.Battle;
    StatusManager& status = *character.StatusManager;
    // These are the amounts that buffs add, not the totals: with a base attack of 100 and a ratio
    // of 0.5, "attack" reads 50, not 150.
    const DamageData& added = status.BuffDamagData();
    const SkillInfo& skill = *battle.Skills.back()->Info;
    const auto number = [](int value) { return static_cast<float>(value); };
    return {{"attack", added.attack},
            {"defence", added.physicalDefence},
            {"magical defence", added.magicalDefence},
            {"criticality", added.criticality},
            {"critical resist", added.criticalResist},
            {"moves", status.MoveSpeed},
            {"attacks", status.AttackSpeed},
            {"max health", number(status.MaxHP())},
            {"knocked back", buffs.knockBackPower},
            {"knock-back resist", buffs.knockBackResist},
            {"reaches", buffs.rangeAttackDistanceRatio},
            {"root motion", buffs.rootMotionScale},
            {"immune", number(buffs.immuneCount)},
            {"bound", number(buffs.bindCount)},
            {"no reactions", number(buffs.reactionImmuneCount)},
            {"no damage", number(buffs.damageImmuneCount)},
            {"no debuffs", number(buffs.debuffImmuneCount)},
            {"no healing", number(buffs.blockHealCount)},
            {"other body", number(buffs.IsMetamorphosis)},
            {"aims with another", number(buffs.overwriteTargetCharacter != nullptr)},
            {"stunned", number(battle.IsStunState())},
            {"silent", number(battle.IsSilentState)},
            {"blind", number(battle.IsBlindState)},
            {"berserk", number(battle.IsBerserkState)},
            {"weak points", number(battle.IsWeakPointState())},
            {"skills", number(static_cast<int>(battle.Skills.size()))},
            {"skill costs", number(skill.spCost)},
            {"skill cools", skill.coolTime}};
  }
  static std::string Difference(const State& before, const State& after) {
    std::vector<std::string> changes;
    for (std::size_t i = 0; i < before.size(); ++i) {
      // Prints the value afterwards, not the change: a move speed that goes from 1 to 1.5 gives
      // "moves 1.5". Two equal states give an empty string.
      if (before[i] != after[i]) changes.push_back(fmt::format("{} {:g}", after[i].first, after[i].second));
    }
    return fmt::format("{}", fmt::join(changes, ", "));
  }

  // What a hit of 100 does in the end.
  float Strike(const Ref<Character>& attacker, const Ref<Character>& victim) const {
    // Both events are told the plain 100, before any buff has changed the damage. Then the
    // attacker's buffs work on the hit, and the victim's work on what comes out of that. The
    // result is only returned and not taken from the victim's health, so a change of hit points
    // after a strike comes from a buff.
    victim->NewBuffManager->DamageEvent(attacker, 100);
    attacker->NewBuffManager->AttackEvent(victim, 100);
    const Hit hit{attacker, victim, {}, true, false};
    return victim->NewBuffManager->CalcDamage(attacker->NewBuffManager->CalcDamage(100, hit), hit);
  }

  static void Wait(const Ref<Character>& character, float seconds) {
    // Moves only this character's buffs, in steps of 0.1 s, and not the world. The margin of 0.01
    // absorbs rounding errors: 0.2 gives two steps and 0 gives none.
    for (; seconds > 0.01f; seconds -= 0.1f) character->NewBuffManager->Update(0.1f);
  }

  static constexpr int kTrigger = 77;
  Ref<Character> hero, foe;
};

}  // namespace

// What each type of buff does to its carrier, and to a hit of 100 that it takes from a foe or deals. Nothing of it is
// left when it ends.
TEST_F(BuffsTest, WhatEachTypeDoesAndLeaves) {
  using enum BuffType;
  // `effect` is put together in a fixed order: the changes of state in the order of StateOf(),
  // then "refused", the health, what a hit takes and what it deals. An empty string means that
  // nothing of this can be seen. The revivals are refused because the hero is alive.
  const struct {
    BuffType type;
    std::string effect;
    std::function<void(BuffInfo&)> change = {};
  } types[] = {
      {AttackPowerVariationRatio, "attack 50"},
      {AttackPowerVariationRatio, "attack -50", [](BuffInfo& info) { info.isAddtion = false; }},
      {DefensivePowerVariationRatio, "defence 20"},
      {MovingSpeedVariationRatio, "moves 1.5"},
      {AttackSpeedVariationRatio, "attacks 1.5"},
      {MaxHpVariation, "max health 1150", [](BuffInfo& info) { info.deltaValue = 150.7f; }},
      {MaxHpVariationRatio, "max health 500", [](BuffInfo& info) { info.isAddtion = false; }},
      {CriticalRatePlus, "criticality 0.5"},
      {CriticalDamageIncreaseRatio, ""},
      {WeakPoint, "weak points 1, takes 150, deals 150"},
      {Stun, "stunned 1"},
      {Provoke, ""},
      {AggroVariation, ""},
      {Berserk, "berserk 1"},
      {ReactionImmune, "no reactions 1"},
      {DamageImmune, "no damage 1"},
      {DebuffImmune, "no debuffs 1"},
      {Immune, "immune 1"},
      {DamageAbsorption, "takes 0", [this](BuffInfo& info) { info.caster = foe; }},
      {DamageReflect, "takes 50"},
      {KnockBackPower, "knocked back 1.5"},
      {MorphCharacter, "attack 50, no reactions 1"},
      {UseLimitlessSkill, "skill costs 0, skill cools 0"},
      {ReplaceSkill, ""},
      {BuffType::Damage, "health 400"},
      {Heal, "health 600"},
      {RangeAttackDistanceVariation_Ratio, "reaches 1.5"},
      {RootMotionVariation_Ratio, "root motion 1.5"},
      {Revive, "refused"},
      {Counter, "takes 101"},
      {TemporaryRevive, "refused"},
      {Cure, ""},
      {AddBuff, ""},
      {Bloodsucking, "health 550"},
      {Bind, "bound 1"},
      {VictimDamage, "takes 150"},
      {TargetSupport, ""},
      {KnockBackResist, "knock-back resist 0.5"},
      {Injury, "deals 200", [](BuffInfo& info) { info.iParams = {1, 1}; }},
      {Blind, "blind 1"},
      {Silent, "silent 1"},
      {SniperMode, "takes 150, deals 150"},
      {AttackerDamage, "takes 150, deals 150"},
      {AttackerDamageByHp, "deals 500"},
      {DamageAggroRatio, ""},
  };
  for (const auto& [type, effect, change] : types) {
    SCOPED_TRACE(static_cast<int>(type));
    // Half of the health leaves room both ways, so that damage shows as 400 and healing as 600. It
    // is set again for each type, since the one before may have changed it.
    hero->StatusManager->SetHP(500);
    foe->StatusManager->SetHP(1000);
    const State before = StateOf(*hero);
    const auto info = Info(type, change);
    const Result result = hero->NewBuffManager->AddBuff(info);
    // Taken before the strikes, so that these changes come from carrying the buff alone.
    std::string found = Difference(before, StateOf(*hero));
    const auto add = [&](const std::string& text) { found += (found.empty() ? "" : ", ") + text; };
    if (result != Result::Sucess) add("refused");
    // The hero is struck first and then strikes back, both while he carries the buff. The health
    // is read after that, which is how Bloodsucking shows: half of the 100 dealt brings 500 up to
    // 550.
    const float taken = Strike(foe, hero), dealt = Strike(hero, foe);
    if (hero->StatusManager->HP() != 500) add(fmt::format("health {}", hero->StatusManager->HP()));
    if (taken != 100) add(fmt::format("takes {:g}", taken));
    if (dealt != 100) add(fmt::format("deals {:g}", dealt));
    EXPECT_EQ(found, effect);

    // RemoveBuff() only marks the buff; the Update(0) takes it off the list and undoes it. For a
    // type that was refused there is nothing to remove, and that must do no harm either.
    hero->NewBuffManager->RemoveBuff(info);
    hero->NewBuffManager->Update(0);
    EXPECT_EQ(Difference(before, StateOf(*hero)), "") << "is left";
    EXPECT_TRUE(hero->NewBuffManager->BuffList().empty());
  }
}

TEST_F(BuffsTest, AfterAnyTurmoilNothingIsLeft) {
  // A constant seed makes the run repeatable, so a failure can be looked into. One more or one
  // less random draw changes everything that comes after it.
  Random random(1);
  const Ref<Character> fighters[] = {hero, foe, Make<PlayerRangeCharacter>()};
  std::vector<State> before;
  for (const auto& fighter : fighters) before.push_back(StateOf(*fighter));
  const auto any = [&](const auto& list) -> const auto& {
    // The upper bound is exclusive, so the index stays within the list. The list must not be
    // empty.
    return list[random.Between<std::size_t>(0, std::size(list))];
  };

  std::vector<std::shared_ptr<BuffInfo>> infos;
  for (int i = 0; i < 300; ++i) {
    // Runs through the types 0 to 47, each six or seven times with other values. That includes
    // numbers that AddBuff() refuses, such as 17.
    infos.push_back(Info(static_cast<BuffType>(i % 48), [&](BuffInfo& info) {
      info.deltaValue = random.Between(-1.0f, 2.0f);
      // About one in eight gets a life of -1 instead of a length of time.
      info.lifeTime = random.Between(0, 8) == 0 ? -1 : random.Between(0.1f, 5.0f);
      info.tickCycleTime = random.Between(0.0f, 1.0f);
      info.maxStackCount = random.Between(0, 5);
      info.maxInvokeCount = random.Between(0, 4);
      info.isDebuff = random.Between(0, 2) == 0;
      info.isAddtion = random.Between(0, 2) == 0;
      info.power = random.Between(0.0f, 50.0f);
      info.caster = any(fighters);
    }));
  }

  int given = 0;
  for (int step = 0; step < 20000; ++step) {
    const Ref<Character>& fighter = any(fighters);
    BuffManager& buffs = *fighter->NewBuffManager;
    // The fighters share these records, so the same one can be on several of them at once and can
    // come back to one who still has it, which leads to merging.
    const auto& info = any(infos);
    // Draws 0 to 11. Three of the twelve numbers reach the default and add a buff, so buffs pile
    // up faster than the single cases take them away.
    switch (random.Between(0, 12)) {
      case 0:
        buffs.RemoveBuff(info);
        break;
      case 1:
        buffs.RemoveDebuffByType(random.Between(0, 48));
        break;
      case 2:
        given += buffs.LocalAddBuff(info);
        break;
      case 3:
        // A fighter may also strike himself here.
        Strike(fighter, any(fighters));
        break;
      case 4:
        fighter->SetTimeStop(0.01f);
        break;
      case 5:
        // One in forty of these draws is a death, about one in 480 steps. Were it more frequent,
        // the fighters would spend the test dead and refuse most buffs.
        random.Between(0, 40) == 0 ? fighter->Battle->Die() : buffs.ReactionImmuneEvent();
        break;
      case 6:
        if (random.Between(0, 40) == 0) buffs.Reset();
        break;
      case 7:
      case 8:
        world.RunFrame(random.Between(0.0f, 0.2f));
        break;
      default:
        given += buffs.AddBuff(info) == Result::Sucess;
    }
  }
  // Makes sure that the turmoil took place. About a third of the 20000 steps try to give a buff;
  // if nearly all were refused, the comparison at the end would prove nothing.
  EXPECT_GT(given, 2000);

  // In any order.
  for (const auto& fighter : fighters) {
    while (!fighter->NewBuffManager->BuffList().empty()) {
      fighter->NewBuffManager->RemoveBuff(any(fighter->NewBuffManager->BuffList())->Info);
      // Frames pass only after about half of the removals, so several buffs can be waiting for
      // their end together and one can be removed twice. The loop ends because these frames let
      // the manager shorten the list.
      if (random.Between(0, 2) == 0) world.RunFrame(0.02);
    }
  }
  for (std::size_t i = 0; i < std::size(fighters); ++i) {
    EXPECT_EQ(Difference(before[i], StateOf(*fighters[i])), "") << "is left of " << i;
  }
}

TEST_F(BuffsTest, BuffsOfOneRecordOrOfAnExclusiveTypeAreMerged) {
  BuffManager& buffs = *hero->NewBuffManager;
  const auto strong = Info(BuffType::AttackPowerVariationRatio, [](BuffInfo& info) {
    info.deltaValue = 0.2f;
    info.lifeTime = 2;
  });
  // Each merged one multiplies what is there.
  const float totals[] = {20, 40, 120, 120};
  // The first one adds 0.2 of 100, which is 20. The second doubles that to 40 and the third
  // triples it to 120. The fourth changes nothing, since maxStackCount is 3.
  for (const float total : totals) {
    buffs.AddBuff(strong);
    EXPECT_FLOAT_EQ(hero->StatusManager->BuffDamagData().attack, total);
  }
  EXPECT_EQ(buffs.BuffList()[0]->stackCount, 3);
  // The same type in a new record is a buff of its own here, so the answer isn't Overlap.
  EXPECT_EQ(buffs.AddBuff(Info(BuffType::AttackPowerVariationRatio)), Result::Sucess) << "of another record";

  const auto stun = Info(BuffType::Stun, [](BuffInfo& info) { info.lifeTime = 1; });
  EXPECT_EQ(buffs.AddBuff(stun), Result::Sucess);
  // Stun is exclusive: even another record is merged into the one that is there. The remaining
  // time goes from 1 to the 10 of the newcomer.
  EXPECT_EQ(buffs.AddBuff(Info(BuffType::Stun)), Result::Overlap);
  EXPECT_FLOAT_EQ(buffs.BuffList().back()->remainTime, 10);

  // What is about to end is prolonged, and ends.
  buffs.RemoveBuff(stun);
  EXPECT_EQ(buffs.AddBuff(stun), Result::Overlap);
  buffs.Update(0);
  EXPECT_FALSE(hero->Battle->IsStunState());
}

TEST_F(BuffsTest, WhoCanHaveWhat) {
  using enum BuffType;
  const auto debuff = [](BuffInfo& info) { info.isDebuff = true; };
  const auto forTheCaster = [](BuffInfo& info) { info.iParams[0] = 1; };
  const auto add = [&](BuffType type, const std::function<void(BuffInfo&)>& change = {}) {
    return hero->NewBuffManager->AddBuff(Info(type, change));
  };
  // A number that is refused must lead to Fail and nothing worse, since a type is just a number
  // here.
  EXPECT_EQ(add(static_cast<BuffType>(17)), Result::Fail);
  EXPECT_EQ(add(WeakPoint, forTheCaster), Result::Sucess);
  // The same definition as above, again cast by its own carrier, yet the foe is refused where the
  // hero is accepted. The caster has to be set because Info() names the hero.
  EXPECT_EQ(foe->NewBuffManager->AddBuff(Info(WeakPoint,
                                              [&](BuffInfo& info) {
                                                forTheCaster(info);
                                                info.caster = foe;
                                              })),
            Result::Fail);
  // The table above shows SniperMode accepted by the same hero as a ranged character. He stays a
  // melee one for the rest of this test.
  hero->characterClass = CharacterClass::Melee;
  EXPECT_EQ(add(SniperMode), Result::Fail);

  // The guard turns away two debuffs and is then spent. What counts is isDebuff, not the type: the
  // plain Bind in between gets through and uses up nothing, so the Blind is the second one. The
  // guard goes with the next updates, and after them the same Bind debuff is accepted.
  const auto guard = Info(DebuffImmune, [](BuffInfo& info) { info.maxInvokeCount = 2; });
  hero->NewBuffManager->AddBuff(guard);
  EXPECT_EQ(add(Bind, debuff), Result::Fail);
  EXPECT_EQ(add(Bind), Result::Sucess);
  EXPECT_EQ(add(Blind, debuff), Result::Fail);
  Wait(hero, 0.2f);  // used up
  EXPECT_EQ(add(Bind, debuff), Result::Sucess);

  hero->Battle->Die();
  // The buffs of a dead character go with the next update. After that he refuses a Heal but takes
  // a Revive, which brings him back with 100 hit points.
  hero->NewBuffManager->Update(0);
  EXPECT_TRUE(hero->NewBuffManager->BuffList().empty());
  EXPECT_EQ(add(Heal), Result::Fail);
  EXPECT_EQ(add(Revive), Result::Sucess);
  EXPECT_EQ(hero->StatusManager->HP(), 100);
  // Comes last, when the hero is alive again, so that the refusal of the Heal is due to the end of
  // the game and not to his death.
  Global::IsGameOver = true;
  EXPECT_EQ(add(Heal), Result::Fail);
}

TEST_F(BuffsTest, DamageOverTimeIsSpreadOverItsLife) {
  const struct {
    float lifeTime, tickCycleTime, wait;
    // With a life of 5 s and a tick of 1 s, each tick costs 100 * 1 / 5 = 20. One falls at once,
    // one with the first update and then one per second: 980, 960, and 940 after 1.5 s. Six of
    // them fit into the life, which leaves 880. A life shorter than a tick isn't divided, so two
    // ticks of 100 leave 800; a life of -1 costs the full 100 per tick as well.
    int health;
  } cases[] = {{5, 1, 0, 980}, {5, 1, 0.1f, 960}, {5, 1, 1.5f, 940},
               {5, 1, 6, 880}, {0.5f, 1, 1, 800}, {-1, 1, 0, 900}};
  for (const auto& [lifeTime, tick, wait, health] : cases) {
    hero->StatusManager->SetHP(1000);
    const auto info = Info(BuffType::Damage, [&](BuffInfo& info) {
      info.lifeTime = lifeTime;
      info.tickCycleTime = tick;
    });
    hero->NewBuffManager->AddBuff(info);
    Wait(hero, wait);
    EXPECT_EQ(hero->StatusManager->HP(), health) << lifeTime << " s, after " << wait;
    // Takes the buff away before the next case, which would otherwise lose health to two of them.
    hero->NewBuffManager->Reset();
  }
}

TEST_F(BuffsTest, ABorrowedLifeEndsWithItsBuff) {
  hero->Battle->Die();
  const auto borrowed = Info(BuffType::TemporaryRevive, [](BuffInfo& info) { info.lifeTime = 1; });
  EXPECT_EQ(hero->NewBuffManager->AddBuff(borrowed), Result::Sucess);
  EXPECT_EQ(hero->StatusManager->HP(), 1);
  // Neither healing nor damage moves the single hit point while the life is borrowed.
  hero->Battle->Heal(hero, 50, false);
  hero->Battle->Damage(foe, 50, 0, {}, false, false, false);
  EXPECT_EQ(hero->StatusManager->HP(), 1);
  Wait(hero, 1.2f);
  EXPECT_TRUE(hero->Battle->IsDeathState);

  // But whoever leaves the battle doesn't die of that later.
  hero->NewBuffManager->AddBuff(borrowed);
  hero->NewBuffManager->Reset();
  Wait(hero, 2);
  EXPECT_FALSE(hero->Battle->IsDeathState);
  EXPECT_FALSE(hero->NewBuffManager->IsImmune());
}

TEST_F(BuffsTest, ASkillIsFreeForSoManyUses) {
  hero->NewBuffManager->AddBuff(Info(BuffType::UseLimitlessSkill, [](BuffInfo& info) { info.maxInvokeCount = 1; }));
  const auto skill = hero->Battle->Skills[0];
  EXPECT_EQ(skill->Info->spCost, 0);
  hero->Battle->UseSkill(skill, {0, 0, 1}, true);
  // The use is counted at once, but the buff ends in an update, and that is when the skill gets
  // its cost of 30 back.
  Wait(hero, 0.2f);
  EXPECT_EQ(skill->Info->spCost, 30);
}

TEST_F(BuffsTest, HitsInARowOnOneVictim) {
  const Ref<Character> other = Make<MonsterCharacter>();
  hero->NewBuffManager->AddBuff(Info(BuffType::Injury, [](BuffInfo& info) { info.iParams = {3}; }));
  EXPECT_EQ(Strike(hero, foe), 100) << "no attack motion: it doesn't count";
  // From here on an attack motion is running, so hits count. With iParams of 3, the third hit in a
  // row on the same victim is doubled. The hit on `other` breaks the row after two, so the foe
  // needs three more, and the one after the doubled hit starts again at one.
  hero->Change(MotionCount::Attack, 1);
  const std::pair<Ref<Character>, float> hits[] = {{foe, 100}, {foe, 100}, {other, 100}, {foe, 100},
                                                   {foe, 100}, {foe, 200}, {foe, 100}};
  for (const auto& [victim, damage] : hits) EXPECT_EQ(Strike(hero, victim), damage);
}

TEST_F(BuffsTest, TheAttackersBuffsChangeAHitBeforeTheVictims) {
  hero->NewBuffManager->AddBuff(Info(BuffType::AttackerDamage, [](BuffInfo& info) { info.isAddtion = false; }));
  foe->NewBuffManager->AddBuff(Info(BuffType::Counter));
  // The order shows in the number: halving first and then adding the Counter's 1 gives 51, while
  // the other way round would give 50.5.
  EXPECT_EQ(Strike(hero, foe), 51);
  hero->NewBuffManager->AddBuff(Info(BuffType::AttackerDamage, [](BuffInfo& info) {
    info.isAddtion = false;
    // Taking away three times the damage would push it below zero, but the result stops at 0.
    info.deltaValue = 3;
  }));
  EXPECT_EQ(Strike(hero, foe), 0) << "no blow heals";
}

TEST_F(BuffsTest, DefinitionsComeFromTheTables) {
  BuffInfos infos;
  // Takes the first group of the table, whatever its id, so the test doesn't depend on a certain
  // record. An id that isn't there gives null instead of a definition.
  const auto group = BuffGroupHelper::Create(TBL::BuffTable::Buff_Group_Table::All().at(0)->buffGroupId);
  BuffInfoHelper::CreateBuffInfos(hero, group->AllyBuffList, infos);
  BuffInfoHelper::CreateBuffInfos(hero, group->EnemyBuffList, infos);
  ASSERT_FALSE(infos.empty());
  EXPECT_EQ(infos[0]->Owner, hero);
  EXPECT_EQ(BuffInfoHelper::Create(hero, 99999), nullptr);
}

TEST_F(BuffsTest, AZoneGivesItsBuffsToWhoeverIsInside) {
  const std::shared_ptr<Skill> skill = hero->Battle->Skills[0];
  skill->Info->buffInfosForAlly = {Info(BuffType::Bind)};
  skill->Info->buffInfosForEnemy = {Info(BuffType::Blind), Info(BuffType::Silent)};
  const Ref<BuffCollider> zone = SceneObject::Create("Zone")->Add<BuffCollider>();
  zone->OwnerCharacter = hero;
  zone->CurrentSkill = skill;
  const auto count = [](const Ref<Character>& character) {
    // Lets the manager drop what has been marked for removal, so that only buffs in force are
    // counted.
    character->NewBuffManager->Update(0);
    return character->NewBuffManager->BuffList().size();
  };
  zone->Host()->Add<SphereCollider>()->isTrigger = true;
  zone->Host()->Add<Rigidbody>()->isKinematic = true;
  const Ref<SceneObject> body = SceneObject::Create("Body");
  body->SetLayer(LayerNumber("EnemyBody"));
  body->Add<SphereCollider>();
  body->Add<BodyCollider>()->OwnerCharacter = foe;
  const auto walk = [&](float to) {
    body->SetPosition({to, 0, 0});
    // Moving alone does nothing; the time that runs here lets the physics notice that the body has
    // entered or left.
    Run(0.1);
  };
  for (int time = 0; time < 2; ++time) {
    walk(10);
    EXPECT_EQ(count(foe), 0u);
    walk(0);
    // The foe already has both buffs from walking in, and the count must stay at two. The hero has
    // no body in the scene, so he gets his buff for allies by hand.
    zone->AddBuff(foe);  // as for another part of its body
    zone->AddBuff(hero);
    EXPECT_EQ(count(foe), 2u);
    EXPECT_EQ(count(hero), 1u);
    // The buffs end in two ways: the first time the foe walks out, the second time the zone itself
    // goes. The hero never walks out, so he keeps his until the zone is destroyed.
    time == 0 ? walk(10) : zone->Destroy();
    EXPECT_EQ(count(foe), 0u);
  }
  EXPECT_EQ(count(hero), 0u);
}

TEST_F(BuffsTest, APartyIsAsStrongAsItsMembers) {
  Global::DataManager()->InitGameDataTables();
  auto& tables = *Global::DataManager()->GameDataTable();
  // No group has been set up yet; that counts as no strength.
  EXPECT_EQ(DataExtension::GetCompanionGroupCombatPower(), 0);
  const auto companion = std::make_shared<Database::game::t_companion>();
  companion->character_id = 101;
  companion->level = 5;
  tables.m_t_companion_List = {companion};
  tables.m_t_companion_hunt_group = std::make_shared<Database::game::t_companion_hunt_group>();
  // The 0 and the 102 must add nothing, so the group is exactly as strong as companion 101 alone.
  tables.m_t_companion_hunt_group->selected_character_ids = {0, 101, 102};  // the last isn't the player's
  const int power = CharacterManager::GetCompanionStatusManager(companion)->GetCombatPoint();
  EXPECT_GT(power, 0);
  EXPECT_EQ(DataExtension::GetCompanionGroupCombatPower(), power);
  // The player's own record is there once the tables are initialised, unlike the hunt group, which
  // the test makes itself. With a character in it, the party must be stronger than the companions
  // alone.
  tables.m_t_character->character_id = 1;
  tables.m_t_character->level = 5;
  EXPECT_GT(DataExtension::GetPartyCombatPower(), power);
}
