#include "engine/World.h"
#include "engine/widgets/Layouts.h"
#include "ui/lists/DynamicListGrid.h"

#include <benchmark/benchmark.h>

namespace {

class BenchElement : public DynamicListElement {
 public:
  Ref<Text> name, count;
  static ComponentParts Parts() {
    static constexpr Member fields[] = {MEMBER(BenchElement, name), MEMBER(BenchElement, count)};
    return {fields, {}};
  }
};

class BenchList : public DynamicListGrid {
 public:
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override {
    const auto row = CastTo<BenchElement>(element);
    SetText(row->name, fmt::format("Entry {}", index));
    SetText(row->count, std::to_string(index * 7 % 100));
  }
};

}  // namespace

// A finger moves a list of 10,000 rows by a quarter of a row; each row that comes in is filled.
static void ScrollStep(benchmark::State& state) {
  World world;
  RegisterLayoutWidgets();
  RegisterComponent<DynamicListElement>();
  RegisterComponent<BenchElement, DynamicListElement>();
  RegisterComponent<DynamicListGrid, LongList>();
  RegisterComponent<BenchList, DynamicListGrid>();
  world.files.contentFolder = CONTENT_FOLDER;
  const Ui::Theme theme("text: stack size=20\nrow: row\nlist: column scroll repeat gap=10");
  Ui::Layouts layouts([](std::string_view) { return ""; }, theme);
  componentTypeOf<BenchElement>.name = "BenchElement";
  componentTypeOf<BenchList>.name = "BenchList";
  layouts.Add("BenchElement", "BenchElement: row x80\n  name: text wide\n  count: text");
  layouts.Add("BenchList", "BenchList: list\n  BenchElement");
  const Ref<SceneObject> canvas = SceneObject::Create("Canvas");
  canvas->Add<Box>()->SetRoom({1280, 720});
  const Ref<BenchList> list = layouts.Open("BenchList", canvas)->Get<BenchList>();
  list->SetContents(10'000);
  const Ref<Box> top = canvas->Get<Box>();
  float place = 0;
  for (auto _ : state) {
    place = place > 800'000 ? 0 : place + 22.5f;
    list->ScrollTo(place);
    benchmark::DoNotOptimize(top->Size());
  }
}
BENCHMARK(ScrollStep)->Unit(benchmark::kMicrosecond);
