/*
 * Puts a hero and a crab into a running battle and checks what skills and used items do to them:
 * costs, cooldowns, buffs, damage, movement, summons and charged shots. The fixture places both so
 * that the crab stands within reach, straight ahead. A test then starts a skill, lets the battle
 * advance by a number of seconds with Run or RunUntil, and reads health, mana, buffs or positions.
 * Many checks depend on that timing, because an effect may come at a later moment of the motion
 * than the call that started it.
 */
#include "battle/actions/ActionHelpers.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/actions/UseItem.h"
#include "battle/ai/AIController.h"
#include "battle/buffs/BuffManager.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "protocol/Characters.h"
#include "protocol/Items.h"
#include "protocol/PlayerState.h"
#include "protocol/Skills.h"
#include "tests/battle/BeachTest.h"

namespace {

class SkillsTest : public BeachTest {
 protected:
  // The three skills land in Skills in the order given here: index 1 is the taunt and index 2 the
  // war cry, while the leap is found as "Skill1". InitializeBattleState comes after Create, as it
  // does in Learn. With the rotation reset, forward is +z, so the crab at z + 1.2 is right in
  // front of the hero.
  SkillsTest() : BeachTest(true) {
    SkillInfoHelper::Create(*hero, std::array{201, 102, 106});  // Deck Leap, Come Here!, War Cry
    hero->Battle->InitializeBattleState();
    hero->SetTargetCharacter(crab);
    hero->Host()->SetRotation({});
    crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
    Run(0.1);
  }

  void Use(const std::shared_ptr<Skill>& skill) { hero->Battle->UseSkill(skill, hero->Host()->Forward(), false); }

