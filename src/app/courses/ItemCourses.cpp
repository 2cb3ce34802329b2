#include "app/courses/Course.h"
#include "player/DataExtension.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Skills.h"
#include "server/ComeFar.h"

// What a player does with his things, each by touches from the lobby on.

using namespace Database::game;
using DataExtension::Function;

namespace {

std::shared_ptr<t_inventory> WornWeapon() {
  return Function::GetInventoryData(State(), Function::GetEquipItemSetArray(State(), -1)[0]);
}

constexpr int kTimber = 70203, kChest = 73001;
constexpr int kToSell[] = {71002, 71003, 72002, 74001, 301002};

const AddCourse equipment({
    .name = "equipment",
    .steps = {{"lobby", "_pageShortCut_ButtonUIModule"},
              {"menu", "Hero"},
              {"hero", "Gear"},
              {"gear", "_characterEquipmentToggleElements[0]"},
              {"weapons", "OnClick"},
              {"weapon", "Wear it"},
              {"worn", "Enhance"},
              {"enhance", "_buttonUIModule", 1.5},
              {"enhanced", "Gems"},
              {"sockets", "Set it in"},
              {"set-in", "Skill"},
              {"item-skill", "Train it"},
              {"trained", "OnRemoveSelf"},
              {"weapons-again", "OnRemoveSelf"},
              {"gear-again", "Set 2"},
              {"second-set", "UIBackButton"}},
    .prepare = ComeFar,
    .check =
        [] {
          Expect(State().m_t_character->equip_group_uid == 1, "The second preset isn't worn.");
          const auto& first = State().m_t_equip_preset_List[0]->item_list;
          const auto better =
              std::ranges::find_if(first, [](const auto& item) { return item->item_id % 10000 == 102; });
          Expect(better != first.end(), "The better weapon isn't worn.");
          const auto weapon = Function::GetInventoryData(State(), (*better)->item_uid);
          Expect(weapon->enchant_grade == 1, "The weapon isn't enchanted.");
          Expect(weapon->gem_sockets[1]->equip_item_id != 0, "The gem isn't set in.");
          Expect(weapon->skill_list[0]->level == 2, "The weapon's skill isn't trained.");
        },
});

const AddCourse bag({
    .name = "bag",
    .steps = {{"lobby", "_pageShortCut_ButtonUIModule"},
              {"menu", "Bag"},
              {"bag", "17"},
              {"chest", "Use"},
              {"opened", "Sell many", 4},
              {"choose", "31"},
              {"choose-2", "32"},
              {"choose-3", "33"},
              {"choose-4", "34"},
              {"choose-5", "35"},
              {"chosen", "_sellButtonUIModule"},
              {"question", "Sell"},
              {"sold", "UIBackButton"}},
    .prepare =
        [](Player& player) {
          player.Give(kChest, 17);
          int count = 31;
          for (const int item : kToSell) player.Give(item, count++);
        },
    .check =
        [] {
          for (const int item : kToSell) {
            Expect(Function::GetInventoryDataList(State(), item).empty(), "Something that was sold is still there.");
          }
          Expect(Function::GetInventoryDataList(State(), kChest)[0]->count == 16, "No chest was opened.");
        },
});

const AddCourse whereToGet({
    .name = "where-to-get",
    .steps = {{"lobby", "_pageShortCut_ButtonUIModule"},
              {"menu", "Hero"},
              {"hero", "Gear"},
              {"gear", "_characterEquipmentToggleElements[0]"},
              {"weapon", "Enhance"},
              {"short", "<color=red>0</color>/2"},
              {"places", "Go"},
              {"stage", "Start"},
              {"found", "Go back with them"},
              {"enhance", "_buttonUIModule", 1.5},
              {"enhanced", "OnRemoveSelf"}},
    .prepare =
        [](Player& player) {
          constexpr int kFirstStage = 10101;
          Add(player.tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, kFirstStage).clear_point = 3;
          player.Take(kTimber, player.Count(kTimber));
        },
    .check = [] { Expect(WornWeapon()->enchant_grade == 1, "The weapon isn't enchanted with what was found."); },
});

}  // namespace
