/*
 * Times frames in which half of a group of animated characters get a movement command. One
 * template is read, changed and then copied, and the copies share one controller and one motion
 * set. Before the timing, 60 frames pass, and one more checks that the first hero really moves.
 */
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"
#include "bench/Field.h"
#include "engine/animation/AnimatorController.h"

#include <benchmark/benchmark.h>

// A frame of a battle with so many heroes, half of whom stand while the others walk in circles: all modules, their
// clips, and their bodies on the ground.
static void Characters(benchmark::State& state) {
  Field field;
  MotionSet motions("Humanoid", field.Read("Motions/Humanoid.glb"));
  const auto text = [&field](std::string_view path) { return field.Read(std::string(path) + ".animator"); };
  AnimatorController controller("Melee", text("Characters/Melee/Melee_Battle"), text,
                                [&motions](std::string_view) { return Ref(&motions); });
  const Ref<SceneObject> hero = field.Template("Characters/Melee/Melee");
  // Emptied on the template, so that the copies start without controller paths. Each gets its
  // controller directly instead, before it is initialized.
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
    // Every second hero from 0 on walks, so a lone one does too. The direction turns by 3 degrees
    // a frame, a full circle in 120 frames.
    for (std::size_t i = 0; i < all.size(); i += 2) all[i]->Movement->Move(FromEuler({0, angle, 0}) * Vector3{0, 0, 1});
    field.world.RunFrame(0.016);
  };
  for (int i = 0; i < 60; ++i) frame();
  const Vector3 before = all.front()->Host()->Position();
  frame();
  // Times of a hero that stands still would mean nothing; after SkipWithError the timed loop
  // doesn't run.
  if (before == all.front()->Host()->Position()) state.SkipWithError("nobody walks");
  for (auto _ : state) frame();
}
BENCHMARK(Characters)->Arg(1)->Arg(100)->Unit(benchmark::kMicrosecond);
