#include "tests/app/Player.h"

#include <benchmark/benchmark.h>

// From the login page to the lobby, for somebody who was here before: all content is on the device, he has a character
// and touches at once whatever he can touch. Nothing is drawn.
static void EnterLobby(benchmark::State& state) {
  using Clock = std::chrono::steady_clock;
  const auto seconds = [](Clock::time_point from) {
    return std::chrono::duration<double>(Clock::now() - from).count();
  };
  Player player;
  const auto touch = [&player](std::initializer_list<const char*> steps) {
    for (const char* const step : steps) {
      if (!player.Touches(step)) throw std::runtime_error(fmt::format("There is no \"{}\".", step));
    }
  };
  touch({"Sign in", "OK", "Play", "OK", "Create", "_createButtonUIModule", "OK", "Set sail"});
  player.WaitsFor("Campaign");
  player.keepsTime = true;
  double untilCharacters = 0;
  for (auto _ : state) {
    player.Start();
    player.WaitsFor("Sign in");
    const Clock::time_point start = Clock::now();
    touch({"Sign in", "OK", "Play"});
    player.WaitsFor("Set sail");
    untilCharacters += seconds(start);
    touch({"Set sail"});
    player.WaitsFor("Campaign");
    state.SetIterationTime(seconds(start));
  }
  state.counters["until characters"] = benchmark::Counter(untilCharacters, benchmark::Counter::kAvgIterations);
}
BENCHMARK(EnterLobby)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
