/*
 * Drives the AI of one crab and one hero by hand and checks what it decides: conditions, phases,
 * patterns, scripts, threat, the choice of blows and the way around a body. The fixture sets up
 * both minds; a test then changes health, places or counters and calls the step it wants to see.
 * Where time has to pass, a test enables the controller but disables its behaviour tree, so that
 * scripts and pattern times go on without the tree starting actions of its own.
 */
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/ai/AiTables.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/StateManager.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "engine/behaviour/BehaviourTreeOwner.h"
#include "tests/battle/BeachTest.h"

namespace {

using namespace AI;

// The AIs are made ready, but think only when the test asks them to.
class AiTest : public BeachTest {
 protected:
  AiTest() { MakeReady(*crab), MakeReady(*hero); }

  // `Initialize` has to come before the coroutine that picks the phase. No frame runs here, so
  // tests that read the phase or pattern at once rely on the coroutine getting that far when it is
  // started. A test that loads other rows calls this again.
  static void MakeReady(Character& character) {
    character.AiController->Initialize();
    Global::StartCoroutine(character.AiController->SelectFirstBattlePhase(false));
  }
  static AIController& MindOf(const Ref<Character>& character) { return *character->AiController; }

  // False means either that the text couldn't be read or that its condition isn't met; the cases
  // below don't tell the two apart.
  bool Holds(const std::string& text) const {
    AIConditionChecker checker;
    checker.Owner = crab;
    return AIController::ParseStringToAIConditionChecker(text, checker) && checker.Check();
  }
};

TEST_F(AiTest, ConditionsAreReadAndMeasured) {
  crab->Battle->SetHealthPoint(crab->Battle->MaxHealthPoint() / 4);
  MindOf(crab).SetTargetCharacter(hero);
  hero->SetTargetCharacter(crab);
  MindOf(crab).PatternSkillCount = 2;
  // The crab has a quarter of its health and USESKILL measures 2. So `(HP>90%) or (HP<30%) and
  // (USESKILL>2)` is false, true, false: with "or" for all it holds, while the usual precedence of
  // "and" would make it fail.
  const std::pair<const char*, bool> cases[] = {
      {"(HP<30%)", true},
      {"(HP_RATIO <= 0.3)", true},
      {"(HP<=30)", false},
      {"(hp < 30%) and (USESKILL >= 3)", false},
      {"(HP<30%)or(USESKILL>=3)", true},
      {"(HP>90%)(USESKILL==2)", true},                  // without a word between them, one is enough
      {"(HP>90%) or (HP<30%) and (USESKILL>2)", true},  // the first word counts for all
      {"((HP<30%)and(USESKILL>1))", true},
      {"(TARGET_LOOK_AT_ME==0)", true},
      {"(TARGET_DISTANCE>5)", true},
      {"(PHASETIME>=0)and(PATTERNTIME<1)", true},
      {"(ALWAYS==1)", true},
      {"(WAIT_UNTIL_PATTERN_FINISH==1)", false},
      {"(HP=10)", false},      // no comparison
      {"(COURAGE>3)", false},  // nothing that can be measured
      {"(HP<30%", false},      // a bracket is missing
      {"", false},
  };
  for (const auto& [text, holds] : cases) EXPECT_EQ(Holds(text), holds) << text;
}

TEST_F(AiTest, ACaptainsPhasesComeFromItsRows) {
  AIController& mind = MindOf(crab);
  CharacterInfoHelper::SetAiInfosFromDataTable(*crab, 1007, CharacterInfoHelper::AiTableType::Monster);
  // The phases picked in the constructor came from the crab's former rows, so it must choose again
  // from those of 1007.
  MakeReady(*crab);
  // An ASSERT, because the lines below index up to the third phase and would read past the end of
  // a shorter list.
  ASSERT_EQ(mind.battlePhases.size(), 3u);
  const BattlePhase& crew = *mind.battlePhases[1];
  EXPECT_EQ(mind.CurrentBattlePhase->phaseName, "Deck");
  EXPECT_EQ(mind.CurrentPattern()->name, "Duel");
  EXPECT_EQ(mind.battlePhases[0]->aiBattlePhaseTransition.result.NextPhase.lock(), mind.battlePhases[1]);
  EXPECT_EQ(crew.aiBattlePhaseTransition.result.NextPhase.lock(), mind.battlePhases[2]);
  EXPECT_EQ(crew.Patterns[0]->aiBattlePhasePatternTransition.result.nextPatternId, 10071);
  EXPECT_EQ(crew.Patterns[0]->SkillTypeBitFlags(), BitOf(AIUseSkillType::Buff));
  EXPECT_FALSE(crew.message.empty());
  EXPECT_EQ(crew.battleTimeColor, BattleTimeColor::Yellow);

  // Once it is hurt enough, and its pattern has been looked at, it goes on to the next phase.
  crab->Battle->SetHealthPoint(crab->Battle->MaxHealthPoint() / 2);
  mind.CheckBattlePhaseChanged();
  EXPECT_FALSE(mind.UpdateBattlePhase());
  // Half the health wasn't enough above. The count is raised by hand, since no frame runs between
  // the two tries.
  ++mind.CurrentPatternUpdateCount;
  mind.CheckBattlePhaseChanged();
  EXPECT_TRUE(mind.UpdateBattlePhase());
  EXPECT_EQ(mind.CurrentBattlePhase->phaseName, "Crew");
  EXPECT_EQ(mind.CurrentPattern()->name, "Call the crew");
  // Goes by the index in the list and needs no `CheckBattlePhaseChanged` before it.
  mind.ForceChangePhase(2);
  EXPECT_EQ(mind.CurrentBattlePhase->phaseName, "Fury");
  EXPECT_FALSE(mind.CurrentBattlePhase->phaseBuffInfos.empty());
  EXPECT_FALSE(crab->NewBuffManager->BuffList().empty());
  mind.ForceChangePhase(0);
  // The buffs are looked for after one more frame, not straight after the change.
  Run(0.02);
  EXPECT_TRUE(crab->NewBuffManager->BuffList().empty()) << "they go with the phase";
}

TEST_F(AiTest, PatternsTakeTurns) {
  AIController& mind = MindOf(crab);
  EXPECT_EQ(mind.CurrentPattern()->name, "Attack");
  // True doesn't mean that the pattern has changed: it is still "Attack" here.
  EXPECT_TRUE(mind.AnalyzePattern(false));
  EXPECT_EQ(mind.CurrentPattern()->name, "Attack");
  SetEnabled(crab->AiController, true);
  SetEnabled(mind.BehaviourTree(), false);
  Run(8.1);
  EXPECT_TRUE(mind.AnalyzePattern(false));
  EXPECT_EQ(mind.CurrentPattern()->name, "Wander");
  EXPECT_TRUE(mind.HasStartPatternEvent && mind.HasEndPatternEvent);
  // An id set here goes before the usual turn, so "Attack" is back without waiting for the end of
  // "Wander". An id that no pattern has leaves the current one in place.
  mind.PatternIdToBeChanged = 10011;
  mind.AnalyzePattern(false);
  EXPECT_EQ(mind.CurrentPattern()->name, "Attack");
  mind.PatternIdToBeChanged = 5;  // there is none
  mind.AnalyzePattern(false);
  EXPECT_EQ(mind.CurrentPattern()->name, "Attack");
}

TEST_F(AiTest, ScriptsRunOneCommandAfterAnother) {
  AIController& mind = MindOf(crab);
  // Replaces the current pattern's script, builds its commands anew and lets them run for
  // `seconds`. Clearing comes first, so that commands left from the last script don't run before
  // the new ones. The result tells whether the script has come to its end by then.
  const auto run = [&](const std::string& text, float seconds) {
    mind.ClearPatternEventCommands();
    mind.CurrentPattern()->OnStartUpdate = text;
    mind.BuildPatternEventCommands(AIController::AIPatternEventType::StartUpdate);
    SetEnabled(crab->AiController, true);
    SetEnabled(mind.BehaviourTree(), false);
    Run(seconds);
    return mind.IsPatternEventCommandsFinished();
  };
  // After 0.3 s the wait of 0.5 s still holds back the rest, so no pattern is asked for yet; 0.3 s
  // more lead past it.
  EXPECT_FALSE(run("wait(0.5); selectpattern(10012); jump(1)", 0.3f));
  EXPECT_EQ(mind.PatternIdToBeChanged, -1);
  Run(0.3);
  EXPECT_TRUE(mind.IsPatternEventCommandsFinished());
  EXPECT_EQ(mind.PatternIdToBeChanged, 10012);
  // Arguments that are missing or can't be read neither stop the script nor make it wait: it ends
  // within 0.1 s, and `selectpattern(x)` leaves the earlier 10012.
  EXPECT_TRUE(run("WAIT(nan);wait();selectpattern(x);clearstats(-1);attack();skill()", 0.1f));
  EXPECT_EQ(mind.PatternIdToBeChanged, 10012);
  EXPECT_EQ(mind.PatternSkillCount, 2);
  run("destroy();wait(9)", 0.1f);
  EXPECT_TRUE(crab->IsDead());
  EXPECT_FALSE(run("gameend();idle()", 1)) << "nothing runs behind the end of the game";
}

TEST_F(AiTest, OptionsOverrideTheColumns) {
  AIController& mind = MindOf(crab);
  BattlePhase phase;
  // Blanks and the case of names don't matter. `FOO` is no `SET`, so the debug log stays off, and
  // "far" is no number, so the distance is 999.
  CharacterInfoHelper::SetAiInfoExtraOptions(mind,
                                             "set ( RecognizeAngle , 90 );SET(RECOGNIZEMAXDISTANCE,far);"
                                             "SET(DONOTMOVE,true);SET(IDLEPROBABILITY);FOO(USEDEBUGLOG,true);");
  EXPECT_EQ(mind.recognizeAngle, 90);
  EXPECT_EQ(mind.recognizeMaxDistance, 999);
  EXPECT_FALSE(mind.useDebugLog);
  // A third argument is passed over, so DONOTMOVE is true. Of two settings of one option the later
  // wins, here 5 over 3, and the colour "red" gives None.
  CharacterInfoHelper::SetBattlePhaseExtraOptions(
      phase,
      "SET(DONOTMOVE,TRUE,false);SET(BATTLETIMECOLOR,red);SET(FORCEMOVETARGETTYPE,Near1EnemyChase);"
      "SET(STARTGROGGYTIME,3);SET(STARTGROGGYTIME,5)");
  EXPECT_TRUE(phase.doNotMove);
  EXPECT_EQ(phase.battleTimeColor, BattleTimeColor::None);
  EXPECT_EQ(phase.forceMoveTargetType, ForceMoveTargetType::Near1EnemyChase);
  EXPECT_EQ(phase.startGroggyTime, 5);
}

TEST_F(AiTest, ThreatDecidesWhomTheMonsterHates) {
  AIThreat threat;
  // 100 * 1.5 + 10 makes 160, and 1 is there besides.
  threat.AddThreat(100, 1.5f, 10, AIThreatType::Damage);
  EXPECT_EQ(threat.Value, 161);
  threat.MultiplyThreat(0.5f, AIThreatType::Damage);
  EXPECT_EQ(threat.Value, 81);
  threat.AddBuffThreat(50);
  threat.ResetThreat(AIThreatType::Damage);
  // The reset brings the damage part back to 1, not to 0, and spares the 50 of the buff. Only
  // restoring takes those away.
  EXPECT_EQ(threat.ValueByDamage, 51);
  threat.RestoreAddedBuffThreat();
  EXPECT_EQ(threat.ValueByDamage, 1);
  EXPECT_EQ(threat.Value, 2);

  AIController& mind = MindOf(crab);
  // A second crab joins the hero's team, so that the monster has two enemies to choose from.
  const auto second = AskMonster(1001, 101);
  RunUntil([&] { return second->count > 0; });
  const Ref<Character> friendOfHero = second->character;
  Enter(friendOfHero, CharacterTeam::BlueTeam, Level::IngameManager()->BlueTeamSpawnPoint);
  Level::IngameManager()->AllySummons = {friendOfHero};
  Level::IngameManager()->UpdateAllCharacters();
  // Begins each time with the hero as the target and a threat of 99 + 1 = 100. The other enemy has
  // to get above 110: 108 + 1 is too little, 112 + 1 is enough. Without the reset the values of
  // both calls would add up.
  const auto hated = [&](float value) {
    mind.ResetThreat(AIThreatType::All);
    mind.SetAggroTarget(hero);
    mind.AddTargetThreatToMe(hero, 99, 1, 0, AIThreatType::Damage);
    mind.AddTargetThreatToMe(friendOfHero, value, 1, 0, AIThreatType::Damage);
    mind.HateList()->UpdateAggroTarget();
    return mind.AggroTarget();
  };
  EXPECT_EQ(hated(108), hero) << "a tenth more is needed";
  EXPECT_EQ(hated(112), friendOfHero);
  for (const auto& enemy : {hero, friendOfHero}) mind.AddTargetBuffThreat(enemy, -500);
  mind.HateList()->UpdateAggroTarget();
  EXPECT_EQ(mind.AggroTarget(), friendOfHero) << "who is hated less than not at all doesn't become the worst by it";
  for (const auto& enemy : {hero, friendOfHero}) mind.RestoreAddTargetBuffThreat(enemy);
  mind.OnTaunted(hero, 1.5f, 3);
  EXPECT_TRUE(mind.IsTaunted());
  EXPECT_EQ(mind.AggroTarget(), hero);
  // The taunt lifts the hero above the highest threat, which is the friend's 112 + 1 = 113, and
  // not merely above its own 100.
  EXPECT_FLOAT_EQ(mind.GetThreateOfTarget(hero), 113 * 1.5f);
  // The friend has 113 and the hero now 169.5, so this order puts the lower threat first.
  EXPECT_EQ(mind.HateList()->BuildEnemyList(false, true, AIEnemyTargetSortingRule::Threat, AIEnemyTargetArea::All),
            (AIHateList::Characters{friendOfHero, hero}));
  friendOfHero->Battle->SetHealthPoint(1);
  EXPECT_EQ(mind.HateList()->BuildEnemyList(false, false, AIEnemyTargetSortingRule::HealthPointRatio,
                                            AIEnemyTargetArea::All)[0],
            friendOfHero);
}

TEST_F(AiTest, ItKnowsWhereItIsHitFrom) {
  AIController& mind = MindOf(crab);
  // Without a rotation the crab looks along +z and has +x to its right, which the places below
  // count on.
  crab->Host()->SetRotation({});
  const struct {
    Vector3 place;
    AIDamageArea area;
  } cases[] = {{{0, 0, 3}, AIDamageArea::Front}, {{0, 0, 30}, AIDamageArea::FrontFar},
               {{3, 0, 0}, AIDamageArea::Right}, {{-30, 0, 0}, AIDamageArea::LeftFar},
               {{0, 0, -3}, AIDamageArea::Back}, {{}, AIDamageArea::Inside}};
  for (const auto& test : cases) {
    // Each place starts with empty buffers; otherwise the damage of the last one would be counted
    // in the total below.
    mind.ResetBuffers(ClearStatisticsFlag::All);
    // The area is judged by the middle of the body, so the offset from the hero's origin to its
    // middle is taken off the place.
    const Vector3 middle = MiddleOf(*hero) - hero->Host()->Position();
    hero->Host()->SetPosition(crab->Host()->Position() + test.place - middle);
    mind.NotifyTakenDamage(hero, 10);
    SetEnabled(crab->AiController, true);
    SetEnabled(mind.BehaviourTree(), false);
    mind.FixedUpdate();
    mind.FixedUpdate();
    EXPECT_EQ(mind.TakenDamage(test.area, 1), 20) << static_cast<int>(test.area);
    EXPECT_EQ(mind.TakenDamage(1), 20);
    // The cast pairs each damage area with the target area one higher, so both enums must keep the
    // same order.
    EXPECT_TRUE(mind.IsInArea(hero, static_cast<AIEnemyTargetArea>(static_cast<int>(test.area) + 1)));
  }
}

TEST_F(AiTest, AttacksAndSkillsAreChosenByTheirWeight) {
  AIController& mind = MindOf(crab);
  AISkillDiceTable& dice = *mind.SkillDiceTable();
  int first = 0;
  for (int i = 0; i < 200; ++i) {
    mind.SelectSkill();
    first += dice.ChosenTrigger() == "Attack1";
  }
  // With even chances 200 draws spread by about 7 around 100, so 35 is five times that and chance
  // hardly ever fails the test.
  EXPECT_NEAR(first, 100, 35);
  dice.PrevTrigger = "Attack1";
  for (int i = 0; i < 20; ++i) {
    mind.SelectSkill();
    EXPECT_EQ(dice.ChosenTrigger(), "Attack2") << "not twice in a row";
  }
  mind.CurrentPattern()->SkillTypeWeights[2] = 0;
  // The weights were changed directly, so what is derived from them is built again, and the last
  // dice item is dropped before the next choice.
  mind.CurrentPattern()->BuildSeconaryInfo();
  dice.SkillDiceItem.reset();
  mind.SelectSkill();
  EXPECT_EQ(dice.ChosenTrigger(), "None");
}

TEST_F(AiTest, WhoComesNearASwingingEnemyComesFromTheSide) {
  hero->Host()->SetPosition({0, 0, 0});
  crab->Host()->SetPosition({0, 0, 8});
  // Turned by 180 degrees, the crab looks along -z, straight at the hero.
  crab->Host()->SetRotation(FromEuler({0, 180, 0}));
  hero->SetTargetCharacter(crab);
  AIController& mind = MindOf(hero);
  mind.SelectSkill();
  for (const bool isSwinging : {false, true}) {
    crab->Set(MotionCount::Attack, isSwinging);
    mind.OnTraceStart();
    mind.OnTraceEnd();  // without the way points
    mind.UpdateTraceState();
    const Vector3 way = hero->Movement->MovingDirection();
    EXPECT_NEAR(Angle(way, mind.TargetDirection()), isSwinging ? 45 : 0, 1) << isSwinging;
  }
}

// Who must get behind a large body goes around it.
TEST_F(AiTest, WayPointsLeadAroundABody) {
  const Ref<SceneObject> whale = SceneObject::Create("Whale"), walker = SceneObject::Create("Walker"),
                         goal = SceneObject::Create("Goal");
  const auto body = std::make_shared<AINavigationAgent>(whale, 3.0f);
  AINavigationAgent agent(walker, 0.5f);
  whale->SetLocalScale({3, 3, 3});
  walker->SetPosition({0, 0, -10});
  // The numbers stand for places around the body: 0 at +z, 1 at +x, 2 at -z. To reach z 6 from z
  // -10 the walker passes 1 and then 0, which is stored as {0, 1}.
  const struct {
    Vector3 goal;
    std::vector<int> way;  // the goal first
  } cases[] = {{{0, 0, -6}, {2}}, {{5, 0, 0}, {1}}, {{0, 0, 6}, {0, 1}}};
  for (const auto& test : cases) {
    goal->SetPosition(test.goal);
    agent.SetTarget(body, goal, 5, 1);
    agent.StartNavigation(true);
    std::vector<int> way;
    for (const AIWayPoint& point : *agent.NavigationStack) way.push_back(point.Offset);
    EXPECT_EQ(way, test.way) << test.goal.x << " " << test.goal.z;
  }
  // Goes on with the way of the last case. Near place 1 that point is taken off and 0 is left;
  // once the walker is near 0 as well, the stack itself is gone, not just empty.
  walker->SetPosition({4.5f, 0, 0});
  agent.Update();
  EXPECT_EQ(agent.NavigationStack->size(), 1u);
  walker->SetPosition({0, 0, 4});
  agent.Update();
  EXPECT_FALSE(agent.NavigationStack);
}

}  // namespace
