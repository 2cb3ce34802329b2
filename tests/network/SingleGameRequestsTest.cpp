#include "network/BattleResultData.h"
#include "protocol/GameServer.h"
#include "protocol/Matches.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "rpc/encoding/Exceptions.h"
#include "tables/AiMonsterInfoTable.h"
#include "tables/HuntTable.h"
#include "tables/TableText.h"
#include "tests/network/RequestTable.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using GameSlice::eGameResult;
namespace Ai = TBL::AiMonsterInfoTable;

namespace {

using SentAi = std::shared_ptr<GameSlice::waveMonsterAi>;

// AI rows with these ids, a phase 3 and a pattern 4.
SentAi AiOf(std::vector<int> ids) {
  // The three kinds of row go into one buffer in a fixed order, AI, phase, pattern. The counts set
  // below say how many there are of each: for the ids 1 and 2 they are 2, 1 and 1.
  ByteWriter rows;
  for (const int id : ids) {
    Ai::AiInfo row;
    row.Ai_ID = id;
    WriteRow(Ai::file.rowClasses[0], rows, &row);
  }
  Ai::BattlePhaseInfo phase;
  phase.BattlePhase_ID = 3;
  WriteRow(Ai::file.rowClasses[1], rows, &phase);
  Ai::PhasePatternInfo pattern;
  pattern.PhasePattern_ID = 4;
  WriteRow(Ai::file.rowClasses[2], rows, &pattern);
  const auto sent = std::make_shared<GameSlice::waveMonsterAi>();
  sent->ai_count = static_cast<int>(ids.size());
  sent->battle_count = sent->pattern_count = 1;
  sent->data = Bzip2::Compress(rows.Bytes());
  return sent;
}

// "1 2 | 3 | 4"
std::string Shown(const MonsterAi& ai) {
  // Only the first group puts the space after its ids, so three empty lists give "| |".
  std::string text;
  for (const auto& row : ai.ListMobAiInfo) text += fmt::format("{} ", row->Ai_ID);
  text += "|";
  for (const auto& row : ai.ListMobBattlePhaseInfo) text += fmt::format(" {}", row->BattlePhase_ID);
  text += " |";
  for (const auto& row : ai.ListMobPhasePatternInfo) text += fmt::format(" {}", row->PhasePattern_ID);
  return text;
}

class SingleGameRequestsTest : public RequestTableTest {
 protected:
  SingleGameRequestsTest() {
    // The one stage that exists: group 7, whose wave group is 70. Tests use 8 for a stage that is
    // not there, and 70 turns up again where the AI is asked for separately.
    ReadTableFile(
        TBL::HuntTable::file,
        PackTableText(TBL::HuntTable::file, R"({"MonsterHunt": [{"HuntGroup": 7, "WaveGroupID": 70}]})", "eng"));
    stage = TBL::HuntTable::MonsterHunt::Find(7);
    // Reads the member when it is called, not now, so a test can change the outcome while a
    // request is under way.
    requests->DescribeOutcome = {root, [this](BattleOutcome& outcome) { outcome = battle; }};
  }

  Hear hear() { return {root, heard}; }

  TBL::HuntTable::MonsterHunt::Handle stage;
  // Unless a test changes it, a battle is a win with 2 clear points, which an end sends as
  // "GameResult_Win 2".
  BattleOutcome battle{.GameResult = eGameResult::GameResult_Win, .ClearPoint = 2};
};

}  // namespace

TEST_F(SingleGameRequestsTest, EachAsksForWhatItIsNamedAfter) {
  Check({
      {[this](auto& network, auto hear) { network.RequestSingleGameStart(stage, hear, hear); },
       "SingleGameStart 7",
       "true",
       "false",
       {{Code::GAME_GOLD_SHORTAGE, "GAME_GOLD_SHORTAGE, no failure"}}},
      {[](auto& network, auto hear) {
         OpenGame(&GameTables::m_t_single_game, "game");
         network.RequestSingleGameEnd(60, std::make_shared<BattleResultData>(), hear, hear);
       },
       R"(SingleGameEnd "game" GameResult_Win 2)", "SUCCESS, true", "FAILURE, false"},
      {[](auto& network, auto hear) { network.RequestMonsterAiAsync(7, hear, hear); }, "RequestMonsterAi 7", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequestSingleGameMoppingUpTicket(7, 3, hear, hear); },
       "SingleGameMoppingUpTicket 7 3", "true, ...", "false, ..."},
      {[](auto& network, auto hear) { network.RequestSingleGameEntryTicketReset(7, hear, hear); },
       "SingleGameEntryTicketReset 7", "true", "false"},
      {[](auto& network, auto hear) { network.RequestSingleGameStageReward(3, hear, hear); }, "SingleGameStageReward 3",
       "true, 3", "false, 3"},
      {[](auto& network, auto hear) { network.RequestHuntMissionRefresh(hear, hear); }, "HuntMissionRefresh", "true",
       "false"},
  });
}

