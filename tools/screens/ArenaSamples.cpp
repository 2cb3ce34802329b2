/*
 * Registers named sample screens for the arena: duels, monster trials and the companion league.
 * Each sample is a plain function that goes through ShowArena to open the arena page at one part,
 * then changes the game tables where it needs to, and last puts a page or widget on top. The
 * samples build on one another: an opponent needs a search first, and a search needs the duel
 * part. The tables and the clock value in today are shared with the rest of the program, so the
 * order of these steps matters.
 */
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "network/BattleResultData.h"
#include "protocol/Arena.h"
#include "protocol/Battles.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/Matches.h"
#include "protocol/Player.h"
#include "screens/arena/DualMatchMatchingPage.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"
#include "ui/data/ArenaData.h"

using GeneralClassForUI::DualMatchForUI;
using GeneralClassForUI::MonsterChallengeForUI;

namespace {

// Looks the tables up on each call instead of keeping a reference, so a sample changes those that
// the data manager holds after the page has opened.
Database::game::GameTables& State() { return *Global::DataManager()->GameDataTable(); }

// At noon, when all is open.
void ShowArena(ArenaShortcut part, const char* widget = nullptr, const Value& data = {}) {
  // The clock value is shared, so std::exchange puts in the fixed hour and hands back the old
  // value, which returns once the page has opened. Steps that a sample takes after ShowArena
  // therefore run with the old value again.
  const DateTime before = std::exchange(today, DateTime(2026, 12, 23, 13));
  OpenAtServer("ArenaPage", part, widget, data);
  today = before;
}
void ShowDuels() { ShowArena(ArenaShortcut::kDualMatch); }
void ShowLeagues() { ShowArena(ArenaShortcut::kDualMatch, "Widgets/DualMatchLeagueWidget"); }

void ShowSearch() {
  ShowDuels();
  GoTo("DualMatchMatchingPage", DualMatchForUI{34});
}
void ShowOpponent() {
  ShowSearch();
  const auto page = CastTo<DualMatchMatchingPage>(Global::PageManager()->CurrentPage());
  // Time may only be stopped after this wait, as the search needs it to go on until an opponent is
  // on the screen.
  WaitAtServer([&page] { return page->_enemyPlayerPanel->Host()->IsActiveInScene(); });
  Time().scale = 0;  // else they fight
}
void ShowDuelResult(GameSlice::eGameResult ending, int score) {
  ShowDuels();
  const auto result = std::make_shared<BattleResultData>();
  result->GameResult = ending;
  result->addScore = score;
  result->addArenaPoint = 30;
  // The copy must be taken before the gold is added. The page then gets both states: the old
  // amount in before_GameTables and 3000 more in the live tables.
  result->before_GameTables = CopyTables(State());
  State().m_t_player->gold += 3000;
  GoTo("DualMatchResultSettlePage", result);
}
void ShowWonDuel() { ShowDuelResult(GameSlice::eGameResult::GameResult_Win, 30); }
// A lost duel takes score away, hence the negative number, while the arena points stay at 30 for
// either ending.
void ShowLostDuel() { ShowDuelResult(GameSlice::eGameResult::GameResult_Lose, -20); }

void ShowTrials() { ShowArena(ArenaShortcut::kMonsterChallenge); }
void ShowCompanionLeague() { ShowArena(ArenaShortcut::kCompanionLeague); }
void ShowOpponents() { ShowArena(ArenaShortcut::kCompanionBattle_Ready); }

// One byte for each round played, in order: 1 for won and 0 for lost. The run is changed in the
// live tables after the page has opened and before the widget is added, so the widget opens on
// these rounds. The tables must already hold a run with at least one companion, as the first one
// is hurt here.
void ShowRounds(std::vector<std::uint8_t> rounds) {
  ShowTrials();
  auto& run = *State().m_t_arena_challenge;
  run.round = std::move(rounds);
  run.character_hp = 0.6f;
  run.companion_info[0]->hp = 0.3f;
  MonsterChallengeForUI challenge;
  challenge.SetChallengeRecordByLevel(9);
  Global::PageManager()->AddWidget("Widgets/MonsterChallengeReadyWidget", challenge);
}
// Two rounds are won, so the third is next. ShowLostRound ends with a lost second round, and
// ShowAllRounds fills five with wins.
void ShowThirdRound() { ShowRounds({true, true}); }
void ShowLostRound() { ShowRounds({true, false}); }
void ShowAllRounds() { ShowRounds({true, true, true, true, true}); }

void ShowMonsterOfRound() {
  ShowTrials();
  MonsterChallengeForUI challenge;
  challenge.SetChallengeRecordByLevel(9);
  GoTo("MonsterChallengeMatchingPage", challenge);
  // Runs the world on by hand for 190 frames of a sixtieth of a second, a little over three
  // seconds, so that the page is seen well after its start.
  for (int frame = 0; frame < 190; ++frame) World::Current().RunFrame(1.0 / 60);
}

void ShowLeagueParty() {
  ShowArena(ArenaShortcut::kCompanionLeague, "Widgets/CompanionMatchPartySettingWidget", std::vector{101, 102, -1});
}
void ShowLeagueRewards() { ShowArena(ArenaShortcut::kCompanionLeague, "Widgets/CompanionMatchRewardListWidget"); }
void ShowLeagueRecord() {
  ShowCompanionLeague();
  auto& league = *State().m_t_companion_battle;
  league.win = 2;
  league.lose = 1;
  std::int16_t result = 0;
  for (const auto& user : league.battle_user_list) {
    // Name, combat point and honor come from the users already in the league, so each logged
    // battle matches a known opponent.
    const auto battle = std::make_shared<Database::game::t_companion_battle_item>();
    battle->nick_name = user->nick_name;
    battle->combat_point = user->combat_point;
    battle->honor = user->honor;
    // Counts through 0, 1 and 2 and starts again, so four users would get 0, 1, 2 and 0 and the
    // list shows each kind of ending. The win and lose totals above are set on their own and
    // aren't counted from these.
    battle->game_result = result++ % 3;
    for (const auto& companion : user->companion_list) {
      battle->companion_item_list.Items().push_back(std::make_shared<Database::game::t_companion_item>());
      battle->companion_item_list.Items().back()->character_id = companion->character_id;
    }
    league.battle_log_list.Items().push_back(battle);
  }
  Global::PageManager()->AddWidget("Widgets/CompanionMatchRecordWidget");
}

void ShowLeagueResult() {
  ShowCompanionLeague();
  const auto result = std::make_shared<BattleResultData>();
  result->_killCount = 3;
  result->resultInfo = std::make_shared<GameSlice::CompanionBattleResultInfo>();
  result->resultInfo->ranking = 34;
  result->resultInfo->point = 120;
  result->resultInfo->honor = 5;
  GoTo("CompanionMatchResultPage", result);
}

// Constructed when the program starts; no other code here refers to it.
const AddSamples samples{{"duels", ShowDuels, true},
                         {"leagues", ShowLeagues, true},
                         {"duel-search", ShowSearch, true},
                         {"duel-opponent", ShowOpponent, true},
                         {"duel-won", ShowWonDuel, true},
                         {"duel-lost", ShowLostDuel, true},
                         {"trials", ShowTrials, true},
                         {"trial-round", ShowThirdRound, true},
                         {"trial-lost", ShowLostRound, true},
                         {"trial-won", ShowAllRounds, true},
                         {"trial-monster", ShowMonsterOfRound, true},
                         {"league", ShowCompanionLeague, true},
                         {"league-opponents", ShowOpponents, true},
                         {"league-party", ShowLeagueParty, true},
                         {"league-rewards", ShowLeagueRewards, true},
                         {"league-record", ShowLeagueRecord, true},
                         {"league-result", ShowLeagueResult, true}};

}  // namespace
