/*
 * Registers sample screens for the mine, the daily dungeons and the raid dens, with their results.
 * Enter opens a page through OpenAtServer and returns one part of it, so that a sample can go on
 * and open a floor or a den. Samples with more steps press the page's own buttons and wait for the
 * answer between them. The clock value today is shared, so a sample that changes it also sets it
 * again.
 */
#include "core/Global.h"
#include "network/BattleResultData.h"
#include "network/NetworkManager.h"
#include "protocol/Rewards.h"
#include "screens/dungeons/DailyDungeon.h"
#include "screens/dungeons/MineAttack.h"
#include "screens/raids/LowRaid.h"
#include "screens/raids/LowRaidRoomSettingPage.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"
#include "ui/data/DungeonData.h"

// Screens that speak with the game server: the stand-in plays it, with a character of some weeks.

namespace {

// Until the page is there, and the server has told it everything.
template <class T>
Ref<T> Enter(std::string page, const Value& data) {
  // Has to come first, as the search below starts from the page that is current afterwards.
  OpenAtServer(std::move(page), data);
  return Global::PageManager()->CurrentPage()->Host()->GetBelow<T>(Engine::Visit::All);
}

// Holds a row for the daily dungeon and one for the mine, so the same result serves both result
// pages.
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
  // The Saturday only has to last while the page opens. Afterwards the clock gets a fixed weekday,
  // not the value it had before.
  today = DateTime(2026, 12, 26, 1, 20);
  ShowDailyDungeons();
  today = DateTime(2026, 12, 23, 1, 20);
}
// Only the opening counts here, so the part that Enter returns is dropped.
void ShowDailyResult() { Enter<Page>("ElementResultPage", Won()); }
void ShowMineResult() { Enter<Page>("MineAttackResultPage", Won()); }
void ShowDens() { Enter<LowRaid>("DungeonPage", DungeonData{DungeonContents::LowRaid}); }
void ShowDen() { Enter<LowRaid>("DungeonPage", DungeonData{DungeonContents::LowRaid})->Open(1); }

// The owner has opened it, and others have come.
void ShowRoom() {
  ShowDen();
  PageManager& pages = *Global::PageManager();
  pages.CurrentPage()->Host()->GetBelow<LowRaidStageInfoWidget>()->_makeRoom_ButtonUIModule->OnClick();
  // Asks for the current page at each call, since pressing the button replaces it. While another
  // page is still current there is no room, which is why the first wait tests room() before using
  // it.
  const auto room = [&pages] { return CastTo<LowRaidRoomSettingPage>(pages.CurrentPage()); };
  WaitAtServer([&] { return room() && room()->_partyObject->IsActiveInScene(); });
  // Comes after the first wait, when the room is there to be made public.
  Global::NetworkManager()->GetNetworkGameSessionProxy<LowRaidSessionProxy>()->RequestRoomPublic();
  // A seat without a player has the UID 0. The wait ends when the third seat, index 2, is taken.
  WaitAtServer([&] { return room()->_lowRaidPartyElements[2]->GetUID() != 0; });
}
void ShowTreasure() {
  ShowDens();
  const auto result = std::make_shared<BattleResultData>();
  result->tbl_MonsterDen = TBL::MonsterAssaultTable::MonsterDen::Find(1);
  const auto reward = std::make_shared<GameSlice::RewardItem>();
  // The item is read from the den's own row, so the treasure fits den 1.
  reward->item_id = result->tbl_MonsterDen->Contribution_reward_Item;
  reward->item_count = 1;
  // The list is replaced by one fresh entry, which must be there before the next line fills it.
  result->rewardList = {std::make_shared<GameSlice::RewardListItem>()};
  result->rewardList[0]->reward_item_list = {reward};
  GoTo("LowRaidResultPage", result);
}

const AddSamples samples{{"mine", ShowMine, true},
                         {"mine-floor", ShowMineFloor, true},
                         {"daily", ShowDailyDungeons, true},
                         {"daily-dungeon", ShowDailyDungeon, true},
                         {"weekend", ShowWeekend, true},
                         {"daily-result", ShowDailyResult, true},
                         {"mine-result", ShowMineResult, true},
                         {"dens", ShowDens, true},
                         {"den", ShowDen, true},
                         {"den-room", ShowRoom, true},
                         {"den-treasure", ShowTreasure, true}};

}  // namespace
