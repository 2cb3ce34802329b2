#include "app/Managers.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "engine/animation/AnimatorController.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"

#include <benchmark/benchmark.h>

#include <fstream>

static std::string ReadFile(const std::string& path) {
  std::ifstream file(CONTENT_FOLDER "/resources/" + path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// A frame of a battle with so many heroes, half of whom stand while the others walk in circles: all modules, their
// clips, and their bodies on the ground.
static void Characters(benchmark::State& state) {
  World world;
  world.files.contentFolder = CONTENT_FOLDER;
  RegisterAllTypes();
  SetUpdateOrder();
  Global::ManagerMakers = AllManagers();
  SceneObject::Create("Global")->Add<Global>();
  SceneObject::Create("Level")->Add<Level>();
  world.RunFrame(0.02);
  const Ref<SceneObject> ground = SceneObject::Create("Ground");
  ground->SetLayer(LayerNumber("Ground"));
  ground->SetPosition({0, -1, 0});
  const auto floor = ground->Add<BoxCollider>();
  floor->size = {200, 2, 200};
  floor->Changed();

  MotionSet motions("Humanoid", ReadFile("Motions/Humanoid.glb"));
  const auto text = [](std::string_view path) { return ReadFile(std::string(path) + ".animator"); };
  AnimatorController controller("Melee", text("Characters/Melee/Melee_Battle"), text,
                                [&motions](std::string_view) { return Ref(&motions); });
  const Ref<SceneObject> hero = ReadTemplate(ReadFile("Characters/Melee/Melee.json"), "Melee");
  hero->Get<CharacterRoot>()->InGameControllerPath.clear();
  hero->Get<CharacterRoot>()->OutGameControllerPath.clear();
  std::vector<Ref<Character>> all;
  for (int i = 0; i < state.range(0); ++i) {
    const Vector3 place{static_cast<float>(i % 10) * 4, 0.1f, static_cast<float>(i / 10) * 4};
    const Ref<SceneObject> object = Instantiate(hero, place, {});
    object->Get<CharacterRoot>()->IngameController = Ref(&controller);
    all.push_back(object->Get<Character>());
    all.back()->InitializeForIngame();
  }
  Level::IngameManager()->SetIsInBattle(true);
  auto frame = [&, angle = 0.f]() mutable {
    angle += 3;
    for (std::size_t i = 0; i < all.size(); i += 2) all[i]->Movement->Move(FromEuler({0, angle, 0}) * Vector3{0, 0, 1});
    world.RunFrame(0.016);
  };
  for (int i = 0; i < 60; ++i) frame();
  const Vector3 before = all.front()->Host()->Position();
  frame();
  if (before == all.front()->Host()->Position()) state.SkipWithError("nobody walks");
  for (auto _ : state) frame();
}
BENCHMARK(Characters)->Arg(1)->Arg(100)->Unit(benchmark::kMicrosecond);