  // One more enemy, so far behind the first.
  Ref<Character> AddCrab(float distance) {
    // The monster arrives some frames after the request, so its character can't be touched before
    // count has risen.
    const auto given = AskMonster(1001, 101);
    RunUntil([&] { return given->count > 0; });
    IngameManager& battle = *Level::IngameManager();
    Enter(given->character, CharacterTeam::RedTeam, battle.RedTeamSpawnPoint);
    // The distance is measured from the first crab, not from the hero, and a negative one leads
    // back past her: with the crab at 1.2, -2.6 ends 1.4 behind the hero.
    given->character->Host()->SetPosition(crab->Host()->Position() + Vector3{0, 0, distance});
    battle.EnemySummons.push_back(given->character);
    battle.UpdateAllCharacters();
    return given->character;
  }
  std::shared_ptr<Skill> Learn(const Ref<Character>& character, int id) {
    SkillInfoHelper::Create(*character, std::array{id});
    character->Battle->InitializeBattleState();
    // Returns the last entry of Skills, so it relies on the learned skill standing at the end of
    // the list.
    return character->Battle->Skills.back();
  }
};

TEST_F(SkillsTest, ASkillCostsCoolsDownAndStrikesWhenItsMotionSaysSo) {
  const int mana = hero->Battle->Mana(), whole = crab->Battle->HealthPoint();
  const auto leap = hero->Battle->FindSkill("Skill1");
  Use(leap);
  EXPECT_EQ(hero->Battle->Mana(), mana - 15);
  EXPECT_FLOAT_EQ(leap->RemainCoolTime, 6);
  Run(0.2);
  EXPECT_TRUE(hero->Is(MotionCount::Skill));
  EXPECT_EQ(crab->Battle->HealthPoint(), whole) << "she still leaps";
  // The blow falls between 0.2 and 0.8 seconds after the start, so changes to the motion's timing
  // show up here first.
  Run(0.6);
  ASSERT_TRUE(leap->Attack);
  EXPECT_EQ(leap->Attack->Info->TableIDX, 204);
  EXPECT_LT(crab->Battle->HealthPoint(), whole);

  Run(1);
  EXPECT_FALSE(hero->Is(MotionCount::Skill));
  Use(leap);
  // By now 1.8 of the 6 seconds have passed, which leaves about 4.2. Had the second use been
  // accepted, the cooldown would have started again at 6.
  EXPECT_LT(leap->RemainCoolTime, 5) << "it can't begin anew yet";
  // 1.8 + 4.5 = 6.3 seconds, just past the cooldown. Mana must suffice as well: 14 is one less
  // than the cost of 15 and disables the skill again.
  Run(4.5);
  EXPECT_TRUE(leap->IsEnable());
  hero->Battle->SetMana(14);
  EXPECT_FALSE(leap->IsEnable());
}

TEST_F(SkillsTest, WhoIsKnockedBackAsSheBeginsOneCanTurnAgain) {
  const auto leap = hero->Battle->FindSkill("Skill1");
  // Without a skill that turns its user to the target, the check at the end would pass for no
  // reason.
  ASSERT_TRUE(leap->Info->isRotatingTarget);
  Use(leap);
  // The knock-back comes before any frame has run, so it interrupts the skill while the hero is
  // still turning. The flag has to be cleared although the skill never reaches its regular end.
  hero->Battle->KnockBack({0, 0, -3}, 0.2f, 4, KnockBackMotionType::KnockBack, 0, crab, true);
  Run(2);
  EXPECT_FALSE(hero->Battle->IsRotatingToTargetBySkill);
}

TEST_F(SkillsTest, ItsBuffsReachThoseThatItsRowNames) {
  using Tolvane::NewBuff::BuffType;
  const auto has = [](const Ref<Character>& character, BuffType type) {
    return character->NewBuffManager->HasBuff(static_cast<int>(type));
  };
  // The crab forgets its target first, so finding the hero there later shows that it was set
  // during this test.
  crab->SetTargetCharacter(nullptr);
  const auto taunt = hero->Battle->Skills[1], warCry = hero->Battle->Skills[2];
  Use(taunt);
  EXPECT_FALSE(has(crab, BuffType::Provoke)) << "not before her motion says so";
  Run(0.4);
  EXPECT_TRUE(has(crab, BuffType::Provoke) && !has(hero, BuffType::Provoke));
  EXPECT_TRUE(crab->Battle->IsProvokedState());
  EXPECT_EQ(crab->TargetCharacter(), hero);
  EXPECT_EQ(hero->Battle->SkillTargetCharacter, crab) << "she turns to it";

  // The war cry is driven by hand, without its motion, so the targets have to be collected before
  // the buff is handed out to them.
  warCry->CollectSkillTargets();
  warCry->ActivateBuff();
  EXPECT_TRUE(has(hero, BuffType::AttackPowerVariationRatio) && !has(crab, BuffType::AttackPowerVariationRatio));
  Run(4);
  EXPECT_FALSE(crab->Battle->IsProvokedState());
}

TEST_F(SkillsTest, ItsBlowsGrowWithItsLevel) {
  constexpr int kHealth = 100000;
  // Health is far above what a blow takes, so the measured loss isn't cut off by death. The huge
  // critical resistance and equal weapon bounds take chance out of the damage, which makes it
  // comparable with the computed value.
  crab->StatusManager->HPControl.SetMaxHP(kHealth);
  crab->StatusManager->Damage().base.criticalResist = 1e9f;
  hero->StatusManager->Damage().weapon = {.attack = 40, .min = 100, .max = 100};
  const auto leap = hero->Battle->FindSkill("Skill1");
  for (const int level : {1, 5}) {
    leap->SkillLevel = level;
    // The second pass starts 3 seconds after the first, within the cooldown of 6. The crab is also
    // put back in front of the hero, since the leap moves her.
    leap->RemainCoolTime = 0;
    crab->Battle->SetHealthPoint(kHealth);
    crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
    Use(leap);
    Run(3);
    const AttackInfo& blow = *leap->Attack->Info;
    // Growth counts from level 1, which adds nothing. Level 5 adds 0.05 * 4 = 0.2 to the ratio and
    // 4 * 4 = 16 to the attack power. The tolerance of 1 is for health being a whole number.
    const auto expected = hero->StatusManager->GetFinalDamage(
        *crab->StatusManager, blow.attackPowerRatio + 0.05f * static_cast<float>(level - 1),
        static_cast<float>(blow.AttackPower + 4 * (level - 1)));
    EXPECT_NEAR(kHealth - crab->Battle->HealthPoint(), expected.Total(), 1) << "level " << level;
  }
}

TEST_F(SkillsTest, AVariantFightsAtTheLevelOfItsGroup) {
  using namespace Database::game;
  const auto character = std::make_shared<t_character>();
  const auto learned = std::make_shared<t_character_skill>();
  learned->skill_id = 101;
  learned->level = 4;
  character->skill_list = {learned};
  const auto chosen = std::make_shared<t_skill_preset_item>();
  chosen->sub_skill_id = 106;
  const SkillInfoHelper::Presets preset{chosen};
  SkillInfoHelper::Create(*hero, character, nullptr, &preset);
  // Skill 101 was learned at level 4, and the preset picks 106 in its place, which has no level of
  // its own here. The fixture's skills were there before, so index 0 also expects the new one at
  // the front.
  EXPECT_EQ(hero->Battle->Skills.at(0)->SkillLevel, 4);
}

TEST_F(SkillsTest, AWhirlHitsThoseBehindToo) {
  const Ref<Character> behind = AddCrab(-2.6f);
  hero->Battle->Skills.clear();
  Use(Learn(hero, 202));
  Run(0.7);
  for (const Ref<Character>& enemy : {crab, behind})
    EXPECT_LT(enemy->Battle->HealthPoint(), enemy->Battle->MaxHealthPoint());
}

TEST_F(SkillsTest, AChainJumpsFromEnemyToEnemy) {
  // Both distances count from the first crab: 4 is near enough for a jump, 15 is not.
  const Ref<Character> next = AddCrab(4), far = AddCrab(15);
  const auto tide = Learn(hero, 403);
  const int first = crab->Battle->HealthPoint(), second = next->Battle->HealthPoint();
  // ActivateSkill is called directly instead of through UseSkill, so the attack is assigned here
  // by hand.
  tide->Attack = hero->Battle->FindAttack(204);
  tide->Info->activateAttackOnSkillActivation = false;
  tide->ActivateSkill(false, 0);
  const int afterFirst = crab->Battle->HealthPoint();
  EXPECT_LT(afterFirst, first);
  EXPECT_EQ(crab->NewBuffManager->BuffList().size(), 1u);
  EXPECT_EQ(next->Battle->HealthPoint(), second) << "it takes its time";
  // The chain hits the first crab at once, the next one within 0.2 seconds and the first again
  // within 0.7. Health is compared after each leg to tell the three hits apart.
  Run(0.2);
  EXPECT_LT(next->Battle->HealthPoint(), second);
  EXPECT_EQ(crab->Battle->HealthPoint(), afterFirst);
  Run(0.5);
  EXPECT_LT(crab->Battle->HealthPoint(), afterFirst) << "and back";
  EXPECT_EQ(far->Battle->HealthPoint(), far->Battle->MaxHealthPoint());
}

TEST_F(SkillsTest, ABlinkEndsBehindTheTarget) {
  crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 9});
  // The crab now faces the hero, so its back is on the far side and the blink has to end at a
  // greater z than the crab's.
  crab->Host()->SetRotation(FromEuler({0, 180, 0}));
  const auto skill = hero->Battle->Skills[2];
  skill->Info->blinkType = BlinkType::BlinkToTargetBack;
  skill->Info->blinkDelayTime = 0.2f;
  Use(skill);
  // The delay is 0.2 seconds: at 0.1 the hero is still in front, at 0.24 she has arrived. She must
  // then look along -z, back at the crab.
  Run(0.1);
  EXPECT_LT(hero->Host()->Position().z, crab->Host()->Position().z);
  Run(0.14);
  EXPECT_GT(hero->Host()->Position().z, crab->Host()->Position().z);
  EXPECT_LT(Angle(hero->Host()->Forward(), {0, 0, -1}), 5);
}

