#include "battle/actions/CharacterBattle.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/stats/StatusManager.h"
#include "bench/Field.h"
#include "engine/graphics/Camera.h"
#include "screens/battle/marks/CharacterIndicatorManagerWidget.h"
#include "screens/battle/marks/HpGaugeManagerWidget.h"
#include "screens/battle/marks/MinimapManagerWidget.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

#include <benchmark/benchmark.h>

namespace {

// 30 crabs with a gauge, a mark on the map and an arrow for when they aren't seen.
struct Display : Field {
  std::vector<Ref<Character>> crabs;
  Ref<SceneObject> page;
  Ref<HpGaugeManagerWidget> gauges;
  Ref<CharacterIndicatorManagerWidget> arrows;
  Ref<MinimapManagerWidget> map;

  Display() {
    TextAsset text("page", R"(Page: page
  HpGaugeManagerWidget bleed
  CharacterIndicatorManagerWidget bleed
  MinimapManagerWidget right top)");
    page = Global::UIManager()->Screens.Make("Sample", &text, Global::PageManager()->RootObject());
    gauges = page->GetBelow<HpGaugeManagerWidget>();
    arrows = page->GetBelow<CharacterIndicatorManagerWidget>();
    map = page->GetBelow<MinimapManagerWidget>();
    world.RunFrame(0.02);  // the managers register themselves
    const Ref<SceneObject> eye = SceneObject::Create("Eye");
    eye->SetPosition({0, 6, -12});
    eye->SetRotation(FromEuler({20, 0, 0}));
    eye->Add<Engine::Camera>();
    IngameManager& battle = *Level::IngameManager();
    battle.PlayerCamera = eye->Add<PlayerCamera>();
    SetEnabled(battle.PlayerCamera, false);
    const Ref<SceneObject> crab = Template("Monsters/ReefCrab/ReefCrab");
    for (int i = 0; i < 30; ++i) {
      const Vector3 place{static_cast<float>(i % 6) * 2 - 5, 0, static_cast<float>(i / 6) * 2};
      const auto made = Instantiate(crab, place, {})->Get<Character>();
      made->characterTeam = CharacterTeam::RedTeam;
      made->InitializeForIngame();
      gauges->Create(made);  // without its table row it counts as a boss
      made->StatusManager->HPControl.Init(1000);
      crabs.push_back(made);
    }
    battle.PlayerCharacter = crabs[0];
    world.RunFrame(0.02);
  }
  void ShowFrame() const {
    gauges->LateUpdate();
    arrows->LateUpdate();
    map->LateUpdate();
    page->Get<Box>()->Size();  // lays out what has changed, as drawing does
  }
};

// What the marks of 30 characters cost a frame: while nothing happens, while the camera moves, and while all of them
// are hit. `laid out` is how many boxes were placed anew.
void Marks(benchmark::State& state) {
  const Display display;
  for (int i = 0; i < 100; ++i) display.ShowFrame();
  const Ref<SceneObject> eye = Level::IngameManager()->PlayerCamera->Host();
  const int placed = Box::placed;
  float step = 0;
  for (auto _ : state) {
    if (state.range(0) > 0) eye->SetPosition({step = -step + 0.001f, 6, -12});
    if (state.range(0) > 1) {
      for (const auto& crab : display.crabs) {
        crab->Battle->SetHealthPoint(crab->Battle->HealthPoint() > 100 ? crab->Battle->HealthPoint() - 1 : 1000);
      }
    }
    display.ShowFrame();
  }
  state.counters["gauges"] = static_cast<double>(display.gauges->Host()->GetAllBelow<HpGaugeWidget>(Visit::All).size());
  state.counters["laid out"] =
      benchmark::Counter(static_cast<double>(Box::placed - placed) / static_cast<double>(state.iterations()));
}
BENCHMARK(Marks)->ArgName("happens")->Arg(0)->Arg(1)->Arg(2)->Unit(benchmark::kMicrosecond);

// Makes the page of a battle from its layout, and lays it out.
void OpenBattlePage(benchmark::State& state) {
  const Display display;
  std::size_t objects = 0;
  for (auto _ : state) {
    const Ref<SceneObject> page =
        Global::UIManager()->Screens.Load("Pages/IngameBattlePage", Global::PageManager()->RootObject());
    page->Get<Box>()->Size();
    state.PauseTiming();
    objects = page->GetAllBelow<Box>(Visit::All).size();
    DestroyNow(page);
    state.ResumeTiming();
  }
  state.counters["objects"] = static_cast<double>(objects);
}
BENCHMARK(OpenBattlePage)->Unit(benchmark::kMicrosecond);

}  // namespace
