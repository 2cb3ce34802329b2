/*
 * Plays whole battles in a loaded campaign scene and checks how they end: by the last wave, the
 * hero's death or the clock. The fixture loads the scene once per test, and Begin writes the rules
 * into the shared settings before it runs the start coroutine. After that a test kills monsters,
 * moves the clock or calls waves, and reads the result from the same settings. Begin can be called
 * again in the same level, which several tests do.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/character/CharacterKinds.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/SpawnPoint.h"
#include "battle/stats/StatusManager.h"
#include "core/GameManager.h"
#include "engine/Template.h"
#include "protocol/Characters.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "tables/HuntTable.h"
#include "tables/WaveTable.h"
#include "tests/battle/BattleTest.h"

namespace {

using enum GameSlice::eGameResult;

// A hero without companions in a stage of the campaign. Nobody fights: the test decides who dies.
class StageTest : public BattleTest {
 protected:
  StageTest() {
    // The scene load further down would otherwise take the scene object with it.
    KeepAcrossScenes(Global::SceneObject());
    Global::GameManager()->Setting()->_forceUseLocalMonsterAITable = true;
    for (const char* folder :
         {"Characters/Melee", "Monsters/ReefCrab", "Monsters/EmberImp", "Monsters/DrownedSailor"}) {
      AddContent(folder);
    }
    Global::DataManager()->InitGameDataTables();
    Global::DataManager()->GameDataTable()->m_t_character->character_id = 2;
    // The lambda captures nothing, so the coroutine can outlive the temporary lambda object. Begin
    // needs the IngameManager, hence the wait for it.
    Global::StartCoroutine([]() -> Task { co_await std::make_shared<SceneLoad>("Battle_FishMarket"); }());
    RunUntil([] { return Level::IngameManager() != nullptr; });
  }

  void Begin(int waveGroup, int rules = 1) {
    IngameSetting& setting = CurrentIngameSetting();
    setting.IngameBattleType = IngameBattleType::SingleNormal;
    setting.WaveGroupID = waveGroup;
    setting.MonterHuntGameType = TBL::HuntTable::GameType::Find(rules);
    // Result and game-over flag are global and survive an earlier battle. Left as they were, the
    // next one would seem decided already.
    setting.GameResult = GameResult_None;
    Global::IsGameOver = false;
    const Task start = Global::StartCoroutine(battle().OnGameStart());
    // Starting takes several frames, and the battle is switched on after the coroutine has ended.
    RunUntil([&] { return !start.IsRunning(); });
    battle().SetIsInBattle(true);
    Global::IsGameStart = true;
  }

  static IngameManager& battle() { return *Level::IngameManager(); }
  static GameSlice::eGameResult Result() { return CurrentIngameSetting().GameResult; }
  static std::vector<Ref<Character>> Living() {
    std::vector<Ref<Character>> living;
    // EnemySummons may still hold the bodies of the fallen, and null entries are passed over too.
    std::ranges::copy_if(battle().EnemySummons, std::back_inserter(living),
                         [](const Ref<Character>& monster) { return monster && !monster->IsDead(); });
    return living;
  }
};

TEST_F(StageTest, IsWonOnceTheLastWaveHasFallen) {
  Begin(10101);
  EXPECT_EQ(Living().size(), 1u) << "the others come while the battle runs";
  int killed = 0;
  std::vector<int> kinds;
  // At most 4000 steps of 0.02 seconds, 80 seconds of battle, so a battle that never ends fails
  // the checks instead of hanging.
  for (int i = 0; i < 4000 && !Global::IsGameOver; ++i) {
    Run(0.02);
    EXPECT_LE(Living().size(), 4u);
    for (const Ref<Character>& monster : Living()) {
      // A wave monster that isn't set up yet is left for a later step.
      if (monster->isWaveMonster && !monster->isWaveMonsterInitOk) continue;
      // Notes a kind when it differs from the previous one, so nine deaths shrink to three entries
      // that also show the order of the waves.
      if (kinds.empty() || kinds.back() != monster->characterTableIDX) kinds.push_back(monster->characterTableIDX);
      monster->Battle->Die();
      ++killed;
    }
  }
  EXPECT_EQ(killed, 9);
  EXPECT_EQ(kinds, (std::vector{1001, 1002, 1004}));
  EXPECT_EQ(Result(), GameResult_Win);
  EXPECT_EQ(battle().CalculateClearPoint(), 3);
  EXPECT_FALSE(battle().IsInBattle());
  battle().GameOver(GameResult_Lose);
  EXPECT_EQ(Result(), GameResult_Win) << "the first result counts";

  Begin(10101);  // once more, in the same level
  EXPECT_FALSE(battle().PlayerCharacter->IsDead());
  EXPECT_EQ(Living().size(), 1u);
  battle().PlayerCharacter->Battle->Die();
  EXPECT_EQ(Result(), GameResult_Lose);
}

// The last death may come before its wave ends: then that end wins the battle.
TEST_F(StageTest, AWaveThatEndsWithoutAnotherDeathWinsToo) {
  // The row is shared by all tests, so it is copied here and written back at the end.
  auto& last = const_cast<TBL::WaveTable::WaveTable&>(*TBL::WaveTable::WaveTable::Find(101013));
  const TBL::WaveTable::WaveTable before = last;
  for (const bool isAuto : {true, false}) {
    last.WaveTrigger = isAuto ? "Auto" : "WaveClear";
    last.SummonCount = 1;
    last.IntervalTime = 2;
    // No monster can come from this id, so the last wave ends without a death and the victory has
    // to come from the end of the wave itself.
    if (!isAuto) last.SummonMonster_ID = {987654};  // who doesn't exist
    Begin(10101);
    for (int i = 0; i < 3000 && !Global::IsGameOver; ++i) {
      Run(0.02);
      for (const Ref<Character>& monster : Living()) monster->Battle->Die();
    }
    EXPECT_EQ(Result(), GameResult_Win) << isAuto;
  }
  last = before;
}

// Whom a screen had shown isn't thrown into the battle by the way from there.
TEST_F(StageTest, TheHeroStartsWhereHeIsPut) {
  CharacterRequest request;
  request.id = 2;
  request.isPlayerOwnedCharacter = true;
  const auto shown = Ask(request);
  RunUntil([&] { return shown->count == 1; });
  // Far away from the spawn point, so a position left over from the screen would be noticed. Begin
  // has to take the same released character again and move it.
  shown->character->Host()->SetPosition({300, 0, 0});
  SetActive(shown->character, true);
  Run(0.1);
  characters().ReleaseCharacter(shown->character);
  Begin(10101);
  EXPECT_EQ(battle().PlayerCharacter, shown->character);
  EXPECT_LT(Length(battle().PlayerCharacter->Host()->Position() - battle().BlueTeamSpawnPoint->GetSpawnPosition()), 1);
}

// By rows of the table: 1 fights to the end, 2 holds out for 180 seconds, 3 has 240 to win.
TEST_F(StageTest, TimeEndsSomeBattles) {
  const struct {
    int rules;
    float time, limit;
    // A limit of 0 means none: under rules 1 the battle goes on even after 1000 seconds, while a
    // limit of 60 loses it at 61.
    GameSlice::eGameResult result;
  } cases[] = {{1, 1000, 0, GameResult_None}, {1, 61, 60, GameResult_Lose}, {2, 179, 0, GameResult_None},
               {2, 181, 0, GameResult_Win},   {3, 239, 0, GameResult_None}, {3, 241, 0, GameResult_Lose}};
  for (const auto& test : cases) {
    Begin(10101, test.rules);
    battle().ProtectionCharacter = nullptr;
    CurrentIngameSetting().BattleTimeLimit = test.limit;
    // The clock is set rather than waited for. The 0.1 seconds that follow let the battle notice,
    // and 179.1 is still short of 180.
    battle().BattleElapsedTime = test.time;
    Run(0.1);
    EXPECT_EQ(Result(), test.result) << test.rules << " " << test.time;
    battle().SetIsInBattle(false);
  }
}

// Each of a tutorial's waves waits to be called.
TEST_F(StageTest, ManualWavesComeWhenTheyAreCalled) {
  int finished = 0;
  Begin(0);
  battle().InitManualWave(9001, {battle().Setting(), [&] { ++finished; }});
  // Three seconds without a call must bring nobody.
  Run(3);
  EXPECT_TRUE(Living().empty());
  // The numbers are totals: nobody dies, so the second wave adds three to the first two.
  for (const std::size_t all : {2u, 5u}) {
    battle().StartManualWave();
    Run(10);
    EXPECT_EQ(Living().size(), all);
  }
  // Both waves report their end although all their monsters live, and finishing them doesn't
  // decide the battle.
  EXPECT_EQ(finished, 2);
  EXPECT_EQ(Result(), GameResult_None);
}

}  // namespace
