#include "battle/environment/UpdateEnvironment.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/graphics/Camera.h"
#include "tools/looks/Stage.h"

#include <benchmark/benchmark.h>

// A picture of a battlefield with three characters, as large as its quality lets it be on a wide screen: what the
// weather and the glow add to it, and what a lower quality saves. Without a graphics processor all is computed by the
// processor, on all cores: the column "CPU" has their sum.
static void Battlefield(benchmark::State& state, int quality, DynamicWeatherSystem::WeatherParamsType weather,
                        bool hasGlow) {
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
  const int width = ThisDevice().screenWidth, height = ThisDevice().screenHeight;
  SetEnabled(Camera::Main()->Host()->Get<HDROutput>(), hasGlow);
  stage.Run(environment->GetDefaultWeatherBlendedDuration() + 0.1f);
  stage.Picture(width, height);  // the first one makes shaders and meshes
  for (auto _ : state) benchmark::DoNotOptimize(stage.Picture(width, height));
  state.SetLabel(fmt::format("{}x{}", width, height));
}

using enum DynamicWeatherSystem::WeatherParamsType;
#define PICTURE(name, ...) \
  BENCHMARK_CAPTURE(Battlefield, name, __VA_ARGS__)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()
PICTURE(high, 2, None, true);
PICTURE(high_without_glow, 2, None, false);
PICTURE(high_rain, 2, Rain, true);
PICTURE(high_snow, 2, Snow, true);
PICTURE(high_fireflies, 2, Firefly, true);
PICTURE(medium, 1, None, true);
PICTURE(low, 0, None, false);
PICTURE(low_rain, 0, Rain, false);
PICTURE(low_snow, 0, Snow, false);
