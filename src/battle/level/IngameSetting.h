#pragma once
#include "battle/Forward.h"
#include "battle/level/BattleWidgets.h"
#include "engine/Object.h"

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace ChannelSlice {
enum class eMultiPlayType : std::int32_t;
}
namespace GameSlice {
enum class eGameResult : std::int32_t;
struct raidMonster;
}  // namespace GameSlice
namespace TBL {
namespace HuntTable {
struct MonsterHunt;
struct GameType;
}  // namespace HuntTable
namespace MonsterAssaultTable {
struct DailyDungeon;
struct InfiniteDungeon;
struct MonsterDen;
}  // namespace MonsterAssaultTable
namespace ArenaChallengeTable {
struct ArenaChallenge;
}
}  // namespace TBL

enum class IngameBattleType : std::int32_t {
  None = 0,
  SingleNormal = 1,
  SingleHard = 2,
  HuntMission = 3,
  ArenaChellange_1st = 4,
  ArenaChellange_2nd = 5,
  ArenaChellange_3th = 6,
  ArenaDualMatch = 7,
  ArenaTeamMatch = 8,
  GuildCompetition = 9,
  InfinityDungeon = 10,
  DailyDungeon = 11,
  LowRaid = 12,
  GuildAdvancedRaid = 13,
  GuildGeneralRaid = 14,
  Tutorial = 15,
  CompanionBattle = 16
};

// Which battle it is, how it ended, and where its widgets are. Screens fill it in before they go to the battle; there
// is one for the whole run: `CurrentIngameSetting()`.
struct IngameSetting {
  // The battle. `ClearIngameSettingData` forgets all of this but the dens, the rules and the boss's health.
  ::IngameBattleType IngameBattleType = ::IngameBattleType::None;
  bool IsMultiPlayerGame = false;
  bool IsPvpMatchGame = false;
  int RainfallValue = 0;  // the weather of the stage's area; only 1 to 3 fix it
  ChannelSlice::eMultiPlayType MultiPlayType{};
  const TBL::HuntTable::GameType* MonterHuntGameType = nullptr;
  int GuildRaidBossStartHp = 1000000;
  const TBL::MonsterAssaultTable::DailyDungeon* tbl_DailyDungeon = nullptr;
  const TBL::MonsterAssaultTable::InfiniteDungeon* tbl_InfiniteDungeon = nullptr;
  const TBL::MonsterAssaultTable::MonsterDen* tbl_MonsterDen = nullptr;
  bool IsInvasion = false;
  int ArenaChallengeId = 0;
  const TBL::ArenaChallengeTable::ArenaChallenge* tbl_ArenaChallenge = nullptr;
  int ArenaChallengeRound = 0;
  int WaveGroupID = 0;
  std::vector<std::shared_ptr<GameSlice::raidMonster>> MonsterInfoList;
  int BossMonsterID = 0;
  float BattleTimeLimit = 0;  // seconds; 0 is none

  const TBL::HuntTable::MonsterHunt* MonsterHuntItem() const { return monsterHuntItem_; }
  void SetMonsterHuntItem(const TBL::HuntTable::MonsterHunt* stage);  // with its rules
  bool IsRaid() const;
  void ClearIngameSettingData();

  // Its end.
  GameSlice::eGameResult GameResult{};
  std::string BackPageName;

  // Its widgets, each there while it shows.
  Ref<BattlePage> IngameBattlePage;
  Ref<Component> PausePanel;
  Ref<BattleControl> IngameControl() const { return ingameControl_; }
  void SetIngameControl(const Ref<BattleControl>& control);
  void UpdateIngameControl();  // the player's character gets the controller that suits it
  Ref<::Crosshair> Crosshair;
  Ref<ReloadDisplay> ReloadUI;
  Ref<HpGauges> HpGuageManager;
  Ref<CharacterMarks> MinimapManager, CharacterIndicatorManager;
  Ref<WeakPointMarks> WeakPointMarkManager;
  Ref<TextEffects> TextEffectManager;

  // The room's scene in a battle of several players.
  ::NetworkScene* NetworkScene = nullptr;

  // The player's options.
  bool IsUsingAutoZoom = true;
  bool IsUsingPartsLockon = false;
  bool IsLockonOnlyFocusedTarget = false;
  bool LocalAutoBattleMode = false;
  bool NetworkAutoBattleMode = false;
  void LoadAutoBattleMode(bool isRunningTutorial);
  void SaveAutoBattleMode(bool isRunningTutorial);

 private:
  const TBL::HuntTable::MonsterHunt* monsterHuntItem_ = nullptr;
  Ref<BattleControl> ingameControl_;
  bool hasLoadedAutoBattleMode_ = false;
};

IngameSetting& CurrentIngameSetting();
