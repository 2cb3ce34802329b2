#include "app/Managers.h"
#include "battle/character/Character.h"
#include "battle/level/Level.h"
#include "engine/Template.h"
#include "engine/World.h"

#include <benchmark/benchmark.h>

#include <fstream>

// A frame of a battle in which so many fighters stand, with all that a character does by itself.
static void StandingCharacters(benchmark::State& state) {
  World world;
  world.files.contentFolder = CONTENT_FOLDER;
  RegisterAllTypes();
  SetUpdateOrder();
  Global::ManagerMakers = AllManagers();
  SceneObject::Create("Global")->Add<Global>();
  SceneObject::Create("Level")->Add<Level>();
  world.RunFrame(0.02);
  std::ifstream file(CONTENT_FOLDER "/resources/Monsters/ReefCrab/ReefCrab.json");
  const std::string text(std::istreambuf_iterator<char>(file), {});
  const Ref<SceneObject> crab = ReadTemplate(text, "ReefCrab");
  for (int i = 0; i < state.range(0); ++i) {
    Instantiate(crab, {static_cast<float>(i % 10), 0, static_cast<float>(i / 10)}, {})
        ->Get<Character>()
        ->InitializeForIngame();
  }
  const Ref<Character> first = FindInScenes<Character>();
  first->SetTimeStop(0.5f);
  world.RunFrame(0.1);
  if (first->RemainTimeStopTime() == 0.5f) state.SkipWithError("nobody is updated");
  for (auto _ : state) world.RunFrame(0.016);
}
BENCHMARK(StandingCharacters)->Arg(1)->Arg(100)->Unit(benchmark::kMicrosecond);
