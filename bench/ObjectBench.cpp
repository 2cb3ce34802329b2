/*
 * Measures the cost of the engine's frame loop and of its references against plain C++. A Scene
 * with 10,000 objects of three tiny components each is the common ground: one pair of benchmarks
 * updates all components through the world or through a bare list, the other reads one field
 * through Ref or through a raw pointer.
 */
#include "engine/World.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

// What the layer adds to the work itself. Compare each pair of one run with one another, not with other runs.
namespace {

constexpr int kObjects = 10'000;

class Mover : public Component {
 public:
  float place = 0;
  void Update() override { place += 0.5f; }
};
class Turner : public Component {
 public:
  float angle = 0;
  // Tends towards 100, where 100 * 0.99 + 1 is 100 again, so the value stays bounded however long
  // the benchmark runs.
  void Update() override { angle = angle * 0.99f + 1; }
};
class Counter : public Component {
 public:
  int count = 0;
  void Update() override { ++count; }
};

struct Scene {
  World world;
  std::vector<Ref<SceneObject>> objects;

  Scene() {
    RegisterComponent<Mover>();
    RegisterComponent<Turner>();
    RegisterComponent<Counter>();
    for (int i = 0; i < kObjects; ++i) {
      objects.push_back(SceneObject::Create("x"));
      objects.back()->Add<Mover>();
      objects.back()->Add<Turner>();
      objects.back()->Add<Counter>();
    }
    // One frame is run here, so that work left for the first frame is not timed.
    world.RunFrame(0);
  }
};

void FrameOf30000Updates(benchmark::State& state) {
  Scene scene;
  for (auto _ : state) scene.world.RunFrame(0.001);
}
BENCHMARK(FrameOf30000Updates)->Unit(benchmark::kMicrosecond);

// The rival: the same components in the same memory, called in the best order that a plain list can have.
void BareLoopOf30000VirtualCalls(benchmark::State& state) {
  Scene scene;
  // Sorted by type, so the target of the virtual call changes only twice in a pass. The bare
  // pointers own nothing; scene keeps the components alive.
  std::vector<Component*> all;
  for (const auto& object : scene.objects) all.push_back(object->Get<Mover>().Get());
  for (const auto& object : scene.objects) all.push_back(object->Get<Turner>().Get());
  for (const auto& object : scene.objects) all.push_back(object->Get<Counter>().Get());
  for (auto _ : state) {
    for (Component* component : all) component->Update();
    benchmark::ClobberMemory();
  }
}
BENCHMARK(BareLoopOf30000VirtualCalls)->Unit(benchmark::kMicrosecond);

template <class Pointer>
void SumPlaces(benchmark::State& state) {
  Scene scene;
  std::vector<Pointer> movers;
  for (const auto& object : scene.objects) {
    if constexpr (std::is_pointer_v<Pointer>) {
      movers.push_back(object->Get<Mover>().Get());
    } else {
      movers.push_back(object->Get<Mover>());
    }
  }
  for (auto _ : state) {
    float sum = 0;
    // Taken by reference, because a copy of each Ref would be timed as well.
    for (const Pointer& mover : movers) sum += mover->place;
    benchmark::DoNotOptimize(sum);
  }
}
BENCHMARK(SumPlaces<Ref<Mover>>)->Name("ReadThroughReference")->Unit(benchmark::kMicrosecond);
BENCHMARK(SumPlaces<Mover*>)->Name("ReadThroughPointer")->Unit(benchmark::kMicrosecond);

}  // namespace
