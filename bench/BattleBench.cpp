/*
 * Times frames of a running battle after a full setup: managers and tables first, then the battle
 * scene, then the widgets, then the fighters one by one. Much of this runs in coroutines, so the
 * setup keeps running frames until a step is done. Health points are made infinite only after
 * every fighter is prepared, and 300 more frames pass before the measurement starts.
 */
#include "app/Managers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/stats/StatusManager.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "tools/content/LocalContent.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

#include <benchmark/benchmark.h>

#include <unistd.h>

// Starts the coroutine that makes a fighter and runs frames until it ends, so the caller gets the
// result as from a plain call. A monster number above 0 picks a monster, and the companion request
// is then ignored. The result is empty if the coroutine ends without handing over a character.
static Ref<Character> Make(World& world, const CharacterRequest& companion, int monster) {
  CharacterManager& characters = *Global::CharacterManager();
  // Shared with the callback, so the place it writes to exists for as long as the callback does.
  const auto made = std::make_shared<Ref<Character>>();
  const CharacterManager::Give keep{&characters, [made](const Ref<Character>& character) { *made = character; }};
  const Task task = Global::StartCoroutine(monster > 0 ? characters.GetMonsterObject(monster, 101, keep)
                                                       : characters.GetCharacterObject(companion, keep));
  while (task.IsRunning()) world.RunFrame(0.016);
  return *made;
}

// A frame of a battle between 50 companions and 50 monsters, none of whom can die: they think, walk, strike, shoot, use
// skills and are thrown about as in the game, with all their looks, gauges and marks. Nobody draws it.
static void Battle(benchmark::State& state) {
  World world;
  // The process number keeps runs at the same time out of each other's folder.
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("battle-bench-" + std::to_string(getpid()));
  world.files.contentFolder = CONTENT_FOLDER;
  world.files.dataFolder = folder.string();
  world.builtIn = PackBuiltIn(CONTENT_FOLDER);
  RegisterAllTypes();
  SetUpdateOrder();
  Global::ManagerMakers = AllManagers();
  const Ref<SceneObject> root = SceneObject::Create("Global");
  root->Add<Global>();
  KeepAcrossScenes(root);
  world.RunFrame(0.02);
  ReadAllTables(CONTENT_FOLDER);
  Global::DataManager()->TablesRead();
  Global::GameManager()->Setting()->_forceUseLocalMonsterAITable = true;
  AddAllContent(CONTENT_FOLDER "/resources");
  // The lambda captures nothing, and must not: it is a temporary that is gone after this
  // statement, while its coroutine may go on for many frames.
  Global::StartCoroutine([]() -> Task { co_await std::make_shared<SceneLoad>("Battle_WreckBay"); }());
  while (!Level::IngameManager()) world.RunFrame(0.016);

  TextAsset layout("page",
                   "Page: page\n  HpGaugeManagerWidget bleed\n  CharacterIndicatorManagerWidget bleed\n"
                   "  MinimapManagerWidget right top");
  const Ref<SceneObject> display =
      Global::UIManager()->Screens.Make("Sample", &layout, Global::PageManager()->RootObject());
  IngameManager& battle = *Level::IngameManager();
  battle.SetIsInBattle(true);
  Global::IsGameStart = true;
  std::vector<Task> preparations;
  const auto sides = static_cast<int>(state.range(0)) / 2;
  for (int i = 0; i < 2 * sides; ++i) {
    const bool isMonster = i % 2 != 0;
    CharacterRequest companion;
    // Even i are companions, odd ones monsters, and i / 2 counts within a side: 12 is companion
    // 101 + 6 % 5 = 102, 13 is monster 1001 + 6 % 6 = 1001.
    companion.id = 101 + i / 2 % 5;
    companion.level = 10;
    const Ref<Character> fighter = Make(world, companion, isMonster ? 1001 + i / 2 % 6 : 0);
    if (!fighter) return state.SkipWithError("somebody can't be made");
    fighter->characterTeam = isMonster ? CharacterTeam::RedTeam : CharacterTeam::BlueTeam;
    // Ten in a row, 2 apart: i = 37 stands at x = 7 * 2 - 10 = 4 and z = 3 * 2 - 10 = -4.
    fighter->Host()->SetPosition({static_cast<float>(i % 10 * 2 - 10), 0.5f, static_cast<float>(i / 10 * 2 - 10)});
    SetActive(fighter, true);
    (isMonster ? battle.EnemySummons : battle.AllyCompanions).push_back(fighter);
    // Only started here; the preparations go on side by side and are awaited together after the
    // loop.
    preparations.push_back(StartTask(battle.Setting(), battle.InitWaveMonster(fighter, 101, false)));
  }
  while (std::ranges::any_of(preparations, &Task::IsRunning)) world.RunFrame(0.016);
  for (const Ref<Character>& fighter : battle.AllCharacters()) fighter->StatusManager->HPControl.SetInfiniteHP();
  // front() needs a companion in the list, and an argument below 2 would add none here.
  battle.PlayerCharacter = battle.AllyCompanions.front();
  battle.SetPlayerCameraAnchorWithPlayerTranform();
  for (int i = 0; i < 300; ++i) world.RunFrame(0.016);
  const auto damage = [&battle] {
    double sum = 0;
    for (const Ref<Character>& fighter : battle.AllCharacters()) sum += fighter->tally.GivenDamageSum;
    return sum;
  };
  // Taken after the warm-up, so that the counter holds only the damage of the timed frames.
  const double before = damage();
  const int placed = Box::placed;
  for (auto _ : state) {
    world.RunFrame(0.016);
    display->Get<Box>()->Size();  // lays out what has changed, as drawing does
  }
  state.counters["damage"] = damage() - before;
  // 1500 is the number of iterations the benchmark is registered with; the two must change
  // together.
  state.counters["laid out"] = benchmark::Counter(static_cast<double>(Box::placed - placed) / 1500);
  state.counters["fighters"] = static_cast<double>(battle.AllCharacters().size());
  std::filesystem::remove_all(folder);
}
BENCHMARK(Battle)->Arg(100)->Iterations(1500)->Unit(benchmark::kMicrosecond);
