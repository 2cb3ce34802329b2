/*
 * Times how long a frame takes to animate many skeletons whose poses are blended on two layers.
 * Bones, clips and the controller are built in memory, each character gets an object tree with the
 * same bone names and an Animator, and the timed loop runs frames of the world. The characters
 * share one motion set and one controller.
 */
#include "engine/World.h"
#include "engine/animation/Animator.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

// 100 characters of 20 bones: two layers, and both always in a fade between two clips.
void AnimateCharacters(benchmark::State& state) {
  World world;
  RegisterComponent<Animator>();
  std::vector<MotionSet::Bone> bones{{"Root", -1, {}}};
  for (int i = 1; i < 21; ++i) bones.push_back({"Bone" + std::to_string(i), i - 1, {0, 0.1f, 0}});
  std::vector<AnimationClip> clips;
  for (const char* name : {"A", "B", "C", "D"}) {
    AnimationClip clip{.name = name, .length = 1, .loops = true, .movedBones = {1}};
    for (std::uint8_t i = 1; i < 21; ++i) clip.rotatedBones.push_back(i);
    for (int picture = 0; picture <= 30; ++picture) {
      // The clip data is flat: each of the 31 pictures adds one rotation per entry of
      // rotatedBones, in that order, so 620 in all, and one offset for the single moved bone.
      for (int i = 1; i < 21; ++i) clip.rotations.push_back(FromEuler({static_cast<float>(picture * i % 50), 10, 0}));
      clip.offsets.push_back({0, 0.01f, 0});
      clip.rootPositions.push_back({0, 0, static_cast<float>(picture) / 30});
    }
    clips.push_back(std::move(clip));
  }
  MotionSet motions("Bench", bones, clips);
  const AnimatorController controller(
      "Bench",
      R"({"clips": "", "states": {"A": {"clip": "A", "to": ["B at 0.95 in 0.9"]}, "B": {"clip": "B", "to": ["A at 0.95 in 0.9"]}},
        "layers": {"Arms": {"bones": ["Bone2"], "states": {"C": {"clip": "C", "to": ["D at 0.95 in 0.9"]}, "D": {"clip": "D", "to": ["C at 0.95 in 0.9"]}}}}})",
      {}, [&](std::string_view) { return Ref(&motions); });
  for (int i = 0; i < state.range(0); ++i) {
    const Ref<SceneObject> host = SceneObject::Create("Character");
    Ref<SceneObject> bone = host;
    // Each object becomes the parent of the next, which matches the parent index i - 1 of the
    // bones.
    for (const auto& of : bones) bone = SceneObject::Create(of.name, bone);
    host->Add<Animator>()->SetController(Ref(const_cast<AnimatorController*>(&controller)));
  }
  for (int i = 0; i < 10; ++i) world.RunFrame(1.0 / 60);
  double fading = 0;
  const Ref<Animator> first = FindObject("Character")->Get<Animator>();
  for (auto _ : state) {
    world.RunFrame(1.0 / 60);
    fading += first->IsInTransition(0) + first->IsInTransition(1);
  }
  // Each frame adds 0, 1 or 2, so the halved average is 1 when both layers faded in every timed
  // frame.
  state.counters["fading"] = benchmark::Counter(fading / 2, benchmark::Counter::kAvgIterations);
}
BENCHMARK(AnimateCharacters)->Arg(100)->Unit(benchmark::kMicrosecond);

}  // namespace
