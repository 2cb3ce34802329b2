/*
 * Wins a stage by sending a start request and then an end request with a winning result. The
 * slider's value becomes the number of rounds, and a successful end calls Win again with one less,
 * so each round waits for the one before it. A request that isn't successful breaks this chain.
 */
#include "screens/campaign/MonsterHuntDebugUIModule.h"

#ifndef NDEBUG
#include "core/GameManager.h"
#include "engine/Math.h"
#include "network/BattleRequest.h"
#include "protocol/Matches.h"
#include "protocol/Stages.h"
#include "ui/UIManager.h"

using namespace GameSlice::GameServer;

ComponentParts MonsterHuntDebugUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(MonsterHuntDebugUIModule, _testWinButton, _testWinSlider);
  static constexpr NamedOperation operations[] = {OPERATION(MonsterHuntDebugUIModule, TestWin)};
  return {fields, operations};
}

void MonsterHuntDebugUIModule::SetInfo(const TBL::HuntTable::MonsterHunt::Handle& stage) {
  constexpr float kMostWins = 10;
  const bool isDeveloping = Global::GameManager()->Setting()->buildConfig == BuildConfig::DEBUG;
  if (!isDeveloping || !stage) OnExitModule();
  stage_ = stage;
  SetActive(_testWinButton, isDeveloping);
  SetActive(_testWinSlider, isDeveloping);
  if (_testWinSlider) _testWinSlider->SetBounds(1, kMostWins);
  OnEnterModule();
}

void MonsterHuntDebugUIModule::TestWin() {
  // The build configuration is asked again at the click, not only when the panel is filled.
  const bool isDeveloping = Global::GameManager()->Setting()->buildConfig == BuildConfig::DEBUG;
  if (isDeveloping && stage_ && _testWinSlider) Win(ToWhole<int>(_testWinSlider->value));
}

void MonsterHuntDebugUIModule::Win(int times) {
  // This ends the chain: a count of 3 leads to calls with 3, 2, 1 and 0, and the last one returns.
  // The stage is read anew in each round, so a stage set in between is used from the next round
  // on.
  if (times < 1 || !stage_) return;
  const RequestFailed fail = ShowFailure();
  const Callback<bool> next{this, [this, times](bool isDone) {
                              if (isDone) Win(times - 1);
                            }};
  const Callback<bool> end{this, [next, fail](bool isStarted) {
                             if (!isStarted) return;
                             // The game is looked up only after the start has succeeded, since the
                             // end request has to name the game that is running now.
                             const std::string game = GameOf(&Database::game::GameTables::m_t_single_game);
                             Ask<SingleGameEnd>({{}, game, GameSlice::eGameResult::GameResult_Win, 3, TimingSample()},
                                                next, fail);
                           }};
  Ask<SingleGameStart>({{}, stage_->HuntGroup, TimingSample()}, end, fail);
}
#endif