TEST_F(SkillsTest, SummonsFightForTheirMasterAndDieWithHim) {
  AddContent("Monsters/DrownedSailor", true);
  const auto allHands = Learn(crab, 100703);  // two at a time, four at most
  crab->SetTargetCharacter(hero);
  // Waits for an exact number of living summons, then 0.2 seconds more so that a surplus sailor or
  // unfinished setup would show in the checks that follow.
  const auto call = [&](std::size_t expected) {
    allHands->ActivateSkill(false, 0);
    RunUntil([&] { return allHands->SummonCharacters().size() == expected; });
    Run(0.2);
  };
  call(2);
  for (const Ref<Character>& sailor : allHands->SummonCharacters()) {
    EXPECT_EQ(sailor->characterTeam, CharacterTeam::RedTeam);
    RunUntil([&] { return sailor->TargetCharacter() == hero; });
    EXPECT_TRUE(sailor->AiController->IsEnabled());
    EXPECT_LT(Distance(sailor->Host()->Position(), crab->Host()->Position()), 5);
  }
  // One of two dies, so the next call gives 1 + 2 = 3. The one after that may add a single sailor
  // up to the limit of four, and the last adds none. In all five sailors came, which together with
  // the crab makes the 6 counted below.
  allHands->SummonCharacters().front()->Battle->Die();
  call(3);
  call(4);
  call(4);
  EXPECT_EQ(Level::IngameManager()->EnemySummons.size(), 6u) << "with the first one's body";
  // The list is copied because the skill's own list drops the dead, and these sailors are examined
  // after their death.
  const auto sailors = allHands->SummonCharacters();
  crab->Battle->KillSummonsWhenDie = true;
  crab->Battle->Die();
  for (const Ref<Character>& sailor : sailors) EXPECT_TRUE(sailor->IsDead());
}

