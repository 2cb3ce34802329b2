/*
 * Fills the player's tables with a character, things and companions, and opens widgets over a
 * lobby or a battle with them. The tables and the character must exist first, as SignInForSamples
 * sets them up, because GiveItems and GiveParty write into them. GiveParty builds on GiveItems,
 * and both OpenInLobby and OpenInBattle call GiveParty before they go to their scene. The player's
 * lists are replaced, not extended, so calling these again doesn't pile things up.
 */
#include "tools/screens/SampleParty.h"

#include "app/VisitScene.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "tables/CharacterTable.h"
#include "tables/LevelTable.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

using namespace Database::game;

void SignInForSamples() {
  Global::DataManager()->InitGameDataTables();
  // Taken after InitGameDataTables, so that the reference is to the tables as it leaves them.
  auto& player = *Global::DataManager()->GameDataTable();
  player.m_t_character = std::make_shared<t_character>();
  player.m_t_character->character_id = 1;
  player.m_t_character->level = 24;
}

Ref<SceneObject> MakePanel(std::string_view layout) {
  const auto text = std::make_unique<TextAsset>("sample", std::string(layout));
  return Global::UIManager()->Screens.Make("Sample", text.get(), Global::PageManager()->RootObject());
}

std::shared_ptr<t_inventory> Item(int id, int count, int level, std::initializer_list<int> gems) {
  auto item = std::make_shared<t_inventory>();
  // The uid is the item's id, so two stacks of one item get the same uid unless the caller changes
  // it.
  item->item_uid = id;
  item->item_id = id;
  item->count = count;
  item->enchant_grade = level;
  std::vector<std::shared_ptr<t_gem>> sockets;
  for (const int gem : gems) {
    sockets.push_back(std::make_shared<t_gem>());
    sockets.back()->equip_item_id = gem;
  }
  item->gem_sockets = sockets;
  return item;
}

void GiveItems() {
  auto& player = *Global::DataManager()->GameDataTable();
  std::vector<std::shared_ptr<t_inventory>> items;
  const auto row = TBL::CharacterTable::Character::Find(player.m_t_character->character_id);
  for (const int id : row->Initialize_ItemID) {
    // Entries of 0 or below make no item.
    if (id > 0) items.push_back(Item(id, 1));
  }
  const auto preset = std::make_shared<t_equip_preset>();
  // Bag and preset point to the same rows, so a change to a row, such as a new grade, shows in
  // both.
  preset->item_list = items;
  player.m_t_inventory_List = items;
  player.m_t_equip_preset_List = std::vector{preset};
}

void GiveParty(int character) {
  auto& player = *Global::DataManager()->GameDataTable();
  player.nick_name = "Marisol";
  // Set before GiveItems, which looks up the starting items by this id. The level is left as it
  // was.
  player.m_t_character->character_id = character;
  player.m_t_character->exp = 9'500;
  GiveItems();
  player.m_t_player->gold = 4'806'250;
  player.m_t_player->cash = 1'280;
  player.m_t_stamina->point = 48;
  player.m_t_limit->stamina_max = 60;
  // Lies 99 seconds before the present clock, so a caller that sets the clock must do so before
  // GiveParty.
  player.m_t_stamina->change_tick = (Global::NetworkManager()->Now() - TimeSpan::Seconds(99)).Ticks();
  std::vector<std::shared_ptr<t_companion>> companions;
  for (const int id : {101, 102, 104}) {
    companions.push_back(std::make_shared<t_companion>());
    companions.back()->character_id = id;
    companions.back()->level = 12;
    const auto level =
        TBL::LevelTable::Character::FindIf([id](const auto& row) { return row.character_id == id && row.Level == 12; });
    // Without a table row for level 12 the companion keeps its default exp.
    if (level) companions.back()->exp = level->MinExp;
  }
  player.m_t_companion_List = companions;
  player.m_t_companion_hunt_group->selected_character_ids = std::vector{101, 102, 104};
  Global::DataManager()->Init(Global::DataManager()->GameSurveyTable);  // else the server is asked for surveys
}

void OpenInLobby(const char* widget, const Value& data) {
  Global::NetworkManager()->SetNow(DateTime(2026, 12, 23, 1, 20).Ticks());
  GiveParty(2);
  auto& player = *Global::DataManager()->GameDataTable();
  std::vector items(player.m_t_inventory_List.begin(), player.m_t_inventory_List.end());
  // Added to a copy that goes back to the bag alone; the preset from GiveItems keeps just the
  // starting items.
  for (const int potion : {72001, 72002}) items.push_back(Item(potion, 12));
  player.m_t_inventory_List = items;
  player.m_t_character->item_use = std::vector{std::make_shared<t_item_use>()};
  player.m_t_character->item_use[0]->item_id = 72001;
  // The data is captured by copy, since the callback can run after the caller's value is gone. Of
  // widget just the pointer is copied, so its text must last that long, as a literal does.
  Global::PageManager()->Transition("LobbyPage", true,
                                    {Global::PageManager(), [=] { Global::PageManager()->AddWidget(widget, data); }});
}
void OpenInBattle(const char* widget, Value data, Callback<> prepared) {
  GiveParty(2);
  // Everything is passed as a parameter, not captured: a coroutine keeps its own parameters, while
  // this lambda ends with the function.
  const auto open = [](const char* widget, Value data, Callback<> prepared) -> Task {
    co_await VisitScene("Battle_FishMarket");
    IngameManager& battle = *Level::IngameManager();
    float damage = 4'812;
    battle.PlayerCharacter->tally.GivenDamageSum = damage;
    for (const int id : {101, 102, 104}) {
      const auto take = [&battle](const Ref<Character>& companion) { battle.AllyCompanions.push_back(companion); };
      CharacterRequest request;
      request.id = id;
      request.level = 12;
      // Awaited one by one, so that back() in the next line is the companion just asked for and
      // their order follows the ids.
      co_await Global::CharacterManager()->GetCharacterObject(request, {battle.Setting(), take});
      // Each has 0.57 of the damage of the one before: from the player's 4812 down to about 2743,
      // 1563 and 891.
      battle.AllyCompanions.back()->tally.GivenDamageSum = damage *= 0.57f;
    }
    battle.UpdateAllCharacters();
    battle.SetShowIngameUIs(false);
    // By now the party is complete, so prepared can work on all of its fighters.
    prepared();
    // A null widget leaves just the battlefield.
    if (widget) Global::PageManager()->AddWidget(widget, data);
  };
  Global::StartCoroutine(open(widget, std::move(data), std::move(prepared)));
}
