/*
 * Registers sample screens that lie over a battle: results, revival, a cutscene and the pause
 * menu. Most samples fill a BattleResultData or the current battle settings, then hand a widget's
 * name and data to OpenInBattle. The settings are global and outlive a sample, so each value a
 * screen depends on is written before it opens. What can only be done inside the battle goes along
 * as a callback.
 */
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/BattleResultData.h"
#include "protocol/Characters.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "protocol/Stages.h"
#include "screens/battle/control/PausePanel.h"
#include "screens/battle/scenes/CutSceneWidget.h"
#include "tables/ArenaChallengeTable.h"
#include "tables/HuntTable.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

namespace {

using namespace Database::game;

// Makes the result and also writes the hunt and its game type into the global settings. Callers
// use it as an argument or call it earlier, so the settings are in place before OpenInBattle
// starts. Hunt 10101 must be in the table, as its GameType_ID is read at once.
std::shared_ptr<BattleResultData> Ended(IngameBattleType type, bool isWin) {
  const auto result = std::make_shared<BattleResultData>();
  result->BattleType = type;
  result->GameResult = isWin ? GameSlice::eGameResult::GameResult_Win : GameSlice::eGameResult::GameResult_Lose;
  result->BattleElapsedTime = 83.4f;
  result->Tbl_MonsterHunt = TBL::HuntTable::MonsterHunt::Find(10101);
  CurrentIngameSetting().MonsterHuntItem = result->Tbl_MonsterHunt;
  CurrentIngameSetting().MonterHuntGameType = TBL::HuntTable::GameType::Find(result->Tbl_MonsterHunt->GameType_ID);
  return result;
}
constexpr const char* kResult = "Widgets/IngameSingleResultWidget";
void ShowWin() { OpenInBattle(kResult, Ended(IngameBattleType::SingleNormal, true)); }
void ShowLoss() { OpenInBattle(kResult, Ended(IngameBattleType::SingleNormal, false)); }
void ShowDungeonWin() { OpenInBattle(kResult, Ended(IngameBattleType::DailyDungeon, true)); }

void ShowRoundWon() {
  CurrentIngameSetting().tbl_ArenaChallenge = TBL::ArenaChallengeTable::ArenaChallenge::All().front();
  CurrentIngameSetting().ArenaChallengeRound = 1;
  OpenInBattle("Widgets/IngameMonsterChallengeResultWidget", Ended(IngameBattleType::ArenaChellange_1st, true));
}

void ShowRaidWon() {
  const auto result = Ended(IngameBattleType::LowRaid, true);
  const char* const names[] = {"Marisol", "Wren", "Aldous the Patient", "Ott"};
  for (int i = 0; i < 4; ++i) {
    // Both references stay good while the lists grow, since they refer to the shared objects and
    // not to the list slots.
    auto& player = *result->MatchedPalyers.Items().emplace_back(std::make_shared<GameSlice::DisplayGameTables>());
    auto& tally =
        *result->raid_battle_result_list.Items().emplace_back(std::make_shared<GameSlice::RaidBattleResultInfo>());
    // The same uid, 1 to 4, ties each player to his tally.
    player.uid = tally.uid = i + 1;
    player.name = names[i];
    player.m_t_character = std::make_shared<t_character>();
    player.m_t_character->character_id = i + 1;
    tally.is_mvp = i == 1;
    // Gives 4000, 8000, 20000 and 40000, so the best player, Wren, isn't the one with the most
    // damage. Ott heals most and Marisol takes the most blows.
    tally.attack_damage = 4'000.f * static_cast<float>(i * i + 1);
    tally.heal = i == 3 ? 9'000 : 600;
    tally.receive_damage = i == 0 ? 7'000 : 1'500;
  }
  OpenInBattle("Widgets/LowRaidInGameResultWidget", result);
}

void ShowRevival() {
  CurrentIngameSetting().IngameBattleType = IngameBattleType::LowRaid;
  OpenInBattle("Widgets/ResurrectionWidget", {});
  // An empty row is enough here; none of its fields is set.
  Global::DataManager()->GameDataTable()->m_t_monster_den = std::make_shared<t_monster_den>();
}

void ShowCutscene() {
  // Passed as a callback, because Level::IngameManager() can still be unset before the battle
  // scene is loaded.
  const auto play = [] { Level::IngameManager()->PlayingCutsceneCount = 1; };
  OpenInBattle("Widgets/CutSceneWidget", CutsceneUIData{1007, 12}, {Global::PageManager(), play});
}

void ShowPause() {
  // No widget is named for this screen, so the callback builds the panel itself from a short text
  // template and then opens its menu.
  const auto pause = [] {
    Level::IngameManager()->SetShowIngameUIs(true);
    MakePanel("Page: stack\n  PausePanel fill")->GetBelow<PausePanel>()->OnPauseMenu();
  };
  OpenInBattle(nullptr, {}, {Global::PageManager(), pause});
}
void ShowGiveUp() {
  // The same pause menu, but with the battle type set to a raid before it opens.
  CurrentIngameSetting().IngameBattleType = IngameBattleType::LowRaid;
  ShowPause();
}

const AddSamples samples{
    {"battle-won", ShowWin, true},     {"battle-lost", ShowLoss, true}, {"dungeon-won", ShowDungeonWin, true},
    {"round-won", ShowRoundWon, true}, {"raid-won", ShowRaidWon, true}, {"revival", ShowRevival, true},
    {"cutscene", ShowCutscene, true},  {"pause", ShowPause, true},      {"give-up", ShowGiveUp, true}};

}  // namespace