TEST_F(SingleGameRequestsTest, NothingIsAskedForAStageThatDoesNotExist) {
  requests->RequestSingleGameStart(nullptr, hear(), hear());
  requests->RequestSingleGameMoppingUpTicket(8, 3, hear(), hear());
  requests->RequestSingleGameEntryTicketReset(8, hear(), hear());
  // Three requests but a single line: the other two are dropped without a word to the caller. The
  // line is not the ticket request's, whose answers have a second part.
  EXPECT_EQ(heard, Lines{"false"});
  EXPECT_FALSE(network->IsNotworkProcessing());
}

TEST_F(SingleGameRequestsTest, AnEndWithoutAGameFails) {
  Global::DataManager()->InitGameDataTables();
  // The end is refused on the client's side, as the empty list of calls shows, yet the caller
  // still hears a failure.
  Global::DataManager()->GameDataTable()->m_t_single_game = nullptr;
  requests->RequestSingleGameEnd(60, std::make_shared<BattleResultData>(), hear(), hear());
  Wait();
  EXPECT_EQ(heard, Lines{"FAILURE, no failure"});
  EXPECT_TRUE(server.TakeCalls().empty());
}

// The server asks for it again: by then the state has another game, and the first reply's rewards have been taken.
TEST_F(SingleGameRequestsTest, AnEndThatIsSentAgainTellsThePresentGame) {
  Global::DataManager()->InitGameDataTables();
  OpenGame(&GameTables::m_t_single_game, "old");
  // For "old" the reply asks for a reload and brings "new" as the open game. The client has to
  // take over these tables before it sends again, or it would tell "old" once more and never reach
  // the success.
  server.On<SingleGameEnd>([](const auto& in) {
    auto out = StandInServer::Success<SingleGameEnd>();
    if (in.game_aoid == "old") out.ret = Code::GAME_DATA_RELOAD;
    out.game_tables = std::make_shared<Database::game::GameTables>();
    out.game_tables->m_t_single_game = std::make_shared<Database::game::t_single_game>();
    out.game_tables->m_t_single_game->eflag = InternalBase::eDirtyFlag::CHANGE;
    out.game_tables->m_t_single_game->game_aoid = "new";
    // Sends the clear point back as a drop, so that the drops record what each call told.
    out.drop_list = {in.clear_point};
    out.reward_gold = in.game_result == eGameResult::GameResult_Win ? 100 : 50;
    out.out_score = 9;
    return out;
  });
  const auto result = std::make_shared<BattleResultData>();
  requests->RequestSingleGameEnd(60, result, hear(), hear());
  // Changed after the request was made but before the answer is waited for, to show which values
  // are taken anew.
  battle = {.GameResult = eGameResult::GameResult_Lose, .ClearPoint = 0};
  Wait();
  EXPECT_EQ(heard, Lines{"SUCCESS, true"});
  // Two replies, two drops: they add up, and both calls told the 2 clear points of the moment of
  // the request, not the later 0.
  EXPECT_EQ(std::vector(result->dropitemids.begin(), result->dropitemids.end()), (std::vector{2, 2}));
  // A loss is worth 50, so the last call told the changed result. Gold is not added up like the
  // drops, as two replies would then give at least 100.
  EXPECT_EQ(result->resultGold, 50);
  EXPECT_EQ(result->huntRankScore, 9);
}

TEST_F(SingleGameRequestsTest, TicketsTellTheStateBeforeThem) {
  Global::DataManager()->InitGameDataTables();
  Global::DataManager()->GameDataTable()->nick_name = "Before";
  server.On<SingleGameMoppingUpTicket>([](const auto&) {
    auto out = StandInServer::Success<SingleGameMoppingUpTicket>();
    out.game_tables = std::make_shared<Database::game::GameTables>();
    out.game_tables->nick_name = "After";
    out.drop_list = {std::make_shared<GameSlice::TicketRewardItem>(), std::make_shared<GameSlice::TicketRewardItem>()};
    out.reward_gold = 20;
    return out;
  });
  std::shared_ptr<BattleResultData> result;
  // The caller passes no result object here; it is handed one with the answer.
  requests->RequestSingleGameMoppingUpTicket(7, 2, {root, [&](bool, const auto& told) { result = told; }}, hear());
  Wait();
  ASSERT_TRUE(result);
  EXPECT_EQ(result->Tbl_MonsterHunt, stage);
  // The reply replaces the player's state, so the earlier tables must be kept before it is
  // applied. Otherwise both names would be "After".
  EXPECT_EQ(result->before_GameTables->nick_name, "Before");
  EXPECT_EQ(Global::DataManager()->GameDataTable()->nick_name, "After");
  EXPECT_EQ(result->rewardItemInfo.size(), 2u);
  EXPECT_EQ(result->resultGold, 20);
}

