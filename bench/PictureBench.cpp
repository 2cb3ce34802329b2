#include "battle/environment/UpdateEnvironment.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/Renderer.h"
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
#define PICTURE(of, name, ...) \
  BENCHMARK_CAPTURE(of, name, __VA_ARGS__)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()
PICTURE(Battlefield, high, 2, None, true);
PICTURE(Battlefield, high_without_glow, 2, None, false);
PICTURE(Battlefield, high_rain, 2, Rain, true);
PICTURE(Battlefield, high_snow, 2, Snow, true);
PICTURE(Battlefield, high_fireflies, 2, Firefly, true);
PICTURE(Battlefield, medium, 1, None, true);
PICTURE(Battlefield, low, 0, None, false);
PICTURE(Battlefield, low_rain, 0, Rain, false);
PICTURE(Battlefield, low_snow, 0, Snow, false);

// A picture of a full fight, eight against twelve: with each mesh as fine as it is, as cameras choose them, and with
// all but the player's character coarse. Bodies are drawn with their outlines and shadows.
static void Crowd(benchmark::State& state, bool hasCoarse, bool isAlwaysCoarse) {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  Stage stage("", "Battle_Quay");
  constexpr int friends[] = {2, 1, 3, 4, 101, 102, 103, 104};
  for (int i = 0; i < 8; ++i) {
    CharacterRequest request;
    request.id = friends[i];
    stage.Add(request, static_cast<float>(i % 4) * 1.8f - 2.7f, static_cast<float>(i / 4) * -1.5f, 0);
  }
  for (int i = 0; i < 12; ++i)
    stage.AddMonster(1001 + i % 5, static_cast<float>(i % 4) * 2 - 3, 2 + static_cast<float>(i / 4) * 3);
  stage.Look({0, 4, -9}, {0, 1, 1}, 45);
  stage.Run(1);
  const Camera& camera = *Camera::Main();
  std::size_t triangles = 0;
  for (const Ref<Engine::Renderer>& renderer : RenderState().renderers) {
    if (!renderer->Host()->GetAbove<Character>()) continue;
    if (!hasCoarse) renderer->coarseMesh = nullptr;
    renderer->isAlwaysCoarse =
        isAlwaysCoarse && renderer->Host()->GetAbove<Character>() != Stage::battle().PlayerCharacter;
    const Ref<Mesh> shown = renderer->MeshFor(camera), casting = hasCoarse ? renderer->coarseMesh : nullptr;
    triangles += shown->triangles.size() / 3 * renderer->sharedMaterials.size();
    triangles += (casting ? casting : shown)->triangles.size() / 3;
  }
  stage.Picture();
  for (auto _ : state) benchmark::DoNotOptimize(stage.Picture());
  state.counters["triangles"] = static_cast<double>(triangles);
}
PICTURE(Crowd, fine, false, false);
PICTURE(Crowd, chosen, true, false);
PICTURE(Crowd, coarse, true, true);

// What 40 effects of buffs cost the game's own thread: they play behind the camera, so that nothing of them is filled.
static void Auras(benchmark::State& state, int count) {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  Stage stage("", "Battle_Quay");
  stage.Look({0, 4, -9}, {0, 1, 1}, 45);
  for (int i = 0; i < count; ++i) {
    const Ref<SceneObject> aura = SceneObject::Create("Aura");
    aura->SetPosition(stage.middle() + Vector3{static_cast<float>(i), 1, -40});
    const auto particles = aura->Add<ParticleSystem>();
    particles->effect = i % 2 ? "AttackUp" : "Burning";
    particles->loop = true;
    particles->Play();
  }
  stage.Run(1);
  stage.Picture();
  for (auto _ : state) benchmark::DoNotOptimize(stage.Picture());
}
BENCHMARK_CAPTURE(Auras, none, 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Auras, forty, 40)->Unit(benchmark::kMillisecond);
