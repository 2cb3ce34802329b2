/*
 * Plays the daily dungeon and the mine by touches on the dungeon page, and checks the texts,
 * toasts, gold and battle settings that follow. A won battle isn't fought: WinBattle supplies the
 * result, the test sends the request that ends the dungeon, and then opens the result page with
 * that result. game.On replaces an answer of the server where one has to be lost. The test of
 * blocked floors touches no screen and works on tables of its own.
 */
#include "network/requests/DailyDungeonRequests.h"
#include "network/requests/MineAttackRequests.h"
#include "player/ContentsManager.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Stages.h"
#include "rpc/encoding/Exceptions.h"
#include "screens/dungeons/DailyDungeon.h"
#include "screens/dungeons/DungeonPage.h"
#include "screens/dungeons/DungeonStart.h"
#include "screens/dungeons/ElementResultPage.h"
#include "screens/dungeons/MineAttack.h"
#include "screens/dungeons/MineAttackResultPage.h"
#include "server/ComeFar.h"
#include "tests/screens/PlayedScreenTest.h"

namespace {

class DungeonsTest : public PlayedScreenTest {
 protected:
  // The page can be touched when this returns: its transition has settled, the server has been
  // waited for, and 30 frames of 0.02 have gone by.
  void Enter(DungeonContents contents) {
    Pages().TransitionWithData("DungeonPage", DungeonData(contents));
    Settle();
    WaitForServer();
    for (int frame = 0; frame < 30; ++frame) world.RunFrame(0.02);  // the overlay fades
  }
};

TEST_F(DungeonsTest, ADailyDungeonIsChosenWonAndEnteredAgain) {
  Enter(DungeonContents::Daily);
  const auto page = CastTo<DungeonPage>(Pages().CurrentPage());
  ASSERT_TRUE(page);
  // The page shows the number of entries left, the result page further down what is left of the
  // total: "3" here, "2/3" after the win.
  EXPECT_EQ(page->_daily_ButtonUIModule->_limitText->text, "3");
  const auto daily = OnPage<DailyDungeon>();
  // Searched from the parent of the row the page refers to, so this is the first row found in the
  // list and needn't be the one in the field.
  const auto entry = daily->DailyDungeonElement->Host()->Parent()->GetBelow<DailyDungeonElement>();
  Tap(entry->_buttonUIModule);
  ASSERT_TRUE(daily->IsOpen());
  // Going back closes the stage window but leaves the list, so the same entry can be touched
  // again.
  Pages().OnBackButtonAction();
  EXPECT_FALSE(daily->IsOpen());
  Tap(entry->_buttonUIModule);
  TapAndWait(daily->_dailyStageInfoWidget->_startButtonUIModule);
  const IngameSetting& battle = CurrentIngameSetting();
  EXPECT_EQ(battle.IngameBattleType, IngameBattleType::DailyDungeon);
  ASSERT_TRUE(battle.tbl_DailyDungeon);
  EXPECT_EQ(battles, 1);

  const auto result = WinBattle();
  // Read after WinBattle and right before the request, so that the difference is what the end of
  // the dungeon pays.
  const std::int64_t gold = State().m_t_player->gold;
  Requests<DailyDungeonRequests>().RequestMonsterAssaultDailyEndDungeon(battle.tbl_DailyDungeon->DailyDungeon_ID,
                                                                        GameSlice::eGameResult::GameResult_Win, {}, {});
  WaitForServer();
  EXPECT_EQ(State().m_t_player->gold, gold + battle.tbl_DailyDungeon->DailyReward_Gold);
  Pages().TransitionWithData("ElementResultPage", result);
  Settle(40);
  const auto results = CastTo<ElementResultPage>(Pages().CurrentPage());
  ASSERT_TRUE(results);
  EXPECT_EQ(results->_limitText->text, "2/3");
  // A retry has to start a second battle; the result page stays in hand, and its other button
  // leads back to the list.
  TapAndWait(results->_retry_ButtonUIModule);
  EXPECT_EQ(battles, 2);
  TapAndWait(results->_confirm_ButtonUIModule);
  EXPECT_TRUE(OnPage<DailyDungeon>()->IsActive);
}

TEST_F(DungeonsTest, LockedContentsSayWhy) {
  // Set before the page opens, so that the mine is already judged by this level when it is asked
  // for.
  State().m_t_character->level = 6;
  Enter(DungeonContents::MineAttack);
  const auto page = CastTo<DungeonPage>(Pages().CurrentPage());
  EXPECT_FALSE(page->_mineAttack->IsActive);
  Tap(page->_mineAttack_ButtonUIModule);
  EXPECT_EQ(Toast(), ContentsManager::LockText(1007));
  Tap(page->_daily_ButtonUIModule);
  const auto daily = OnPage<DailyDungeon>();
  ASSERT_TRUE(daily->IsActive);
  // The page of daily dungeons opens at this level; it is the single dungeon that refuses, and
  // names its day.
  Tap(daily->ButtonList[0]._buttonUIModule);
  EXPECT_EQ(Toast(), "Open on Monday.");
}

TEST_F(DungeonsTest, AWonFloorOfTheMineOpensTheNext) {
  // The list is searched anew at each call, as its rows may have changed since. SeqNumber counts
  // from 0, and the index has to be one the list holds.
  const auto floor = [](int index) {
    const auto floors = OnPage<MineAttack>()->_mineAttackList->Host()->GetAllBelow<MineAttackElement>();
    return *std::ranges::find_if(floors, [=](const auto& each) { return each->SeqNumber == index; });
  };
  Enter(DungeonContents::MineAttack);
  Tap(floor(1)->_buttonUIModule);
  EXPECT_EQ(Toast(), "Clear the stage before this one first.");
  Tap(floor(0)->_buttonUIModule);
  TapAndWait(OnPage<MineAttack>()->_mineAttackStageInfoWidget->_startButtonUIModule);
  ASSERT_EQ(battles, 1);

  const auto result = WinBattle();
  const std::int64_t gold = State().m_t_player->gold;
  Requests<MineAttackRequests>().MonsterAssaultMineAttackEnd(true, {}, {});
  WaitForServer();
  EXPECT_EQ(State().m_t_player->gold, gold + result->tbl_InfiniteDungeon->Cleare_Reward_Gold);
  Pages().TransitionWithData("MineAttackResultPage", result);
  Settle(40);
  // Confirming leads back to the mine, which needs frames and the server before its rows show the
  // cleared floor.
  TapAndWait(CastTo<MineAttackResultPage>(Pages().CurrentPage())->_confirm_ButtonUIModule);
  Settle(40);
  WaitForServer();
  Tap(floor(0)->_buttonUIModule);
  EXPECT_EQ(Toast(), "You have already cleared this floor.");
  Tap(floor(1)->_buttonUIModule);
  EXPECT_TRUE(OnPage<MineAttack>()->IsOpen());
}

TEST_F(DungeonsTest, ATouchAsksAgainForAMineWhoseAnswerWasLost) {
  using GameSlice::GameServer::MonsterAssaultMineAttackInfo;
  // Has to be in place before the page opens, since it is the entry that asks. The working answer
  // below replaces it before the touch.
  game.On<MonsterAssaultMineAttackInfo>(
      [](const auto&) -> MonsterAssaultMineAttackInfo::Out { throw Rpc::UnknownException(); });
  Enter(DungeonContents::MineAttack);
  game.On<MonsterAssaultMineAttackInfo>(
      [](const auto&) { return StandInServer::Success<MonsterAssaultMineAttackInfo>(); });
  TapAndWait(CastTo<DungeonPage>(Pages().CurrentPage())->_mineAttack_ButtonUIModule);
  EXPECT_TRUE(OnPage<MineAttack>()->_mineAttackList->Host()->GetBelow<MineAttackElement>());
}

class InvadedMineTest : public PlayedScreenTest {
 protected:
  // The invaded floor that the test looks for comes with the ComeFar account.
  InvadedMineTest() : PlayedScreenTest({}, ComeFar) {}
};

TEST_F(InvadedMineTest, AnInvadedFloorIsFoughtAgainstWhoeverHasCome) {
  Pages().TransitionWithData("DungeonPage", DungeonData(DungeonContents::MineAttack));
  Settle(40);
  WaitForServer();
  // Without tables of its own, MineFloors reads the signed-in player's. The floor is dereferenced
  // next, so one has to be invaded.
  const auto floor = MineFloors::Floor::Find(MineFloors().FirstInvadedFloor());
  const auto invader = MineFloors().MonsterOf(*floor);
  ASSERT_TRUE(invader);
  StartMineFloor(Pages().CurrentPage().Get(), floor, true, {});
  WaitForServer();
  Settle();
  EXPECT_TRUE(CurrentIngameSetting().IsInvasion);
  // The flag alone wouldn't do: the enemies have to come from the invader's wave group too.
  EXPECT_EQ(CurrentIngameSetting().WaveGroupID, invader->WaveGroupID);
}

TEST_F(DungeonsTest, InvasionsBlockTheFloorsBehindThem) {
  using State = MineFloors::State;
  using Floor = MineFloors::Floor;
  Database::game::GameTables player;
  player.m_t_infinite_dungeon = std::make_shared<Database::game::t_infinite_dungeon>();
  player.m_t_infinite_dungeon->clear_dungeon_id = 9;
  // The higher floor comes first, so the result may not depend on the order of the invasions.
  for (const int floor : {8, 5}) {
    const auto invasion = std::make_shared<Database::game::t_invation_info>();
    invasion->dungeon_id = floor;
    player.m_t_infinite_dungeon->invation_info.Items().push_back(invasion);
  }
  const MineFloors mine(player);
  // Entry 0 is floor 1. With 9 floors cleared, 1 to 4 stay cleared, 5 and 8 are invaded, 6, 7 and
  // 9 lie behind an invasion, and 10 is open. Floors above 10 are locked and never reach the
  // array.
  constexpr State expected[] = {State::Cleared, State::Cleared, State::Cleared, State::Cleared, State::Invaded,
                                State::Blocked, State::Blocked, State::Invaded, State::Blocked, State::Open};
  for (const Floor& floor : Floor::Rows()) {
    EXPECT_EQ(mine.StateOf(floor),
              floor.InfiniteDungeon_ID > 10 ? State::Locked : expected[floor.InfiniteDungeon_ID - 1])
        << floor.InfiniteDungeon_ID;
  }
  // Floors 1 to 9 bring 3150 in all. From the lowest invasion, floor 5, upwards 2250 of it is held
  // back, the invaded floors' own gold included.
  EXPECT_EQ(mine.GoldOfToday().total, 150 + 200 + 250 + 300 + 350 + 400 + 450 + 500 + 550);
  EXPECT_EQ(mine.GoldOfToday().blocked, 350 + 400 + 450 + 500 + 550);
}

}  // namespace