// From the start of a battle to that of the next one.
TEST_F(SingleGameRequestsTest, MonstersHaveTheirAiFromTheStartToTheEnd) {
  Global::DataManager()->InitGameDataTables();
  SentAi sent = AiOf({1, 2});
  // The argument serves only to name the operation. The handler holds sent by reference, so
  // assigning it later changes what the server replies from then on.
  const auto send = [&]<class Op>(Op) {
    server.On<Op>([&](const auto&) {
      auto out = StandInServer::Success<Op>();
      out.out_waveMonsterAi = sent;
      return out;
    });
  };
  send(SingleGameStart());
  send(RequestMonsterAi());
  // One line with the outcome of the start and the AI held afterwards, which need not have come
  // from this start.
  const auto start = [&] {
    heard.clear();
    requests->RequestSingleGameStart(stage, hear(), hear());
    Wait();
    return heard.at(0) + ": " + Shown(*requests);
  };
  EXPECT_EQ(start(), "true: 1 2 | 3 | 4");
  sent = AiOf({5});
  requests->RequestMonsterAiAsync(7, hear(), hear());
  Wait();
  // Asking separately adds to what is there, even a phase and a pattern that are already held; a
  // start replaces everything, as the next line shows.
  EXPECT_EQ(Shown(*requests), "1 2 5 | 3 3 | 4 4");
  EXPECT_EQ(start(), "true: 5 | 3 | 4");

  sent = AiOf({6});
  // Three bytes that are no bzip2 stream. Here, and with no AI or a negative count below, the
  // server's success becomes a failure for the caller, and the rows of the last good start stay.
  sent->data = {1, 2, 3};
  EXPECT_EQ(start(), "SUCCESS, no failure: 5 | 3 | 4");
  sent = nullptr;
  EXPECT_EQ(start(), "SUCCESS, no failure: 5 | 3 | 4");
  sent = AiOf({6});
  sent->battle_count = -1;
  EXPECT_EQ(start(), "SUCCESS, no failure: 5 | 3 | 4");
  sent = AiOf({6});
  // Far more than the data holds. Reading stops at the end of the rows, and the start still counts
  // as good with its one pattern.
  sent->pattern_count = 1'000'000'000;
  EXPECT_EQ(start(), "true: 6 | 3 | 4");

  requests->RequestHuntMissionRefresh(hear(), hear());
  requests->RequestSingleGameEnd(60, std::make_shared<BattleResultData>(), hear(), hear());  // dropped
  // Looked at before Wait: the end clears the AI as soon as it is called, even though the refresh
  // is still under way and the end itself is not sent.
  EXPECT_EQ(Shown(*requests), "| |");
  Wait();
}

// He would pay twice.
TEST_F(SingleGameRequestsTest, WhoeverHearsNoAnswerToAStartFightsTheBattleThatIsOpen) {
  Global::DataManager()->InitGameDataTables();
  network->HasLoginCharacter = true;
  server.On<SingleGameStart>([](const auto&) -> SingleGameStart::Out { throw Rpc::UnknownException(); });
  // Uses the group asked for as the AI's id, so a 70 in the result shows that the stage's wave
  // group was sent.
  server.On<RequestMonsterAi>([](const auto& in) {
    auto out = StandInServer::Success<RequestMonsterAi>();
    out.out_waveMonsterAi = AiOf({in.hunt_group});
    return out;
  });
  // Both rounds bring the game "one". In the first it is new to the client, so the unanswered
  // start must have gone through and counts as true. In the second the client knows it already, so
  // no battle was opened and the answer is false; the AI of the first round stays.
  for (const auto& [game, outcome] : {std::pair("one", "true: 70 | 3 | 4"), {"one", "false: 70 | 3 | 4"}}) {
    // The reply to this call is what tells the client which game is open after the start has
    // failed.
    server.On<AlarmItemRemove>([game](const auto&) {
      auto out = StandInServer::Success<AlarmItemRemove>();
      out.game_tables = std::make_shared<Database::game::GameTables>();
      out.game_tables->m_t_single_game = std::make_shared<Database::game::t_single_game>();
      out.game_tables->m_t_single_game->eflag = InternalBase::eDirtyFlag::CHANGE;
      out.game_tables->m_t_single_game->game_aoid = game;
      return out;
    });
    heard.clear();
    requests->RequestSingleGameStart(stage, hear(), hear());
    Wait();
    EXPECT_EQ(heard.at(0) + ": " + Shown(*requests), outcome);
  }
}
