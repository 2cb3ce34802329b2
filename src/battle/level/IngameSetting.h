#pragma once
#include "battle/Forward.h"
#include "battle/control/PlayerControlInfo.h"
#include "battle/level/BattleModes.h"
#include "battle/level/BattleWidgets.h"
#include "engine/Object.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace GameSlice {
enum class eGameResult : std::int32_t;
struct raidMonster;
}  // namespace GameSlice
namespace TBL {
namespace HuntTable {
struct MonsterHunt;
struct GameType;
struct FieldInfo;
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

template <class Row>
using RowHandle = std::shared_ptr<const Row>;

// Which battle it is. Screens describe it anew for each start.
struct BattleDescription {
  ::IngameBattleType IngameBattleType = ::IngameBattleType::None;
  const BattleMode& Mode() const { return ModeOf(IngameBattleType); }
  bool IsMultiPlayerGame() const { return Mode().players != BattleMode::One; }
  bool IsPvpMatchGame() const { return Mode().players == BattleMode::Rivals; }
  bool IsRaid() const { return Mode().players == BattleMode::Allied; }
  ChannelSlice::eMultiPlayType MultiPlayType() const { return Mode().room; }

  RowHandle<TBL::HuntTable::MonsterHunt> MonsterHuntItem;  // the stage of the campaign
  RowHandle<TBL::HuntTable::GameType> MonterHuntGameType;  // its rules; `StartBattle` finds them
  RowHandle<TBL::MonsterAssaultTable::DailyDungeon> tbl_DailyDungeon;
  RowHandle<TBL::MonsterAssaultTable::InfiniteDungeon> tbl_InfiniteDungeon;
  RowHandle<TBL::MonsterAssaultTable::MonsterDen> tbl_MonsterDen;
  RowHandle<TBL::ArenaChallengeTable::ArenaChallenge> tbl_ArenaChallenge;
  bool IsInvasion = false;
  int ArenaChallengeId = 0, ArenaChallengeRound = 0;
  std::int64_t CompanionBattleUID = 0;  // whose companions the player meets
  int WaveGroupID = 0;                  // 0 is that of the stage
  std::vector<std::shared_ptr<GameSlice::raidMonster>> MonsterInfoList;
  int BossMonsterID = 0;
  float BattleTimeLimit = 0;  // seconds; 0 is none
};

// The battle that is being started or fought, how it ended, and where its widgets are. There is one for the whole run:
// `CurrentIngameSetting()`. Pages after the battle don't read it: it is cleared when the battle's page is left.
struct IngameSetting : BattleDescription {
  int RainfallValue = 0;  // the weather of the stage's area; only 1 to 3 fix it
  int GuildRaidBossStartHp = 1000000;

  void ClearIngameSettingData();

  // Its end.
  GameSlice::eGameResult GameResult{};
  std::string BackPageName;

  // Its widgets, each there while it shows. Who leaves takes back only its own link.
  Ref<BattlePage> IngameBattlePage;
  Ref<Component> PausePanel;
  const Ref<BattleControl>& IngameControl() const { return ingameControl_; }
  void SetIngameControl(const Ref<BattleControl>& control);  // the player's character gets a controller that binds it
  Ref<::Crosshair> Crosshair;
  Ref<ReloadDisplay> ReloadUI;
  Ref<HpGauges> HpGuageManager;
  Ref<CharacterMarks> MinimapManager, CharacterIndicatorManager;
  Ref<WeakPointMarks> WeakPointMarkManager;
  Ref<TextEffects> TextEffectManager;
  Ref<ImageNumbers> ImageNumberManager;

  // The room's scene in a battle of several players.
  ::NetworkScene* NetworkScene = nullptr;

  int PlayIndex = 0;
  std::map<int, CameraControlInfo> CameraControlInfoMap;

  // The player's options.
  bool IsUsingAutoZoom = true;
  bool IsUsingPartsLockon = false;
  bool IsLockonOnlyFocusedTarget = false;
  bool NetworkAutoBattleMode = false;
  bool LocalAutoBattleMode() const;  // always off in the tutorial
  void SetLocalAutoBattleMode(bool isOn) { localAutoBattleMode_ = isOn; }
  void LoadAutoBattleMode();  // once
  void SaveAutoBattleMode();

 private:
  Ref<BattleControl> ingameControl_;
  bool localAutoBattleMode_ = false;
  bool hasLoadedAutoBattleMode_ = false;
};

IngameSetting& CurrentIngameSetting();

// Every battle begins here: describes it anew and goes to its page. Where the area has no field the player is told that
// it didn't work, and the answer is false.
bool StartBattle(BattleDescription description, int areaGroup);
