/*
 * Measures what the engine's task scheduler adds to coroutines. Two benchmarks run frames with
 * 10,000 tasks, which either all wake each frame or all sleep throughout; the third resumes as
 * many plain coroutines from a list, as the lower bound to compare with.
 */
#include "engine/World.h"

#include <benchmark/benchmark.h>

#include <coroutine>
#include <vector>

// Tasks that sleep and go on each frame, against the bare resumes of as many coroutines.
namespace {

constexpr int kTasks = 10'000;

class Owner : public Component {};

// The pointer is taken by value, so each coroutine's frame shares ownership of the count for as
// long as it exists.
Task CountFrames(std::shared_ptr<long> count) {
  while (true) {
    ++*count;
    co_await NextFrame();
  }
}

void FrameOf10000Tasks(benchmark::State& state) {
  World world;
  RegisterComponent<Owner>();
  const Ref<Owner> owner = SceneObject::Create("x")->Add<Owner>();
  const auto count = std::make_shared<long>(0);
  for (int i = 0; i < kTasks; ++i) StartTask(owner, CountFrames(count));
  for (auto _ : state) world.RunFrame(0.001);
  benchmark::DoNotOptimize(*count);
}
BENCHMARK(FrameOf10000Tasks)->Unit(benchmark::kMicrosecond);

void FrameOf10000SleepingTasks(benchmark::State& state) {
  World world;
  RegisterComponent<Owner>();
  const Ref<Owner> owner = SceneObject::Create("x")->Add<Owner>();
  // At 0.001 s a frame, 1e9 seconds are 10^12 frames away, so nobody wakes during the run. The
  // lambda captures nothing, so its coroutine does not depend on the closure staying alive.
  for (int i = 0; i < kTasks; ++i) StartTask(owner, []() -> Task { co_await Seconds(1e9); });
  for (auto _ : state) world.RunFrame(0.001);
}
BENCHMARK(FrameOf10000SleepingTasks)->Unit(benchmark::kMicrosecond);

// The least a coroutine needs. It runs at once up to its first co_await, so the count is 10,000
// before the first timed round. The handle is not owned: whoever holds it must destroy it.
struct Bare {
  struct promise_type {
    Bare get_return_object() { return {std::coroutine_handle<promise_type>::from_promise(*this)}; }
    std::suspend_never initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() {}
  };
  std::coroutine_handle<promise_type> handle;
};

Bare CountResumes(std::shared_ptr<long> count) {
  while (true) {
    ++*count;
    co_await std::suspend_always();
  }
}

void BareResumesOf10000Coroutines(benchmark::State& state) {
  const auto count = std::make_shared<long>(0);
  std::vector<std::coroutine_handle<>> handles;
  for (int i = 0; i < kTasks; ++i) handles.push_back(CountResumes(count).handle);
  for (auto _ : state) {
    for (const auto handle : handles) handle.resume();
  }
  benchmark::DoNotOptimize(*count);
  // The coroutines loop forever and would not free their frames themselves.
  for (const auto handle : handles) handle.destroy();
}
BENCHMARK(BareResumesOf10000Coroutines)->Unit(benchmark::kMicrosecond);

}  // namespace
