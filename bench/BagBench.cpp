#include "bench/Field.h"
#include "core/DataManager.h"
#include "protocol/Characters.h"
#include "protocol/Containers.h"
#include "protocol/Items.h"
#include "render/Painter.h"
#include "render/Window.h"
#include "screens/inventory/InventoryPage.h"
#include "tables/TableText.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <ctime>

namespace {

// A full bag: 200 stacks of what the game has.
struct Bag : Field {
  Bag() {
    ReadAllTables(CONTENT_FOLDER);
    Global::DataManager()->InitGameDataTables();
    auto& player = *Global::DataManager()->GameDataTable();
    player.m_t_character->character_id = 1;
    std::vector<int> ids;
    for (const auto& row : TBL::ItemTable::Item::Rows()) {
      if (row.ItemType > 100 && row.ItemType < 1000 && row.ItemType != 208) ids.push_back(row.Item_ID);
    }
    for (int i = 0; i < 200; ++i) {
      const auto item = std::make_shared<Database::game::t_inventory>();
      item->item_uid = i + 1;
      item->item_id = ids[static_cast<std::size_t>(i) % ids.size()];
      item->count = i * 7 % 100 + 1;
      player.m_t_inventory_List.Items().push_back(item);
    }
    ArrangeContainer(player);
  }

  Ref<InventoryPage> Open() const {
    const auto page = Global::UIManager()
                          ->Screens.Load("Pages/InventoryPage", Global::PageManager()->RootObject())
                          ->Get<InventoryPage>();
    page->SetInventoryList(eInventoryType::All);
    page->Host()->Get<Box>()->Size();
    return page;
  }
};

// Microseconds of this thread's own work, however busy the machine is otherwise.
double Spent() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) / 1e3;
}

}  // namespace

// From the page's layout until all of it is in its place.
static void OpenBag(benchmark::State& state) {
  const Bag bag;
  bag.Open();
  for (auto _ : state) {
    const Ref<InventoryPage> page = bag.Open();
    state.PauseTiming();
    DestroyNow(page->Host());
    state.ResumeTiming();
  }
}
BENCHMARK(OpenBag)->Unit(benchmark::kMicrosecond);

// A frame while a finger moves through it: what comes in is filled, and all is laid out and painted. The picture is one
// pixel, since here the processor colours them.
static void ScrollBag(benchmark::State& state) {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  const Bag bag;
  const Ref<InventoryPage> page = bag.Open();
  const Ref<Box> top = page->Host()->Get<Box>();
  const Render::Window window("ScrollBag", 1280, 720, true);
  Render::Renderer renderer(CONTENT_FOLDER "/shaders");
  Render::GlyphAtlas glyphs(renderer, TextLetters());
  Render::Icons icons(CONTENT_FOLDER "/fonts/icons.txt", CONTENT_FOLDER "/resources/Icons/");
  Render::Painter painter(renderer, glyphs, icons, [](const auto&) { return Render::Texture(); });
  double time = 100, longest = 0;
  float place = 0;
  const auto show = [&] {
    place = place > 2500 ? 0 : place + 24;
    page->_inventoryList->ScrollTo(place);
    top->Size();
    painter.Begin(time += 0.016);
    painter.Collect(*top);
    painter.End();
    painter.Draw({{1280, 720}});
  };
  for (int i = 0; i < 200; ++i) show();  // makes the pictures of letters and icons
  glViewport(0, 0, 1, 1);
  for (auto _ : state) {
    const double start = Spent();
    show();
    longest = std::max(longest, Spent() - start);
  }
  state.counters["longest"] = longest;
}
BENCHMARK(ScrollBag)->Unit(benchmark::kMicrosecond);
