/*
 * Decides whether the running battle is won, lost or drawn, then winds it down and grades it. The
 * checks by time, by death and by team count all report to GameOver, which starts OnGameOver as a
 * task while isInBattle_ is set. That task stores the result and ends the battle as a
 * single-player, guild or other multiplayer game; a guild battle waits for the server's answer
 * first. GameEnd is the separate teardown, and DescribeOutcome reads the stored result and the
 * grade for a request.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/WaveManager.h"
#include "battle/movement/CharacterMovement.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/SoundObject.h"
#include "network/BattleData.h"
#include "network/NetworkManager.h"
#include "network/requests/GuildBattleRequests.h"
#include "protocol/Matches.h"
#include "tables/HuntTable.h"
#include "tables/Lookups.h"
#include "tables/Messages.h"
#include "tables/MonsterAssaultTable.h"

#include <algorithm>

// When a battle ends, how, and what becomes of those who took part.

using enum GameSlice::eGameResult;

namespace {

// Values of GameMode in the hunt rules; CheckIsGameOver decides nothing for other modes.
constexpr int kBaseDefense = 2, kBaseAttack = 3;

// Null counts as not down, so a battle without a ProtectionCharacter is not lost for lack of one.
bool IsDown(const Ref<Character>& character) {
  return character && (character->Battle->IsDeathState || character->Battle->IsMoribundState);
}

// The music steps back for it.
void PlayResult(GameSlice::eGameResult result) {
  constexpr float kMusicLeft = 0.15f, kSeconds = 5.5f, kFade = 0.4f;
  // A draw plays nothing and leaves the music as it is.
  if (!Global::SoundManager() || (result != GameResult_Win && result != GameResult_Lose)) return;
  Global::SoundManager()->Play(result == GameResult_Win ? Soundindex::Win : Soundindex::Lose);
  if (const Ref<BgmSound> music = BgmSound::Instance()) music->VolumeDown(kMusicLeft, kSeconds, kFade, kFade);
}

}  // namespace

// ---- Whether it is over

// The base must be taken in time, or held for so long.
void IngameManager::CheckIsGameOver() {
  const auto& rules = CurrentIngameSetting().MonterHuntGameType;
  if (!isInBattle_ || !rules) return;
  // A LimitTime of 0 or less means no limit. The comparison is strict: with a limit of 180, the
  // battle still runs at exactly 180.
  const bool isTimeUp = rules->LimitTime > 0 && BattleElapsedTime > rules->LimitTime;
  if (rules->GameMode == kBaseAttack && isTimeUp) GameOver(GameResult_Lose);
  if (rules->GameMode != kBaseDefense) return;
  // Tested before the time, so a base that falls in the frame in which time runs out is lost.
  if (IsDown(ProtectionCharacter)) {
    GameOver(GameResult_Lose);
  } else if (isTimeUp) {
    GameOver(GameResult_Win);
  }
}

// After each death. Victory counts before defeat.
void IngameManager::CheckIsGameOverByDeathOrMoribund() {
  if (!isInBattle_) return;
  if (!CurrentIngameSetting().IsMultiPlayerGame()) {
    const bool isBossDead = enemyBossCharacter_ && enemyBossCharacter_->Battle->IsDeathState;
    const bool isBossVoid = enemyBossCharacter_ && enemyBossCharacter_->Battle->IsVoidCharacter;
    // Only death counts here: a moribund enemy still holds up the victory.
    const auto isFighting = [](const Ref<Character>& enemy) { return enemy && !enemy->Battle->IsDeathState; };
    // An empty EnemySummons passes none_of, so without the IsLastWave test the pause between two
    // waves would count as a victory.
    const bool areAllDead = !IsTutorial && waveManager_->IsLastWave() && std::ranges::none_of(EnemySummons, isFighting);
    // Without a boss, all summons must be dead. With a void boss, both they and he must be. Any
    // other boss decides the battle alone, even while his summons still stand.
    const bool isWon = !enemyBossCharacter_ ? areAllDead
                       : isBossVoid         ? areAllDead && isBossDead
                                            : isBossDead && !IsTutorial;
    if (isWon) {
      GameOver(GameResult_Win);
    } else if (IsDown(PlayerCharacter)) {
      GameOver(GameResult_Lose);
    }
  }
  // Runs in multiplayer too, and takes a dead boss out of allCharacters_.
  UpdateAllCharacters();
}

// Until one side has nobody left.
void IngameManager::UpdateCompanionBattle() {
  const auto isAlive = [](const Ref<Character>& one) { return one && !one->Battle->IsDeathState; };
  const auto count = [&](bool ofBlueTeam) {
    return static_cast<int>(std::ranges::count_if(allCharacters_, [&](const Ref<Character>& one) {
      return isAlive(one) && (one->characterTeam == CharacterTeam::BlueTeam) == ofBlueTeam;
    }));
  };
  // Every team other than BlueTeam counts as red, and the moribund count as alive.
  const int blue = count(true), red = count(false);
  if (!isInBattle_ || (blue > 0 && red > 0)) return;
  if (const auto page = CurrentIngameSetting().IngameBattlePage) {
    // Takes the teams to be equal in size and the dead to be still listed: with 6 in the list and
    // 1 red alive, 6 / 2 - 1 gives 2 kills.
    page->SetBattleResultData("killCount", static_cast<int>(allCharacters_.size()) / 2 - red);
  }
  // At least one count is 0 here, so equal counts mean that nobody is left and the battle is
  // drawn.
  GameOver(blue > red ? GameResult_Win : red > blue ? GameResult_Lose : GameResult_Draw);
}

void IngameManager::OnPlayerDie() {
  if (!CurrentIngameSetting().Mode().hasRevival) return;
  Global::Screens().Open("Widgets/ResurrectionWidget", {});
}

// Only asks the server; no result is set here.
void IngameManager::RequestGiveup() {
  if (const auto room = Global::NetworkManager()->NetworkGameSessionProxy()) room->RequestGiveup();
}

// ---- The end

void IngameManager::GameOver(GameSlice::eGameResult result) {
  if (isInBattle_) StartTask(Setting(), OnGameOver(result));
}

Task IngameManager::OnGameOver(GameSlice::eGameResult result) {
  IngameSetting& setting = CurrentIngameSetting();
  waveManager_->ClearWave();
  Global::IsGameOver = true;
  Global::IsGameStart = false;
  // GameEnd takes the grey away again.
  if (result == GameResult_Lose && PlayerCamera) PlayerCamera->SetGrayScale(true);
  for (const Ref<Character>& character : Characters(allCharacters_)) character->OnGameOver();
  // Cleared before the first co_await, so while the task waits the checks return early and another
  // GameOver is ignored.
  isInBattle_ = false;
  setting.GameResult = result;
  PlayResult(result);

  // A multiplayer game without the network server version ends locally, like a single-player one.
  if (!setting.IsMultiPlayerGame() || !Global::GameManager()->Setting()->isNetworkServerVersion) {
    co_await OnGameOverProcessiongEnd(result);
    if (const auto page = setting.IngameBattlePage) page->SingleGameEnd();
  } else if (setting.IngameBattleType == IngameBattleType::GuildCompetition) {
    SettleGuildBattle(result);
  } else {
    co_await EndMultiPlayerGame(result);
  }
}

Task IngameManager::EndMultiPlayerGame(GameSlice::eGameResult result) {
  co_await OnGameOverProcessiongEnd(result);
  if (const auto page = CurrentIngameSetting().IngameBattlePage) page->MultiGameEnd();
}

// The guild hears of it before the player does, also of what the server refuses.
void IngameManager::SettleGuildBattle(GameSlice::eGameResult result) {
  constexpr int kCompetition = 10000;
  // The two values of the answer are not looked at; its arrival alone starts the ending.
  const auto received = [this, result](int, bool) { StartTask(Setting(), EndMultiPlayerGame(result)); };
  const auto leave = [] { Global::Screens().GoBack(); };
  Requests<GuildBattleRequests>().RequestGameEndGuildBattle(kCompetition, result, {this, received}, ShowFailure(leave));
}

// The fight stops: the losers die, the winners cheer, and the player sees it for a while.
Task IngameManager::OnGameOverProcessiongEnd(GameSlice::eGameResult result) {
  constexpr float kSlowness = 0.5f, kWinPoseTime = 3, kMultiPlayerGameWinPoseWaitTime = 6;
  const bool isMultiPlayerGame = CurrentIngameSetting().IsMultiPlayerGame();
  // Only a victory is slowed, to half speed for 3 seconds alone or 6 in multiplayer. The loop at
  // the end waits for as long as remainSlowTime_ is above 0.
  if (result == GameResult_Win) SlowTime(kSlowness, isMultiPlayerGame ? kMultiPlayerGameWinPoseWaitTime : kWinPoseTime);
  SetActiveCharacterAIs(false);
  SetActiveIngameControl(false);
  FinalizeCharactersForGameOver(result);
  LogBattleStatistics();
  if (PlayerCamera) PlayerCamera->OnGameOverViewMode(result);
  SetEnableTriggerAllSpawnPoints(false);
  if (PlayerController) PlayerController->OnGameOver();
  SetShowIngameUIs(false);
  CurrentIngameSetting().BackPageName.clear();
  // With no cut-scene and no slow motion to wait for, as after most defeats, a delay from the
  // table gives the player time to look.
  if (!IsPlayingCutscene() && remainSlowTime_ <= 0) {
    co_await Seconds(UIExtension::Table::GlobalWeight::Function::GetValue("IngameBattleResult_DelayTime", 1));
  } else {
    while (IsPlayingCutscene() || remainSlowTime_ > 0) co_await EndOfFrame();
  }
}

void IngameManager::FinalizeCharactersForGameOver(GameSlice::eGameResult result) {
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    if (!character) continue;
    CharacterBattle& fighter = *character->Battle;
    fighter.StopAllActions();
    character->Movement->StopMoving();
    character->FinalizeForGameOver();
    // After a draw everybody merely stops; nobody dies or cheers.
    if (result != GameResult_Win && result != GameResult_Lose) continue;
    // True when both sides agree: blue on a win, or another team on a loss, where false == false.
    const bool isWinner = (character->characterTeam == CharacterTeam::BlueTeam) == (result == GameResult_Win);
    if (!isWinner) {
      // Death checks that follow from this find isInBattle_ already false and cannot change the
      // result.
      fighter.Die();
    } else if (!IsDown(character)) {
      fighter.OnVictory();
    }
  }
}

// Leaves isInBattle_ and the result alone, since those belong to GameOver. What it resets are the
// lasting effects: the grey picture, the ripple and the slowed clock.
void IngameManager::GameEnd() {
  Global::IsGameStart = false;
  if (const auto page = CurrentIngameSetting().IngameBattlePage) page->HideWaitingForResponse();
  if (PlayerCamera) PlayerCamera->SetGrayScale(false);
  if (NetworkScene* const room = CurrentIngameSetting().NetworkScene) room->ClearScene();
  FinalizeCharacters();
  InitializeRippleEffect();
  SetTimeToNormalSpeed();
}

void IngameManager::FinalizeCharacters() {
  // Gathered from the members and not from allCharacters_, which leaves out a dead boss. Summons
  // and the ProtectionCharacter are not included.
  Characters all{enemyBossCharacter_};
  all.insert(all.end(), EnemyCompanions.begin(), EnemyCompanions.end());
  all.push_back(PlayerCharacter);
  all.insert(all.end(), AllyCompanions.begin(), AllyCompanions.end());
  for (const Ref<Character>& character : all) {
    if (character) character->FinalizeForIngame();
  }
}

// For the request that settles it, also when that is sent again.
void IngameManager::DescribeOutcome(BattleOutcome& outcome) {
  const IngameSetting& setting = CurrentIngameSetting();
  outcome.GameResult = setting.GameResult;
  // Graded from the battle as it stands at the time of the call, not at the moment it ended.
  outcome.ClearPoint = CalculateClearPoint();
  if (setting.tbl_InfiniteDungeon) outcome.InfiniteDungeon_ID = setting.tbl_InfiniteDungeon->InfiniteDungeon_ID;
  outcome.IsInvasion = setting.IsInvasion;
}

// The player has to sign in again.
void IngameManager::LoseBattle() {
  // GameOver comes first because it needs isInBattle_ and sets the result. Its task's waits do not
  // hold up GameEnd.
  GameOver(GameResult_Lose);
  GameEnd();
}

// ---- The grade, from 3 downwards: the first whose conditions all hold

int IngameManager::CalculateClearPoint() const {
  const auto& rules = CurrentIngameSetting().MonterHuntGameType;
  if (!Global::IsInGame() || !rules) return 0;
  int allies = 0, enemies = 0;
  for (const Ref<Character>& character : allCharacters_) {
    // The down count for neither side, and without a player nobody is counted.
    if (!character || !PlayerCharacter || IsDown(character)) continue;
    ++(character->characterTeam == PlayerCharacter->characterTeam ? allies : enemies);
  }
  // The casts keep the division from dropping the fraction. With nobody to protect, the health
  // condition sees full health.
  const float health = ProtectionCharacter ? static_cast<float>(ProtectionCharacter->Battle->HealthPoint()) /
                                                 static_cast<float>(ProtectionCharacter->Battle->MaxHealthPoint())
                                           : 1;
  // Index 0 holds the conditions for grade 3, index 2 those for grade 1. A negative value switches
  // a condition off, while 0 is a real limit: at most 0 enemies means that none may be left.
  const auto holds = [&](std::size_t i) {
    const auto isSet = [](auto condition) { return condition >= 0; };
    const float time = rules->ClearPointTime[i], leastHealth = rules->ClearPointProtectionCharacterHpRatio[i];
    const int leastAllies = rules->ClearPointRemainAlliesCount[i], mostEnemies = rules->ClearPointRemainEnemiesCount[i];
    return (!isSet(time) || BattleElapsedTime <= time) && (!isSet(leastHealth) || health >= leastHealth) &&
           (!isSet(leastAllies) || allies >= leastAllies) && (!isSet(mostEnemies) || enemies <= mostEnemies);
  };
  // If index 0 fails and index 1 holds, the loop stops at 2; if all three fail, it ends at 0.
  int grade = 3;
  while (grade > 0 && !holds(static_cast<std::size_t>(3 - grade))) --grade;
  // MinClearPoint lifts a low grade but never beyond 3: grade 1 with a minimum of 2 gives 2, and a
  // minimum of 5 gives 3.
  return std::max(grade, std::min(rules->MinClearPoint, 3));
}
