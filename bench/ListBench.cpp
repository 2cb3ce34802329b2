/*
 * Times scrolling through two long lists built from layout text, one with rows of equal height and
 * one with chat lines of very different length. The list classes write a row's texts from its
 * index alone, so a row that comes back looks the same. Both benchmarks register the types, open
 * the layout on a canvas and set the number of rows before the loop; only ScrollTo and the
 * question for the canvas's size are timed.
 */
#include "engine/World.h"
#include "engine/widgets/Layouts.h"
#include "ui/lists/DynamicListGrid.h"

#include <benchmark/benchmark.h>

namespace {

class BenchElement : public DynamicListElement {
 public:
  Ref<Text> name, count;
  // No code here assigns the two fields. The layout text calls its parts name and count too, so
  // rename them in both places.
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
    // The product comes before the remainder: index 15 gives 105 % 100 = 5, so a count has at most
    // two digits.
    SetText(row->count, std::to_string(index * 7 % 100));
  }
};

// Lines of a chat: short ones and long ones, in three languages.
class BenchLine : public DynamicListElement {
 public:
  Ref<Text> text;
  static ComponentParts Parts() {
    static constexpr Member fields[] = {MEMBER(BenchLine, text)};
    return {fields, {}};
  }
};

class BenchChat : public DynamicListGrid {
 public:
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override {
    constexpr const char* lines[] = {
        "hi", "Anybody for the lamp thief? He is at the fish market again, and I need his lamp. 🔥",
        "저 갈게요! 잠시만 기다려 주세요, 장비를 바꾸고 바로 가겠습니다.", "昨天的首领太难了，谁能告诉我怎么打败它？"};
    // Evaluated from left to right: index 1 gives 7919 % 13 = 2, then 2 % 4 = 2, the third line.
    // The pattern repeats after 13 rows.
    SetText(CastTo<BenchLine>(element)->text, fmt::format("{} {}", index, lines[index * 7919 % 13 % 4]));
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
    // A row of 80 and a gap of 10 make 90, and a quarter of that is 22.5. The 10,000 rows reach to
    // almost 900,000, so the jump back to 0 comes before the end.
    place = place > 800'000 ? 0 : place + 22.5f;
    list->ScrollTo(place);
    benchmark::DoNotOptimize(top->Size());
  }
}
BENCHMARK(ScrollStep)->Unit(benchmark::kMicrosecond);

// The same in 2,000 lines of a chat, back from the newest one.
static void ScrollChat(benchmark::State& state) {
  World world;
  RegisterLayoutWidgets();
  RegisterComponent<DynamicListElement>();
  RegisterComponent<BenchLine, DynamicListElement>();
  RegisterComponent<DynamicListGrid, LongList>();
  RegisterComponent<BenchChat, DynamicListGrid>();
  world.files.contentFolder = CONTENT_FOLDER;
  const Ui::Theme theme("text: stack size=20\nrow: row\nlist: column scroll repeat gap=10");
  Ui::Layouts layouts([](std::string_view) { return ""; }, theme);
  componentTypeOf<BenchLine>.name = "BenchLine";
  componentTypeOf<BenchChat>.name = "BenchChat";
  layouts.Add("BenchLine", "BenchLine: row\n  text: text wide");
  layouts.Add("BenchChat", "BenchChat: list w=540\n  BenchLine");
  const Ref<SceneObject> canvas = SceneObject::Create("Canvas");
  canvas->Add<Box>()->SetRoom({1280, 720});
  const Ref<BenchChat> list = layouts.Open("BenchChat", canvas)->Get<BenchChat>();
  list->SetContents(2000);
  const Ref<Box> top = canvas->Get<Box>();
  float place = 0;
  for (auto _ : state) {
    // The first step asks for 1e6, since place starts at 0. The next one counts from where the
    // list says it is, not from the 1e6 asked for. Below 25 there may be no room for another step,
    // so it jumps again.
    place = place < 25 ? 1e6f : list->Scrolled() - 22.5f;
    list->ScrollTo(place);
    benchmark::DoNotOptimize(top->Size());
  }
}
BENCHMARK(ScrollChat)->Unit(benchmark::kMicrosecond);
