/*
 * Tests the campaign's side modes against a played game with a server: explorations by companions,
 * hunt missions and the ranking, along with the small calculations behind them. Enter opens the
 * campaign page in one mode and waits until the server has answered and the page can be touched.
 * From there the tests tap through the widgets and compare the player's state before and after,
 * since the server's answers change that state.
 */
#include "base/Numbers.h"
#include "battle/stats/CombatPower.h"
#include "network/requests/SingleGameRequests.h"
#include "player/DataExtension.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Stages.h"
#include "rpc/encoding/Exceptions.h"
#include "screens/campaign/CampaignExplorationWidget.h"
#include "screens/campaign/CampaignPage.h"
#include "screens/campaign/CampaignRankWidget.h"
#include "screens/campaign/CampaignRequestWidget.h"
#include "screens/campaign/ExpeditionPartySettingWidget.h"
#include "tests/screens/PlayedScreenTest.h"

namespace {

class CampaignModesTest : public PlayedScreenTest {
 protected:
  // Settling alone isn't enough: the page may still wait for an answer, and after that its overlay
  // needs the 0.6 seconds of these frames before taps get through.
  void Enter(const CampaignData& data) {
    Pages().TransitionWithData("CampaignPage", data);
    Settle();
    WaitForServer();
    for (int frame = 0; frame < 30; ++frame) world.RunFrame(0.02);  // the overlay fades
  }
};

TEST_F(CampaignModesTest, CompanionsExploreAndAreCalledBack) {
  Enter({HuntType::Exploration, CampaignData::kNone, 1});
  const auto section = OnPage<CampaignExplorationWidget>();
  ASSERT_TRUE(section && section->IsOpen());
  const auto panel = section->_campaignExplorationSettingWidget;
  // An empty party is turned down with a toast, before any companion has been sent out.
  Tap(panel->_explorationStartButtonUIModule);
  EXPECT_EQ(Toast(), "Choose at least one companion.");

  Tap(panel->_partyEditButtonUIModule);
  Settle(30);
  const auto editor = Pages().GetWidget<ExpeditionPartySettingWidget>("Widgets/ExpeditionPartySettingWidget");
  ASSERT_TRUE(editor);
  Tap(editor->_autoSelectButtonUIModule);
  Tap(editor->_selectCompleteButtonUIModule);
  Settle(30);
  TapAndWait(panel->_explorationStartButtonUIModule);
  ASSERT_EQ(State().m_t_companion_local_mission_List.size(), 1u);
  const auto mission = State().m_t_companion_local_mission_List[0];
  EXPECT_EQ(mission->selected_character_ids.size(), 2u);
  int power = 0;
  for (const int id : mission->selected_character_ids) {
    power += DataExtension::GetCombatPower(DataExtension::Function::GetCompanionData(State(), id));
  }
  // The mission's power has to reach the sum over the chosen companions as the client works it
  // out.
  EXPECT_GE(mission->companion_power, power);  // or rewards that were promised don't come
  EXPECT_FALSE(panel->_explorationStartButtonUIModule->Host()->IsActiveSelf());

  // Cash and bonus cash are added up, so the check holds whichever of the two pays for the return.
  const std::int64_t cash = State().m_t_player->cash + State().m_t_player->bonus_cash;
  TapAndWait(panel->_explorationSummonButtonUIModule);
  EXPECT_EQ(State().m_t_player->cash + State().m_t_player->bonus_cash, cash - 6);  // for half an hour
  EXPECT_TRUE(State().m_t_companion_local_mission_List.empty());
  EXPECT_TRUE(Pages().IsOpen("Widgets/RewardCompleteWidget"));
}

TEST_F(CampaignModesTest, ATouchAsksAgainForARankingWhoseAnswerWasLost) {
  using GameSlice::GameServer::SingleGameRankInfo;
  Enter({HuntType::Normal});
  const Ref<ButtonUIModule> tab = CastTo<CampaignPage>(Pages().CurrentPage())->_rankButtonUIModule;
  // The call ends in an error instead of an answer. The tab must not remember it as done or still
  // under way, or the second tap would do nothing.
  game.On<SingleGameRankInfo>([](const auto&) -> SingleGameRankInfo::Out { throw Rpc::UnknownException(); });
  TapAndWait(tab);
  EXPECT_FALSE(Pages().IsOpen("Widgets/CampaignRankWidget"));
  // Takes the place of the failing handler for the same call.
  game.On<SingleGameRankInfo>([](const auto&) { return StandInServer::Success<SingleGameRankInfo>(); });
  TapAndWait(tab);
  EXPECT_TRUE(Pages().IsOpen("Widgets/CampaignRankWidget"));
}

TEST_F(CampaignModesTest, AHuntMissionIsWonAndPaid) {
  Enter({HuntType::Request});
  const auto section = OnPage<CampaignRequestWidget>();
  Tap(section->_campaignMissionList->Host()->GetBelow<CampaignMissionListElement>()->_buttonUIModule);
  const auto panel = section->_campaignStageInfoWidget;
  // Kept before the panel is switched to another stage. The battle has to begin with the stage
  // that was asked for, not with the one the panel shows when the answer arrives.
  const auto asked = panel->GetStage();
  Tap(panel->_campaignStartButtonUIModule);
  panel->Set(TBL::HuntTable::MonsterHunt::Find(20205));  // before the server answers
  WaitForServer();
  Settle();
  ASSERT_EQ(battles, 1);
  EXPECT_EQ(CurrentIngameSetting().IngameBattleType, IngameBattleType::HuntMission);
  EXPECT_EQ(CurrentIngameSetting().MonsterHuntItem, asked);

  const auto result = WinBattle();
  // Noted before the end of the battle is reported, because the answer to that adds the gold.
  const std::int64_t gold = State().m_t_player->gold;
  Requests<SingleGameRequests>().RequestSingleGameEnd(60, result, {}, {});
  WaitForServer();
  ASSERT_EQ(result->huntMissionList.size(), 1u);
  const auto mission = TBL::HuntMissionTable::HuntMission::Find(result->huntMissionList[0]);
  // Two payments arrive together: the gold of the battle itself and the reward of the mission it
  // completed.
  EXPECT_EQ(State().m_t_player->gold, gold + result->resultGold + mission->Reward_gold);
  EXPECT_EQ(State().m_t_hunt_mission->complete_count, 1);
  Pages().TransitionWithData("CampaignResultSettlePage", result);
  Settle(40);
  const auto notice = Pages().GetWidget<RewardCompleteWidget>("Widgets/RewardCompleteWidget");
  ASSERT_TRUE(notice && notice->IsActive);
  EXPECT_EQ(notice->_notifyMessage->text, "Hunt mission complete!");
  // Here only the mission's reward is listed, without the battle's gold. The "n0" format groups
  // thousands and has no decimals, so 1500 would read 1,500.
  EXPECT_EQ(notice->_rewardUIModule->Elements()[0]->ItemCounttext->text,
            Numbers::Format(std::int64_t{mission->Reward_gold}, "n0"));
}

TEST_F(CampaignModesTest, TheRankingKnowsThePlayer) {
  // This mode opens the ranking widget without a tap.
  Enter({HuntType::Rank});
  Settle(30);
  const auto ranking = Pages().GetWidget<CampaignRankWidget>("Widgets/CampaignRankWidget");
  ASSERT_TRUE(ranking);
  // Only the beginning is compared, since the place itself depends on the other players in the
  // list.
  EXPECT_EQ(ranking->_myRatingText->text.substr(0, 5), "Rank ");
  EXPECT_GT(ranking->_rankListUI->Count(), 10);
  Tap(ranking->ButtonList[0]._buttonUIModule);
  Settle(30);
  EXPECT_TRUE(Pages().IsOpen("Widgets/CampaignRankRewardWidget"));
}

TEST_F(CampaignModesTest, FiguresOfTheRankingAndOfExplorations) {
  // Rates are cut to one decimal and not rounded: 3.47 gives 3.4 and 15.97 gives 15.9. A zero
  // decimal is dropped, so 2.05 reads 2, and anything under 0.1 is raised to 0.1.
  constexpr std::pair<float, const char*> rates[] = {{0.04f, "0.1"}, {0.1f, "0.1"},  {2, "2"},
                                                     {2.05f, "2"},   {3.47f, "3.4"}, {15.97f, "15.9"}};
  for (const auto& [rate, text] : rates) EXPECT_EQ(ChangeRatingRateToString(rate), text);

  const DateTime monday(2026, 12, 21, 20, 0), wednesday(2026, 12, 23, 20, 0);
  EXPECT_EQ(LastCheckTime(121030, monday), DateTime(2026, 12, 21, 10, 30));
  EXPECT_EQ(LastCheckTime(121030, wednesday), DateTime(2026, 12, 19, 10, 30));
  // The last four digits are the hour and minute, so 1030 is 10:30. 1099 would be minute 99, which
  // is no time, and the result is empty instead of a wrong date.
  EXPECT_EQ(LastCheckTime(121099, monday), std::nullopt);

  // At 1 cash for 60 seconds, 30 seconds are 0.5 and cost nothing, 31 are just over a half and
  // cost 1, 90 are 1.5 and cost 2, and 150 are 2.5 and also cost 2.
  constexpr std::pair<int, int> prices[] = {{30, 0}, {31, 1}, {90, 2}, {150, 2}};  // seconds, cash: halves to even
  for (const auto& [left, price] : prices) EXPECT_EQ(PriceOfReturn(TimeSpan::Seconds(left), 60, 1), price) << left;
}

}  // namespace
