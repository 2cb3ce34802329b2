#include "battle/environment/UpdateEnvironment.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/graphics/Camera.h"
#include "tools/looks/Stage.h"

#include <benchmark/benchmark.h>

// A picture of a battlefield with three characters, 1600 x 900: what the weather and the image effect add to it, and
// what the lowest quality saves. Without a graphics processor all is computed by the processor.
static void Battlefield(benchmark::State& state, DynamicWeatherSystem::WeatherParamsType weather, bool hasGlow,
                        int quality) {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  Stage stage("", "Battle_Quay");
  CharacterRequest request;
  request.id = 2;
  stage.Add(request, -0.8f, -2, 30);
  stage.AddMonster(1001, 1);
  stage.AddMonster(1001, -2, 2);
  stage.Look({0.5f, 3, -11}, {0, 1.8f, 0}, 40);
  const Ref<UpdateEnvironment> environment = FindInScenes<UpdateEnvironment>();
  environment->weatherExchangeInterval = 0;
  environment->UpdateWeatherInfo(weather, false);
  Global::GameManager()->SetGraphicQuality(quality);
  SetEnabled(Camera::Main()->Host()->Get<HDROutput>(), hasGlow);
  stage.Run(environment->GetDefaultWeatherBlendedDuration() + 0.1f);
  stage.Picture();  // the first one makes shaders and meshes
  for (auto _ : state) benchmark::DoNotOptimize(stage.Picture());
}

using enum DynamicWeatherSystem::WeatherParamsType;
BENCHMARK_CAPTURE(Battlefield, plain, None, false, 2)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Battlefield, glow, None, true, 2)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Battlefield, rain, Rain, true, 2)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Battlefield, snow, Snow, true, 2)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Battlefield, fireflies, Firefly, true, 2)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Battlefield, lowest_quality, None, false, 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Battlefield, lowest_quality_rain, Rain, false, 0)->Unit(benchmark::kMillisecond);
