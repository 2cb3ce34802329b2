/*
 * Runs weather, environment, water, camera output and audio listener components in a simulated
 * world and checks what they leave in shader globals, keywords, particle counts and their own
 * fields. The first two tests call the blending and noise mathematics directly. The others share a
 * fixture with a camera, an environment and a weather object with three effects; a test sets
 * fields, lets seconds pass with Run and reads the results. The weather entries are filled in
 * before the first Run.
 */
#include "battle/camera/PlayerCamera.h"
#include "battle/environment/QHFrameBufferClear.h"
#include "battle/environment/UpdateEnvironment.h"
#include "battle/environment/WaterUpdate.h"
#include "battle/environment/WeatherRandom.h"
#include "battle/level/IngameSetting.h"
#include "core/GameManager.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Sky.h"
#include "tests/battle/BattleTest.h"

using namespace DynamicWeatherSystem;

namespace {

DyanmicWeatherParamInfo Usual(WeatherParamsType type) {
  return UtilDyanmicWeatherParamInfo::MakeDyanmicWeatherParamInfo(type);
}

TEST(WeatherBlendTest, OneWeatherTurnsIntoAnother) {
  const auto snow = Usual(WeatherParamsType::Snow), rain = Usual(WeatherParamsType::Rain);
  // The change lasts 2 seconds, so an update of 1 second reaches 0.5, and the fog density lies
  // halfway between snow's 0.8 and rain's 0.65, at 0.725.
  DyanmicWeatherParam blend(snow, rain, 2);
  struct Case {
    float percent, density, thunder;
    bool isBlending;
  };
  // Its end can still be seen for one more update.
  for (const Case& test : {Case{0.5f, 0.725f, 1, true}, Case{1, 0.65f, 1, true}, Case{1, 0.65f, 1, false}}) {
    blend.Update(1);
    EXPECT_EQ(blend.GetPercent(), test.percent);
    EXPECT_FLOAT_EQ(blend.BlendingValue().m_fogDensity, test.density);
    EXPECT_EQ(blend.BlendingValue().m_thunderTime, test.thunder);
    EXPECT_EQ(blend.IsBlending(), test.isBlending);
  }
  // Whole parameter sets clamp the fraction, so -1 gives snow itself, while the overload for plain
  // numbers extrapolates: 1 - 0.5 * (2 - 1) is 0.5.
  EXPECT_EQ(DyanmicWeatherParamInfo::GetBlending(-1, snow, rain).m_fogDensity, snow.m_fogDensity);
  EXPECT_EQ(DyanmicWeatherParamInfo::GetBlending(-0.5f, 1.f, 2.f), 0.5f);
}

TEST(WeatherBlendTest, NoiseStaysBelowOne) {
  const PerlinNoiseMath& noise = DefaultPerlinNoiseMath::m_perlinNoise;
  for (int i = -100000; i < 100000; i += 7) {
    ASSERT_GE(noise.Noise1D(i), -1);
    ASSERT_LT(noise.Noise1D(i), 1);
  }
  // The soft noise takes its position with 16 fractional bits; 3 << 16 is exactly 3, where there
  // is nothing to interpolate.
  EXPECT_EQ(noise.SoftNoise1D(3 << 16), noise.Noise1D(3));
  EXPECT_EQ(RandomMath::GetRandomPassword().size(), 10u);
}

// A level's environment with an effect for each weather, before its first frame.
class WeatherTest : public BattleTest {
 protected:
  WeatherTest() {
    camera->SetTag("MainCamera");
    camera->Add<Camera>();
    output->ExposureRatio = 1;
    const Ref<SceneObject> host = SceneObject::Create("Weather", environment->Host());
    host->SetPosition({100, 0, 0});
    for (const auto type : {WeatherParamsType::Rain, WeatherParamsType::Snow, WeatherParamsType::Firefly}) {
      const Ref<SceneObject> effect = SceneObject::Create("Effect", host);
      effect->Add<ParticleRenderer>();
      const Ref<ParticleSystem> particles = effect->Add<ParticleSystem>();
      effects.push_back({type, particles, nullptr});
    }
    weather = host->Add<DynamicWeather>();
    // The effects are handed over before Initialize runs. Their order fixes the indices in
    // Counts(): rain, snow, firefly.
    weather->m_particles = effects;
    weather->Initialize();
    environment->atmosphereHeight = 15;
    environment->highSpecIntensity = 1;
  }

