/*
 * Sets up a button by the entries left today, and starts a daily dungeon once the server agrees.
 * The caller joins the two by passing a `start` that calls `StartDailyDungeon`.
 */
#include "screens/dungeons/DailyStart.h"

#include "battle/level/IngameSetting.h"
#include "core/Global.h"
#include "network/DailyDungeonRequests.h"
#include "protocol/ContentTypes.h"
#include "ui/DailyEntries.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

void SetDailyStartButton(const Ref<ButtonUIModule>& button, const Ref<Text>& limitText, Callback<> start) {
  constexpr int kNoneLeft = 11000189;
  if (!button) return;
  const DailyEntries entries =
      DailyEntries::Get("DailyDungeon_EntryCount", GameSlice::eContentType::CONTENT_MONSTER_ASSAULT_DAILY_DUNGEON);
  const char* const format = entries.max > 0 ? "{0:n0}/{1:n0}" : "<color=red>{0:n0}</color>/{1:n0}";
  // Written before the button may be locked, so the count is also shown when nothing is left.
  SetText(limitText, StringUtil::Format(format, entries.left, entries.max));
  if (entries.left < 1) return button->Lock(UIExtension::TextExtension::GetMessageText(kNoneLeft));
  button->SetButtonAction(true, std::move(start));
}

void StartDailyDungeon(Component* asking, const TBL::MonsterAssaultTable::DailyDungeon::Handle& dungeon) {
  if (!dungeon) return;
  // Holds its own handle, because the answer comes after this function has returned and the
  // caller's reference may be gone.
  const auto begin = [dungeon](bool isStarted) {
    // A refused start leaves the player where they are.
    if (!isStarted) return;
    BattleDescription battle;
    battle.IngameBattleType = IngameBattleType::DailyDungeon;
    battle.tbl_DailyDungeon = dungeon;
    battle.WaveGroupID = dungeon->WaveGroupID;
    StartBattle(battle, dungeon->Area_ID);
  };
  Requests<DailyDungeonRequests>().RequestMonsterAssaultDailyStartDungeon(dungeon->DailyDungeon_ID, {asking, begin},
                                                                          Global::UIManager()->ShowFailure());
}
