/*
 * Holds the entry checks and the battle starts of the daily dungeons and the mine. A button is
 * locked or given its action by the entries left; the action then asks the server, and the battle
 * is described and begun in the answer. A refusal in that answer goes to `refused`, while a failed
 * request goes to `ShowFailure()`.
 */
#include "screens/dungeons/DungeonStart.h"

#include "battle/level/IngameSetting.h"
#include "core/Global.h"
#include "network/requests/DailyDungeonRequests.h"
#include "network/requests/MineAttackRequests.h"
#include "protocol/ContentTypes.h"
#include "screens/dungeons/MineFloors.h"
#include "ui/DailyEntries.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using enum GameSlice::eContentType;

// Expects a button that isn't null: both callers test that first.
static void SetStartButton(const Ref<ButtonUIModule>& button, const DailyEntries& entries, Callback<> start) {
  constexpr int kNoneLeft = 11000189;
  if (entries.left < 1) return button->Lock(UIExtension::TextExtension::GetMessageText(kNoneLeft));
  button->SetButtonAction(true, std::move(start));
}

void SetDailyStartButton(const Ref<ButtonUIModule>& button, const Ref<Text>& limitText, Callback<> start) {
  if (!button) return;
  const DailyEntries entries = DailyEntries::Get("DailyDungeon_EntryCount", CONTENT_MONSTER_ASSAULT_DAILY_DUNGEON);
  const char* const format = entries.max > 0 ? "{0:n0}/{1:n0}" : "<color=red>{0:n0}</color>/{1:n0}";
  SetText(limitText, StringUtil::Format(format, entries.left, entries.max));
  SetStartButton(button, entries, std::move(start));
}

void SetMineStartButton(const Ref<ButtonUIModule>& button, Callback<> start) {
  if (!button) return;
  SetStartButton(button, DailyEntries::Get("MineRaid_EntryCount", CONTENT_MONSTER_ASSAULT_INFINITE_DUNGEON),
                 std::move(start));
}

void StartDailyDungeon(Component* asking, const TBL::MonsterAssaultTable::DailyDungeon::Handle& dungeon,
                       Callback<> refused) {
  if (!dungeon) return;
  // Keeps copies of the handle and of `refused`, as both are used when the answer comes and the
  // arguments are gone.
  const auto begin = [dungeon, refused = std::move(refused)](bool isStarted) {
    if (!isStarted) return refused();
    BattleDescription battle;
    battle.IngameBattleType = IngameBattleType::DailyDungeon;
    battle.tbl_DailyDungeon = dungeon;
    battle.WaveGroupID = dungeon->WaveGroupID;
    StartBattle(battle, dungeon->Area_ID);
  };
  Requests<DailyDungeonRequests>().RequestMonsterAssaultDailyStartDungeon(dungeon->DailyDungeon_ID, {asking, begin},
                                                                          ShowFailure());
}

void StartMineFloor(Component* asking, const MineFloors::Floor::Handle& floor, bool isInvasion, Callback<> refused) {
  if (!floor) return;
  // The first value of the answer isn't needed here; the second decides.
  const auto begin = [floor, refused = std::move(refused)](int, bool isStarted) {
    if (!isStarted) return refused();
    BattleDescription battle;
    battle.IngameBattleType = IngameBattleType::InfinityDungeon;
    battle.tbl_InfiniteDungeon = floor;
    // Looked up in the answer and not before the request, so the battle follows the newest state
    // of the mine, even where it differs from the `isInvasion` that was asked for.
    const auto invader = MineFloors().MonsterOf(*floor);  // as the server has just told
    battle.IsInvasion = invader != nullptr;
    // An invader brings its own waves in place of the floor's.
    battle.WaveGroupID = invader ? invader->WaveGroupID : floor->WaveGroupID;
    StartBattle(battle, floor->Area_ID);
  };
  Requests<MineAttackRequests>().MonsterAssaultMineAttackStart(floor->InfiniteDungeon_ID, isInvasion, {asking, begin},
                                                               ShowFailure());
}
