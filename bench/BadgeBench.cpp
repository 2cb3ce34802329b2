/*
 * Times how long the notification rules take when three named parts of the player's data have
 * changed. ReadTables must come first, since SignIn picks its items from the tables. SignIn then
 * fills the player's lists, and one Notify without names runs before the timing. The stages are
 * generated, and their groups 1 to 600 are the same numbers that SignIn puts into the player's
 * list.
 */
#include "app/Managers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "player/NotificationManager.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Containers.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "tables/ItemTable.h"
#include "tables/TableText.h"
#include "tools/content/LocalContent.h"

#include <benchmark/benchmark.h>

// What a small answer of the server costs a player who has 2,000 items, half of them to wear, has cleared 600 stages
// and looked at them all.
namespace {

constexpr int kItems = 2000, kStages = 600;

void ReadTables() {
  ReadAllTables(CONTENT_FOLDER);
  std::string stages, rewards;
  // Ten stages make a chapter, and the tenth has subtype 2: stage 20 gets chapter (20 + 9) / 10 =
  // 2 and Clear_ID 19, the stage before it. The first stage has Clear_ID 0.
  for (int i = 1; i <= kStages; ++i) {
    stages += fmt::format(R"({}{{"HuntGroup": {}, "ChapterID": {}, "Hunt_SubType": {}, "Clear_ID": {}}})",
                          i == 1 ? "" : ",", i, (i + 9) / 10, i % 10 == 0 ? 2 : 1, i - 1);
  }
  // Two rewards per chapter, one of each type: 1 and 2 give chapter 1 with types 0 and 1, 3 and 4
  // give chapter 2 with types 1 and 0.
  for (int i = 1; i <= kStages / 5; ++i) {
    rewards +=
        fmt::format(R"({}{{"StarReward_ID": {}, "ChapterID": {}, "ChapterType": {}, "StarReward_NeedStar": 99}})",
                    i == 1 ? "" : ",", i, (i + 1) / 2, i / 2 % 2);
  }
  const TableFile& file = *FindTableFile("HuntTable");
  const std::string text = fmt::format(R"({{"MonsterHunt": [{}], "ChapterInfo": [{}]}})", stages, rewards);
  ReadTableFile(file, PackTableText(file, text, "eng"));
}

void SignIn() {
  Global::DataManager()->InitGameDataTables();
  auto& player = *Global::DataManager()->GameDataTable();
  player.m_t_character->character_id = 1;
  player.m_t_character->level = 50;
  player.m_t_player->gold = 1'000'000;
  const auto items = TBL::ItemTable::Item::All();
  std::vector<TBL::ItemTable::Item::Handle> equipment;  // of the character's class; the rules ask the most about it
  std::ranges::copy_if(items, std::back_inserter(equipment), [](const auto& row) { return row->ItemType / 1000 == 1; });
  for (int i = 0; i < kItems; ++i) {
    const auto item = std::make_shared<Database::game::t_inventory>();
    item->item_uid = i;
    // Odd numbers take equipment, even ones go through the whole table. Both indexes wrap, so
    // items repeat when a list is shorter than kItems. Neither list may be empty, since % by zero
    // is undefined.
    item->item_id = i % 2 ? equipment[i % equipment.size()]->Item_ID : items[i % items.size()]->Item_ID;
    item->gem_sockets = {std::make_shared<Database::game::t_gem>(), std::make_shared<Database::game::t_gem>()};
    item->count = 99;
    player.m_t_inventory_List.Items().push_back(item);
  }
  for (int i = 1; i <= kStages; ++i) {
    const auto stage = std::make_shared<Database::game::t_dictionary_hunt>();
    stage->hunt_group = i;
    player.m_t_dictionary_hunt_List.Items().push_back(stage);
  }
}

void BadgesAfterASmallDelta(benchmark::State& state) {
  World world;
  world.files.dataFolder = "/tmp/badge-bench";
  RegisterAllTypes();
  Global::ManagerMakers = AllManagers();
  SceneObject::Create("Global")->Add<Global>();
  ReadTables();
  SignIn();
  std::string looked;
  for (int i = 1; i <= kStages; ++i) looked += fmt::format(",{}", i);
  // Each number has a comma before it, also the first: ",1,2,3".
  Preferences().Set(KeyOfCharacter("new_campaign"), looked);
  NotificationManager& badges = *Global::NotificationManager();
  badges.Notify({});  // all rules, for a new player
  for (auto _ : state) badges.Notify({"m_t_player", "m_t_inventory_List", "m_t_hunt_stage_reward_List"});
}
BENCHMARK(BadgesAfterASmallDelta)->Unit(benchmark::kMicrosecond);

}  // namespace
