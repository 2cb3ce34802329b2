#include "app/SignIn.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "network/BattleResultData.h"
#include "network/NetworkManager.h"
#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Companions.h"
#include "protocol/Player.h"
#include "protocol/Stages.h"
#include "screens/campaign/CampaignExplorationWidget.h"
#include "screens/campaign/CampaignRankWidget.h"
#include "screens/campaign/CampaignRequestWidget.h"
#include "screens/dungeons/DailyDungeon.h"
#include "screens/dungeons/MineAttack.h"
#include "server/Account.h"
#include "server/ContentServer.h"
#include "server/Player.h"
#include "server/StandInServer.h"
#include "tables/HuntTable.h"
#include "tables/LevelTable.h"
#include "tools/screens/Samples.h"
#include "ui/CampaignData.h"
#include "ui/DungeonData.h"
#include "ui/PageManager.h"

#include <thread>

// Screens that speak with the game server: the stand-in plays it, with a character of some weeks.

using namespace Database::game;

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

DateTime today(2026, 12, 23, 1, 20);  // a Wednesday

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

namespace {

// Until the page is there, and the server has told it everything.
template <class T>
Ref<T> Enter(std::string page, Value data) {
  SignInAtServer();
  PageManager& pages = *Global::PageManager();
  pages.TransitionWithData(std::move(page), std::move(data));
  RunUntil([&] { return !pages.IsChangingPage() && !Global::NetworkManager()->IsNotworkProcessing(); });
  return pages.CurrentPage()->Host()->GetBelow<T>(Engine::Visit::All);
}

std::shared_ptr<BattleResultData> Won() {
  const auto result = std::make_shared<BattleResultData>();
  result->tbl_DailyDungeon = TBL::MonsterAssaultTable::DailyDungeon::Find(4);
  result->tbl_InfiniteDungeon = TBL::MonsterAssaultTable::InfiniteDungeon::Find(5);
  return result;
}

void ShowMine() { Enter<MineAttack>("DungeonPage", DungeonData{DungeonContents::MineAttack}); }
void ShowMineFloor() { Enter<MineAttack>("DungeonPage", DungeonData{DungeonContents::MineAttack})->Open(7); }
void ShowDailyDungeons() { Enter<DailyDungeon>("DungeonPage", DungeonData{DungeonContents::Daily}); }
void ShowDailyDungeon() { Enter<DailyDungeon>("DungeonPage", DungeonData{DungeonContents::Daily})->Open(3); }
void ShowWeekend() {
  today = DateTime(2026, 12, 26, 1, 20);
  ShowDailyDungeons();
  today = DateTime(2026, 12, 23, 1, 20);
}
void ShowDailyResult() { Enter<Page>("ElementResultPage", Won()); }
void ShowMineResult() { Enter<Page>("MineAttackResultPage", Won()); }
void ShowMissions() { Enter<CampaignRequestWidget>("CampaignPage", CampaignData{HuntType::Request}); }
void ShowMission() {
  const auto section = Enter<CampaignRequestWidget>("CampaignPage", CampaignData{HuntType::Request});
  section->Open(Global::DataManager()->GameDataTable()->m_t_hunt_mission->hunt_mission_list[0]->hunt_mission_id);
}
void ShowExplorations() { Enter<CampaignExplorationWidget>("CampaignPage", CampaignData{HuntType::Exploration}); }
void ShowExploration() { Enter<CampaignExplorationWidget>("CampaignPage", CampaignData{HuntType::Exploration, -1, 1}); }
void ShowExplorationUnderWay() {
  Enter<CampaignExplorationWidget>("CampaignPage", CampaignData{HuntType::Exploration, -1, 2});
}
void ShowRanking() { Enter<Page>("CampaignPage", CampaignData{HuntType::Rank}); }
// The list, where the player stands in it.
void ShowOwnRank() {
  ShowRanking();
  const auto ranking = Global::PageManager()->GetWidget<CampaignRankWidget>("Widgets/CampaignRankWidget");
  ranking->_rankListUI->MoveToGrid(28);
}
void ShowRankingRewards() {
  ShowRanking();
  Global::PageManager()->AddWidget("Widgets/CampaignRankRewardWidget");
}
void ShowExplorers() {
  ShowExploration();
  Global::PageManager()->AddWidget("Widgets/ExpeditionPartySettingWidget", std::vector{101, 0});
}
void ShowWounded() {
  ShowExploration();
  List<std::shared_ptr<t_challenge_companion>> hurt;
  for (const auto& [id, hp] : {std::pair(101, 0.4f), {103, 0.f}}) {
    Add(hurt, &t_challenge_companion::character_id, id).hp = hp;
  }
  Global::DataManager()->GameDataTable()->m_t_arena_challenge->companion_info = hurt;
  Global::PageManager()->AddWidget("Widgets/HPUsePartySettingWidget", std::vector{101, 102, -1});
}

constexpr Sample samples[] = {{"mine", ShowMine, true},
                              {"mine-floor", ShowMineFloor, true},
                              {"daily", ShowDailyDungeons, true},
                              {"daily-dungeon", ShowDailyDungeon, true},
                              {"weekend", ShowWeekend, true},
                              {"daily-result", ShowDailyResult, true},
                              {"mine-result", ShowMineResult, true},
                              {"missions", ShowMissions, true},
                              {"mission", ShowMission, true},
                              {"explorations", ShowExplorations, true},
                              {"exploration", ShowExploration, true},
                              {"exploring", ShowExplorationUnderWay, true},
                              {"ranking", ShowRanking, true},
                              {"own-rank", ShowOwnRank, true},
                              {"ranking-rewards", ShowRankingRewards, true},
                              {"explorers", ShowExplorers, true},
                              {"wounded", ShowWounded, true}};

}  // namespace

std::span<const Sample> DungeonSamples() { return samples; }