TEST_F(SkillsTest, PotionsOfThePlayerGoIntoTheBattle) {
  using namespace Database::game;
  Global::DataManager()->InitGameDataTables();
  auto& player = *Global::DataManager()->GameDataTable();
  player.m_t_character = std::make_shared<t_character>();
  const auto usedUp = std::make_shared<t_item_use>(), chosen = std::make_shared<t_item_use>();
  usedUp->item_id = 72002;
  chosen->item_id = 72001;
  player.m_t_character->item_use = {usedUp, chosen};
  const auto potions = std::make_shared<t_inventory>();
  potions->item_id = 72001;
  potions->count = 9;
  player.m_t_inventory_List = {potions};
  CharacterBattle& battle = *hero->Battle;
  const std::size_t own = battle.Skills.size();
  UseItemInfoHelper::SetupUseItems(*hero, nullptr, true, false);
  // Both chosen items add a skill, but the inventory holds only 72001, so just that one becomes
  // usable and gets index 0 although it was listed second. Its 9 pieces are cut to 5.
  EXPECT_EQ(battle.Skills.size(), own + 2) << "everybody's list has the same skills";
  ASSERT_EQ(battle.useItems.size(), 1u);
  EXPECT_EQ(battle.useItems[0]->RemainUseCount, 5) << "as many as a battle allows";

  // Low health gives the potion something to restore: 10 + 300 = 310, unless the maximum is lower.
  battle.SetHealthPoint(10);
  EXPECT_TRUE(battle.IsEnableItemSkill(0));
  EXPECT_FALSE(battle.IsEnableItemSkill(1) || battle.LocalUseItemSkill(1, -1));
  EXPECT_TRUE(battle.LocalUseItemSkill(0, -1));
  Run(0.04);
  EXPECT_EQ(battle.HealthPoint(), std::min(310, battle.MaxHealthPoint()));
  EXPECT_EQ(battle.useItems[0]->RemainUseCount, 4);
  EXPECT_FALSE(battle.IsEnableItemSkill(0)) << "it cools down";
  // If these three calls took one potion each, one of the four would remain. The expected 0 shows
  // that a second argument of 1 changes the count differently from -1.
  battle.LocalUseItemSkill(0, 1);
  battle.LocalUseItemSkill(0, -1);
  battle.LocalUseItemSkill(0, -1);
  EXPECT_EQ(battle.useItems[0]->RemainUseCount, 0);
}

TEST_F(SkillsTest, AShotHitsHarderTheLongerItIsHeld) {
  for (const char* folder : {"Characters/Range", "Weapons/RangeWeapon", "Bullets"}) AddContent(folder, true);
  CharacterRequest request;
  request.id = 3;
  request.level = 5;
  const auto given = Ask(request);
  RunUntil([&] { return given->count > 0; });
  const Ref<Character> archer = given->character;
  Enter(archer, CharacterTeam::BlueTeam, Level::IngameManager()->BlueTeamSpawnPoint);
  const auto shot = Learn(archer, 304);
  archer->Host()->SetRotation({});
  archer->SetTargetCharacter(crab);
  crab->StatusManager->HPControl.SetMaxHP(5000);
  Run(0.3);
  // Returns the health lost to one shot held for the given time. Health, distance and skill points
  // are restored on each call, since the previous shot used them up or changed them, and results
  // can be compared only from the same start.
  const auto shoot = [&](double hold) {
    crab->Battle->SetHealthPoint(5000);
    crab->Host()->SetPosition(archer->Host()->Position() + Vector3{0, 0, 6});
    archer->Battle->SetSkillPoint(100);
    archer->Battle->AddToSkillPoint(0.5f);
    archer->Battle->UseSkill(shot, archer->Host()->Forward(), true);
    EXPECT_EQ(archer->Battle->SkillPoint(), 0);
    Run(hold);
    EXPECT_TRUE(archer->Battle->IsCharging());
    EXPECT_EQ(crab->Battle->HealthPoint(), 5000) << "it waits";
    archer->Battle->StopSkill(shot, true);
    EXPECT_FALSE(archer->Battle->IsCharging());
    // The arrow needs time to fly after the release, so the loss is read 2.5 seconds later.
    Run(2.5);
    return 5000 - crab->Battle->HealthPoint();
  };
  const int least = shoot(0.2);
  EXPECT_GT(least, 0);
  // The longer hold multiplies the damage by 1.5 and adds 30, so 100 would become 180. The
  // tolerance is 2 because least is already rounded and its error grows by the factor.
  EXPECT_NEAR(shoot(1.3), least * 1.5 + 30, 2);  // the second level of three
}

}  // namespace
