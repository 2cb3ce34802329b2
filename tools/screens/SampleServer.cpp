#include "app/SignIn.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "network/NetworkManager.h"
#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Companions.h"
#include "protocol/Player.h"
#include "protocol/Stages.h"
#include "server/Account.h"
#include "server/ContentServer.h"
#include "server/Player.h"
#include "server/StandInServer.h"
#include "tables/HuntTable.h"
#include "tables/LevelTable.h"
#include "tools/screens/SampleParty.h"

#include <thread>

// A character of some weeks with a stand-in server, for screens that ask one.

using namespace Database::game;

DateTime today(2026, 12, 23, 1, 20);

namespace {

void Prepare(Player& player) {
  GameTables& tables = player.tables;
  for (const auto& level : player.data.All<TBL::LevelTable::Character>()) {
    if (level.character_id == tables.m_t_character->character_id && level.Level == 18) {
      player.GiveExperience(level.MinExp);
    }
  }
  for (const auto& stage : player.data.All<TBL::HuntTable::MonsterHunt>()) {
    if (stage.HuntGroup >= 10201) break;
    Add(tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, stage.HuntGroup).clear_point = 3;
  }
  for (const int id : {101, 102, 103, 104, 105}) {
    if (!Find(tables.m_t_companion_List, &t_companion::character_id, id)) player.AddCompanion(id);
    Get(tables.m_t_companion_List, &t_companion::character_id, id).level = static_cast<std::int16_t>(id % 7 + 9);
  }
  player.Give(kGoldItem, 806'250);
  player.Give(kCashItem, 1'280);
  tables.m_t_stamina->point = tables.m_t_limit->stamina_max;

  Add(tables.m_t_tutorial->tutorial_list, &t_tutorial_item::tutorial_id, 1).tutorial_clear = true;

  t_infinite_dungeon& mine = *tables.m_t_infinite_dungeon;
  mine.clear_dungeon_id = 6;
  mine.check_invation = player.now.DayNumber();
  Add(mine.invation_info, &t_invation_info::dungeon_id, 5).invation_id = 1;

  t_companion_local_mission& mission =
      Add(tables.m_t_companion_local_mission_List, &t_companion_local_mission::mission_id, 2);
  mission.selected_character_ids = std::vector{102, 104};
  mission.expire_date = player.now + TimeSpan::Seconds(4520);
}

struct Played {
  Played()
      : account(
            {.tables = CONTENT_FOLDER "/tables", .file = "", .developmentLogin = true, .prepare = Prepare, .clock = [] {
               return today;
             }}) {
    account.Serve(game);
    documents.ServeVersion(game.port());
  }
  Account account;
  StandInServer game;
  ContentServer documents{"/nowhere"};
};

}  // namespace

void RunUntil(const std::function<bool()>& isSo) {
  for (int frame = 0; !isSo(); ++frame) {
    if (frame > 10'000) throw std::runtime_error("Something didn't load; the log above may say what.");
    World::Current().RunFrame(1.0 / 60);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

void SignInAtServer(int character) {
  static std::unique_ptr<Played> played;
  played = std::make_unique<Played>();
  Global::NetworkManager()->Setting()->DevelopmentLogin = true;
  Global::StartCoroutine(SignIn(played->documents.Url() + "/version", character));
  RunUntil([] { return Global::NetworkManager()->HasLoginCharacter; });
  Global::DataManager()->Init(Global::DataManager()->GameSurveyTable);
}