  // Gives -1 in all four parts when the global is not set, so a test can tell a removed value from
  // a black one.
  glm::vec4 Global4(std::string_view name) { return world.renderState.globals.Get(name, glm::vec4(-1)); }
  // How many particles each effect has; 0 where it is off.
  std::vector<int> Counts() {
    std::vector<int> counts;
    for (const auto& effect : effects) {
      counts.push_back(effect.particle->Host()->IsActiveSelf() ? effect.particle->maxParticles : 0);
    }
    return counts;
  }

  const Ref<SceneObject> camera = SceneObject::Create("Camera");
  const Ref<HDROutput> output = camera->Add<HDROutput>();
  const Ref<UpdateEnvironment> environment = SceneObject::Create("Environment")->Add<UpdateEnvironment>();
  Ref<DynamicWeather> weather;
  std::vector<DynamicWeather::ParticleInfo> effects;
};

TEST_F(WeatherTest, TheStageFixesTheWeather) {
  CurrentIngameSetting().RainfallValue = 2;
  environment->weatherParamInfoEntrys.resize(1);
  environment->weatherParamInfoEntrys[0].key = WeatherParamsType::Snow;
  environment->weatherParamInfoEntrys[0].value = Usual(WeatherParamsType::Snow);
  environment->weatherParamInfoEntrys[0].duration = 4;
  Run(2);
  EXPECT_NEAR(environment->globalFogDensity, 0.4f, 0.02f);
  // Two of four seconds give half of 5000. The tolerance of 100 particles is worth 0.08 seconds of
  // the change, as frames need not land exactly on the middle.
  EXPECT_NEAR(Counts()[1], 2500, 100);
  EXPECT_EQ(weather->Host()->Position(), Vector3(0, 5, 0));  // over the camera
  Run(3);
  EXPECT_EQ(environment->globalFogDensity, 0.8f);
  EXPECT_EQ(Counts(), std::vector({0, 5000, 0}));
  Run(300);
  EXPECT_EQ(environment->curWeatherType, WeatherParamsType::Snow);
}

TEST_F(WeatherTest, AWeatherComesAndGoesByItself) {
  environment->weatherParamInfoEntrys.resize(1);
  environment->weatherParamInfoEntrys[0].key = WeatherParamsType::Rain;
  Run(7);
  EXPECT_EQ(environment->curWeatherType, WeatherParamsType::None);
  std::set<WeatherParamsType> seen;
  // Looks once a minute for an hour. Both values have to turn up among these samples, so rain must
  // have been there at some and absent at others.
  for (int minute = 0; minute < 60; ++minute) {
    Run(60);
    seen.insert(environment->curWeatherType);
    EXPECT_EQ(world.renderState.keywords.contains("WEATHER_RAIN"),
              environment->curWeatherType == WeatherParamsType::Rain);
  }
  EXPECT_EQ(seen, (std::set{WeatherParamsType::None, WeatherParamsType::Rain}));
}

TEST_F(WeatherTest, AChangeWithinAChangeGoesOnFromThere) {
  environment->weatherExchangeInterval = 0;
  Run(0.1);
  weather->SetWeatherParamWithType(WeatherParamsType::Rain, 0);
  EXPECT_EQ(Counts(), std::vector({5000, 0, 0}));
  weather->SetWeatherParamWithType(WeatherParamsType::Rain, 2);  // it rains on
  Run(1);
  EXPECT_EQ(Counts(), std::vector({5000, 0, 0}));
  weather->SetWeatherParamWithType(WeatherParamsType::Snow, 4);
  // One of four seconds is a quarter of the way: 5000 * 3/4 = 3750 particles of rain and 5000 / 4
  // = 1250 of snow.
  Run(1);
  EXPECT_NEAR(Counts()[0], 3750, 100);
  EXPECT_NEAR(Counts()[1], 1250, 100);
  const float density = weather->m_paramInfo.m_fogDensity;
  // The new change starts from the mix reached so far, about 0.69 in density, and not from snow's
  // 0.8. What is left of the rain goes off at once instead of fading.
  weather->SetWeatherParamWithType(WeatherParamsType::Firefly, 4);
  EXPECT_EQ(Counts()[0], 0);
  Run(0.02);
  EXPECT_NEAR(weather->m_paramInfo.m_fogDensity, density, 0.01f);
  Run(5);
  EXPECT_EQ(Counts(), std::vector({0, 0, 5000}));
}

TEST_F(WeatherTest, ThunderFlashesAndLeavesThePictureAsItWas) {
  environment->weatherExchangeInterval = 0;
  Run(0.1);
  weather->SetWeatherParamWithType(WeatherParamsType::Rain, 0);
  int flashes = 0;
  for (int frame = 0; frame < 50 * 120; ++frame) {
    const float before = output->ExposureRatio;
    Run(0.02);
    // Counts the step from exactly 1 to above it, so a flash that lasts several frames counts
    // once.
    flashes += before == 1 && output->ExposureRatio > 1;
    EXPECT_LE(output->ExposureRatio, 101);
  }
  EXPECT_GT(flashes, 3);
  weather->SetWeatherParamWithType(WeatherParamsType::Snow, 0);
  Run(0.02);
  EXPECT_EQ(output->ExposureRatio, 1);
}

TEST_F(WeatherTest, ALevelLightsItsSceneryAndTakesItBack) {
  environment->lowerColor = {0.5f, 1, 0, 1};
  environment->lowerIntensity = 2;
  environment->EnvCubeTheta = 180;
  environment->globalFogDensity = 100;
  Run(0.04);
  // The expected parts are squared before the intensity is applied: 0.5 * 0.5 * 2 = 0.5 for red, 1
  // * 1 * 2 = 2 for green.
  EXPECT_EQ(Global4("_LowerColor"), glm::vec4(0.5f, 2, 0, 2));
  EXPECT_NEAR(world.renderState.globals.Get("_EnvironmentTheta", 0.f), 3.14159f, 0.001f);
  EXPECT_NEAR(Global4("_fogInfo").x, 0.01f / 0.693147f, 1e-5f);
  environment->currentSkyMaterial()->values.SetColor("_Tint", {1, 0, 0, 1});
  environment->lowerIntensity = 5;
  environment->RestoreOriginalInfo();
  Run(0.02);
  EXPECT_EQ(Global4("_LowerColor"), glm::vec4(0.5f, 2, 0, 2));
  EXPECT_EQ(SkyMaterial()->values.GetColor("_Tint").r, 0.5f);

  // An enabled probe replaces the level's colour with white; once it is off, the level's own value
  // has to return.
  const Ref<ProbeEnvironment> probe = SceneObject::Create("Probe")->Add<ProbeEnvironment>();
  Run(0.02);
  EXPECT_EQ(Global4("_LowerColor"), glm::vec4(1));
  SetEnabled(probe, false);
  Run(0.02);
  EXPECT_EQ(Global4("_LowerColor"), glm::vec4(0.5f, 2, 0, 2));

  const Ref<UpdateEnvironment> newer = SceneObject::Create("Newer")->Add<UpdateEnvironment>();
  Run(0.02);
  // The older environment goes while a newer one exists, and must not take the newer one's
  // registration with it. After the last has gone the fog global is unset, hence the -1.
  Destroy(environment->Host());
  Run(0.02);
  EXPECT_EQ(Global::GameManager()->GetData<UpdateEnvironment>(), newer);
  Destroy(newer->Host());
  Run(0.02);
  EXPECT_EQ(Global4("_fogInfo"), glm::vec4(-1));
}

TEST_F(WeatherTest, WaterTurnsItsPages) {
  const Ref<WaterUpdate> water = SceneObject::Create("Water")->Add<WaterUpdate>();
  for (int i = 0; i < 3; ++i) water->WaterBump.push_back(CreateAsset<Texture>(std::to_string(i)));
  water->causticMinHight = 60;
  water->causticLight = SceneObject::Create("Light");
  water->causticLight->SetRotation(FromEuler({90, 0, 0}));
  // The component was added before its textures and light were set; turning it off and on starts
  // it again with them.
  SetEnabled(water, false);
  SetEnabled(water, true);
  std::string shown;
  for (int i = 0; i < 6; ++i) {
    shown += world.renderState.globals.Get<Ref<Texture>>("_WaterBumpMap")->Name();
    Run(0.04);
  }
  EXPECT_EQ(shown, "012012");
  EXPECT_EQ(water->causticMinHight, 50);
  EXPECT_NEAR(Global4("_castReflectDirZ").y, 1, 1e-5f);
}

TEST_F(WeatherTest, ThePictureIsExposedAfterItsGlowWasBlurred) {
  output->iterations = 5;
  output->ExposureRatio = 0.5f;
  output->distortRatio = 2;
  Run(0.02);
  EXPECT_TRUE(HDROutput::UseFakeHDR());
  // Neither side divides by four, which shows the rounding: 1001 / 4 becomes 250 and 601 / 4
  // becomes 150.
  ImagePasses image(1001, 601);
  output->OnRenderImage(image);
  ASSERT_EQ(image.steps.size(), 7u);
  EXPECT_EQ(image.pictures[2].width, 250);
  EXPECT_EQ(image.pictures[3].height, 150);
  EXPECT_EQ(image.steps[5].taps, 2.5f);
  EXPECT_EQ(image.steps[6].blurred, image.steps[5].to);
  EXPECT_EQ(image.steps[6].material->values.Get("_Exposure", 0.f), 0.5f);
  EXPECT_EQ(image.steps[6].material->values.Get("_distortIntensity", glm::vec4(0)), glm::vec4(2, 0.5f, 0, 0));

  // The flag is shared by all outputs: it has to stay set while one of the two is enabled.
  const Ref<HDROutput> other = SceneObject::Create("Other")->Add<HDROutput>();
  SetEnabled(output, false);
  EXPECT_TRUE(HDROutput::UseFakeHDR());
  SetEnabled(other, false);
  EXPECT_FALSE(HDROutput::UseFakeHDR());
}

TEST_F(WeatherTest, SomebodyListensBetweenBattles) {
  const auto makeEars = [] {
    const Ref<SceneObject> object = SceneObject::Create("Clear Camera");
    object->SetTag("ClearCamera");
    const Ref<AudioListener> ears = object->Add<AudioListener>();
    object->Add<QHFrameBufferClear>();
    return ears;
  };
  // The variables are initialised from left to right, so older is made first. Making the second
  // destroys it, and a Ref to a destroyed object tests false.
  const Ref<AudioListener> older = makeEars(), ears = makeEars();
  EXPECT_FALSE(older);
  const Ref<SceneObject> level = SceneObject::Create("Level");
  level->Add<Level>();
  camera->Add<PlayerCamera>();
  Run(0.04);
  Level::IngameManager()->PlayerCamera = camera->Get<PlayerCamera>();
  Run(0.02);
  EXPECT_FALSE(ears->IsEnabled());
  Destroy(level);
  Run(0.04);
  EXPECT_TRUE(ears->IsEnabled());
}

}  // namespace
