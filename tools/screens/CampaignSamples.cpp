/*
 * Registers sample screens for the campaign: chapters, stages, results, hunt missions,
 * explorations and ranking. The earlier samples fill the game tables themselves: Play sets the
 * clock, the party, the cleared stages and the tickets, and Open then goes to the campaign page
 * and adds a widget if one is named. The later ones open the page through OpenAtServer and work on
 * what it has brought. Clock and tables are shared, so a sample changes them after Play or
 * OpenAtServer and before the screen that shows them.
 */
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/BattleResultData.h"
#include "network/NetworkManager.h"
#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "screens/campaign/CampaignPage.h"
#include "screens/campaign/CampaignRankWidget.h"
#include "screens/campaign/CampaignRequestWidget.h"
#include "screens/campaign/CampaignRewards.h"
#include "screens/shops/CashPopupWidget.h"
#include "server/Rows.h"
#include "tables/MonsterTable.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

namespace {

using namespace Database::game;

// Used as both item id and uid of the single stack of tickets that Play adds.
constexpr int kTickets = 75001;

// So far that some stages are done, one is next, and others are closed.
void Play(int level, std::initializer_list<std::pair<int, int>> cleared) {
  // A fixed clock keeps whatever depends on the day the same at each run. Samples that need
  // another day must set it after Play, or this line would undo it.
  Global::NetworkManager()->SetNow(DateTime(2026, 12, 23, 1, 20).Ticks());
  // The party comes first, since the level below is written to its character.
  GiveParty(2);
  auto& player = *Global::DataManager()->GameDataTable();
  player.m_t_character->level = static_cast<std::int16_t>(level);
  std::vector<std::shared_ptr<t_dictionary_hunt>> stages;
  std::vector<std::shared_ptr<t_alarm_dictionary_hunt>> alarms;
  // Each pair gives a stage row and an alarm row with the same hunt_group. A pair with no stars,
  // such as {10103, 0}, still gets both rows, with a clear_point of 0.
  for (const auto& [group, stars] : cleared) {
    stages.push_back(std::make_shared<t_dictionary_hunt>());
    stages.back()->hunt_group = group;
    stages.back()->clear_point = stars;
    alarms.push_back(std::make_shared<t_alarm_dictionary_hunt>());
    alarms.back()->hunt_group = group;
  }
  // These two lists are replaced as a whole, so no stage from an earlier state is left. The
  // tickets further down are added to the inventory instead, which keeps what is already there.
  player.m_t_dictionary_hunt_List = stages;
  player.m_t_alarm_dictionary_hunt_List = alarms;
  const auto tickets = std::make_shared<t_inventory>();
  tickets->item_uid = tickets->item_id = kTickets;
  tickets->count = 14;
  player.m_t_inventory_List.Items().push_back(tickets);
}

void Open(CampaignData data, const char* widget = nullptr, Value opened = {}) {
  // Everything is captured by value, because the callback can run after Open has returned. Of the
  // widget's name only the pointer is copied, so it must be a literal or otherwise live long
  // enough.
  const auto open = [=] {
    if (widget) Global::PageManager()->AddWidget(widget, opened);
  };
  Global::PageManager()->TransitionWithData("CampaignPage", data, true, {Global::PageManager(), open});
}

// A low level with three stages: one with three stars, one with two and one with none. Most
// samples that need no server start from here.
void PlayFirstChapter() { Play(3, {{10101, 3}, {10102, 2}, {10103, 0}}); }
void ShowStages() {
  PlayFirstChapter();
  Open({HuntType::Normal});
}
void ShowStage() {
  PlayFirstChapter();
  Open({HuntType::Normal, 101, 10101});
}
void ShowLastChapter() {
  Play(18, {{10101, 3}, {10102, 3}, {10103, 0}, {10104, 3}, {10105, 3}, {10201, 2}});
  Open({HuntType::Normal, 102});
}
void ShowHardStage() {
  Play(14, {{10101, 3}, {10102, 3}, {10103, 0}, {10104, 3}, {10105, 3}, {20101, 3}, {20102, 1}});
  const auto entry = std::make_shared<t_hunt_entry>();
  entry->hunt_group = 20102;
  // The day is taken from the clock that Play has set, so the three entries count for the same day
  // the page sees. It must therefore be read after Play.
  entry->date = Global::NetworkManager()->Now().DayNumber();
  entry->count = 3;
  Global::DataManager()->GameDataTable()->m_t_hunt_entry_List = std::vector{entry};
  Open({HuntType::Hard, 201, 20102});
}
// The id must be one of the monster table, whose row is handed to the widget as its data.
void TellOfMonster(int id) {
  PlayFirstChapter();
  Open({HuntType::Normal}, "Widgets/MonsterInfoWindowWidget", TBL::MonsterTable::Monster::Find(id));
}
void ShowMonster() { TellOfMonster(1007); }
void ShowSmallMonster() { TellOfMonster(1001); }
void ShowLargeMonster() { TellOfMonster(1008); }
void ShowParty() {
  PlayFirstChapter();
  Open({HuntType::Normal}, "Widgets/CampaignPartySettingWidget", std::vector{101, -1, 104});
}
void ShowCashPopup() {
  PlayFirstChapter();
  Open({HuntType::Normal}, "Widgets/CashPopupWidget",
       CashPopupData{"Buy an entry", "Play this stage again today?", "Recharges left: 3", 30, {}});
}

// What the battle and tickets have brought.
std::shared_ptr<BattleResultData> Result() {
  auto& player = *Global::DataManager()->GameDataTable();
  const auto result = std::make_shared<BattleResultData>();
  result->Tbl_MonsterHunt = TBL::HuntTable::MonsterHunt::Find(10102);
  // A deep copy, taken before any exp is added. The copy keeps the old exp while the live tables
  // gain 650 for the hero and 65 for each companion, and a shallow copy would change along with
  // them.
  result->before_GameTables = Rpc::DeepCopy(player);
  // Only the copy loses its stages, so compared with it, those in the live tables look newly
  // cleared.
  result->before_GameTables->m_t_dictionary_hunt_List = {};
  player.m_t_character->exp += 650;
  for (const auto& companion : player.m_t_companion_List) companion->exp += 65;
  result->resultGold = 320;
  // Has to agree with the exp added to the character above.
  result->resultExp = 650;
  result->dropitemids = std::vector{1, 2};
  // Three turns with three kinds of item, two of each, make nine rewards and 18 items in all. Each
  // turn has its own TicketRewardItem, so the page can tell them apart.
  for (int turn = 0; turn < 3; ++turn) {
    const auto won = std::make_shared<GameSlice::TicketRewardItem>();
    for (const int id : {71001, 70203, 72001}) {
      const auto item = std::make_shared<GameSlice::RewardItem>();
      item->item_id = id;
      item->item_count = 2;
      won->reward_items.Items().push_back(item);
    }
    result->rewardItemInfo.Items().push_back(won);
  }
  return result;
}
// Result changes the live tables that Play has filled, so PlayFirstChapter has to run before it.
void ShowResult() {
  PlayFirstChapter();
  Global::PageManager()->TransitionWithData("CampaignResultSettlePage", Result());
}
void ShowMissionResult() {
  PlayFirstChapter();
  const auto result = Result();
  // Set on the finished result, as Result leaves the missions empty for the plain screen.
  result->huntMissionList = std::vector{2};
  Global::PageManager()->TransitionWithData("CampaignResultSettlePage", result);
}
// On a Saturday each chapter brings more.
void ShowHotTime() {
  PlayFirstChapter();
  // Comes after PlayFirstChapter, which sets the clock to a weekday, and before Open, so that the
  // page already opens on the Saturday.
  Global::NetworkManager()->SetNow(DateTime(2026, 12, 26, 1, 20).Ticks());
  Open({HuntType::Normal});
}
void ShowHotResult() {
  PlayFirstChapter();
  Global::NetworkManager()->SetNow(DateTime(2026, 12, 26, 1, 20).Ticks());
  Global::PageManager()->TransitionWithData("CampaignResultSettlePage", Result());
}
void ShowFastClear() {
  PlayFirstChapter();
  // Result runs before Open is entered, so the page below the widget already sees the gained exp.
  Open({HuntType::Normal}, "Widgets/FastClearResultWidget", Result());
}
void ShowTier() {
  PlayFirstChapter();
  // The row is dereferenced for its rewards, so chapter info 1012 must exist in the table.
  const auto tier = TBL::HuntTable::ChapterInfo::Find(1012);
  Open({HuntType::Normal}, "Widgets/CampaignStageRewardWindowWidget",
       CampaignStageRewardInfoClass{GetRewardCollection(*tier)});
}

// ---- What the server has: the stand-in plays it, with a character of some weeks

void ShowMissions() { OpenAtServer("CampaignPage", CampaignData{HuntType::Request}); }
void ShowMission() {
  ShowMissions();
  const auto section = Global::PageManager()->CurrentPage()->Host()->GetBelow<CampaignRequestWidget>(Visit::All);
  // The id is read from the list in the tables rather than written here, so it fits whatever
  // missions have come. There must be at least one.
  section->Open(Global::DataManager()->GameDataTable()->m_t_hunt_mission->hunt_mission_list[0]->hunt_mission_id);
}
void ShowExplorations() { OpenAtServer("CampaignPage", CampaignData{HuntType::Exploration}); }
void ShowExploration() { OpenAtServer("CampaignPage", CampaignData{HuntType::Exploration, -1, 1}); }
void ShowExplorationUnderWay() { OpenAtServer("CampaignPage", CampaignData{HuntType::Exploration, -1, 2}); }
void ShowExplorers() {
  ShowExploration();
  Global::PageManager()->AddWidget("Widgets/ExpeditionPartySettingWidget", std::vector{101, 0});
}
void ShowWounded() {
  ShowExploration();
  // Replaces the companion_info list of the arena challenge. Companion 101 has 0.4 left and 103
  // has none, while 102 gets no row at all, though it is in the party handed to the widget.
  List<std::shared_ptr<t_challenge_companion>> hurt;
  for (const auto& [id, hp] : {std::pair(101, 0.4f), {103, 0.f}}) {
    Add(hurt, &t_challenge_companion::character_id, id).hp = hp;
  }
  Global::DataManager()->GameDataTable()->m_t_arena_challenge->companion_info = hurt;
  Global::PageManager()->AddWidget("Widgets/HPUsePartySettingWidget", std::vector{101, 102, -1});
}
void ShowRanking() { OpenAtServer("CampaignPage", CampaignData{HuntType::Rank}); }
// The list, where the player stands in it.
void ShowOwnRank() {
  ShowRanking();
  // Finds the widget by its name among those open, so the ranking has to be shown first.
  const auto ranking = Global::PageManager()->GetWidget<CampaignRankWidget>("Widgets/CampaignRankWidget");
  ranking->_rankListUI->MoveToGrid(28);
}
void ShowRankingRewards() {
  ShowRanking();
  Global::PageManager()->AddWidget("Widgets/CampaignRankRewardWidget");
}

// The names on the left are the ones that call the samples, and some differ from their functions:
// chapter-reward runs ShowTier and spend-cash runs ShowCashPopup.
const AddSamples samples{{"stages", ShowStages, true},
                         {"stage", ShowStage, true},
                         {"last-chapter", ShowLastChapter, true},
                         {"hard-stage", ShowHardStage, true},
                         {"monster", ShowMonster, true},
                         {"small-monster", ShowSmallMonster, true},
                         {"large-monster", ShowLargeMonster, true},
                         {"party", ShowParty, true},
                         {"spend-cash", ShowCashPopup, true},
                         {"stage-result", ShowResult, true},
                         {"mission-result", ShowMissionResult, true},
                         {"fast-clear", ShowFastClear, true},
                         {"hot-time", ShowHotTime, true},
                         {"hot-result", ShowHotResult, true},
                         {"chapter-reward", ShowTier, true},
                         {"hunt-missions", ShowMissions, true},
                         {"mission", ShowMission, true},
                         {"explorations", ShowExplorations, true},
                         {"exploration", ShowExploration, true},
                         {"exploring", ShowExplorationUnderWay, true},
                         {"explorers", ShowExplorers, true},
                         {"wounded", ShowWounded, true},
                         {"ranking", ShowRanking, true},
                         {"own-rank", ShowOwnRank, true},
                         {"ranking-rewards", ShowRankingRewards, true}};

}  // namespace
