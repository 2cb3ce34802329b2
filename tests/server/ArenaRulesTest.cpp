/*
 * Checks the rules of three contests: the challenge of five rounds, the companion battles with
 * tickets and honour, and the ranking of duels. A test sends requests with Ask, compares the codes
 * that come back and reads the player's tables, which the rules have changed. The requests build
 * on one another: a battle has to be started before its end is accepted. The fixtures send a first
 * request themselves, so that the records are filled when a test begins.
 */
#include "protocol/Arena.h"
#include "protocol/Battles.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Matches.h"
#include "protocol/Player.h"
#include "tests/server/RuleTest.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using enum GameSlice::eErrorCode;
using enum GameSlice::eGameResult;

namespace {

class ChallengeRulesTest : public RuleTest {
 protected:
  ChallengeRulesTest() {
    player.GiveExperience(1'000'000);
    Ask<ArenaGameChallengeInfo>({});
  }
  t_arena_challenge& Run() { return *tables->m_t_arena_challenge; }
  GameSlice::eErrorCode Begin(int round, int challenge = 108) {
    const auto start = std::make_shared<GameSlice::ArenaChallengeStartInfo>();
    start->challenge_id = challenge;
    start->round = round;
    return Ask<ArenaGameChallengeStart>({{}, start, nullptr});
  }
  // An empty game stands for the id that the run holds now; other text is sent as it is, to try a
  // wrong one. The first companion reports half the character's health, so 0.6 sends 0.3 for it.
  GameSlice::eErrorCode End(bool isWon, float health = 1, std::string game = "") {
    const auto end = std::make_shared<GameSlice::ArenaChallengeEndInfo>();
    end->game_aoid = game.empty() ? Run().game_aoid : game;
    end->result = isWon;
    end->character_hp = health;
    const auto companion = std::make_shared<GameSlice::UseCompanionHPInfo>();
    companion->id = Run().companion_info[0]->character_id;
    companion->hp = health / 2;
    end->companion_list.Items().push_back(companion);
    return Ask<ArenaGameChallengeEnd>({{}, end, nullptr});
  }
};

TEST_F(ChallengeRulesTest, FiveRoundsAreFoughtWithTheWoundsOfThoseBefore) {
  const std::int64_t gold = tables->m_t_player->gold;
  for (int round = 0; round < 5; ++round) {
    // The round after the one that is due is refused. Rounds count from 0, so in the last pass
    // this asks for round 5, which doesn't exist.
    EXPECT_EQ(Begin(round + 1), GAME_ARENA_CHALLENGE_EMPTY);
    EXPECT_EQ(Begin(round), SUCCESS);
    // A wrong id must leave the battle open, or the right one on the next line would fail too.
    EXPECT_EQ(End(true, 0.6f, "another one"), GAME_SINGLE_GAME_END_NO_AUTH);
    EXPECT_EQ(End(true, 0.6f), SUCCESS);
  }
  EXPECT_EQ(tables->m_t_player->gold, gold + 100 + 200 + 300 + 400 + 500);
  // The health is what the last battle reported, not a product of all five, which would be about
  // 0.08.
  EXPECT_EQ(Run().character_hp, 0.6f);
  EXPECT_EQ(Run().companion_info[0]->hp, 0.3f);
  EXPECT_EQ(Begin(5), GAME_ARENA_CHALLENGE_EMPTY);
  // Asking for the info after the fifth round clears the finished run and gives the first
  // companion its full health back.
  Ask<ArenaGameChallengeInfo>({});
  EXPECT_TRUE(Run().round.empty());
  EXPECT_EQ(Run().companion_info[0]->hp, 1);
}

TEST_F(ChallengeRulesTest, EachRunTakesAnEntryAndMoreOfThemCostPearls) {
  for (const bool isWon : {false, true, true}) {
    const auto entries = [this] { return tables->m_t_count_check_List[0]->count; };
    EXPECT_EQ(Begin(0), SUCCESS);
    const int used = entries();
    Ask<ArenaGameChallengeInfo>({});  // the battle never began
    // The entry comes back and the next start takes it again, so a pass costs one entry and three
    // passes use up all three.
    EXPECT_EQ(entries(), used - 1);
    EXPECT_EQ(Begin(0), SUCCESS);
    EXPECT_EQ(End(isWon), SUCCESS);
    Ask<ArenaGameChallengeInfo>({{}, true});
  }
  EXPECT_EQ(Begin(0), GAME_ARENA_CHALLENGE_NO_ENTRY_LIMIT);
  tables->m_t_player->cash = tables->m_t_player->bonus_cash = 0;
  EXPECT_EQ(Ask<ArenaGameChallengeEntryReset>({}), GAME_CASH_SHORTAGE);
  tables->m_t_player->cash = 100;
  EXPECT_EQ(Ask<ArenaGameChallengeEntryReset>({}), SUCCESS);
  EXPECT_EQ(Ask<ArenaGameChallengeEntryReset>({}), GAME_ARENA_CHALLENGE_NO_ENTRY_RESET);
  EXPECT_EQ(Begin(0), SUCCESS);
}

class LeagueRulesTest : public RuleTest {
 protected:
  LeagueRulesTest() { Ask<CompanionBattleUserCheck>({}); }
  t_companion_battle& League() { return *tables->m_t_companion_battle; }
};

TEST_F(LeagueRulesTest, ABattleTakesATicketAndBringsHonourWhichBringsRewards) {
  ASSERT_EQ(League().battle_user_list.size(), 5u);
  EXPECT_EQ(Ask<CompanionBattleReward>({{}, 1}), GAME_COMPANION_BATTLE_HONOR_SHORTAGE);
  for (int i = 0; i < 5; ++i) {
    const std::int64_t opponent = League().battle_user_list[i]->uid;
    EXPECT_EQ(Ask<CompanionBattleStart>({{}, opponent}), SUCCESS);
    EXPECT_EQ(Ask<CompanionBattleEnd>({{}, i == 0 ? GameResult_Lose : GameResult_Win, 3}), SUCCESS);
    EXPECT_EQ(Ask<CompanionBattleEnd>({{}, GameResult_Win, 3}), GAME_SINGLE_GAME_END_NO_AUTH);
    // In the last pass the tickets are used up as well, yet the code names the opponent: that
    // check comes first.
    EXPECT_EQ(Ask<CompanionBattleStart>({{}, opponent}), GAME_COMPANION_BATTLE_USER_ALREADY);
  }
  EXPECT_EQ(std::tuple(League().win, League().lose, League().ticket), std::tuple(4, 1, 0));
  EXPECT_EQ(League().battle_log_list.size(), 5u);
  // New opponents are needed here, since the old ones would be refused as already fought before
  // the tickets are looked at.
  Ask<CompanionBattleUserRefresh>({});
  EXPECT_EQ(Ask<CompanionBattleStart>({{}, League().battle_user_list[0]->uid}), GAME_COMPANION_BATTLE_NO_TICKET);
  EXPECT_EQ(Ask<CompanionBattleReward>({{}, 1}), SUCCESS);
  EXPECT_EQ(Ask<CompanionBattleReward>({{}, 1}), GAME_COMPANION_BATTLE_REWARD_ALREADY);
}

TEST_F(LeagueRulesTest, APartyIsFullAndHasALeader) {
  player.AddCompanion(101);
  const List<int> before = League().selected_character_ids;
  const int first = before[0], second = before[1];
  EXPECT_EQ(Ask<CompanionBattleGroup>({{}, first, {first, second, second}}), GAME_COMPANION_CHARACTER_ALREADY);
  EXPECT_EQ(Ask<CompanionBattleGroup>({{}, first, {first, second}}), GAME_COMPANION_HUNT_GROUP_SELECTED_COUNT_SHORTAGE);
  EXPECT_EQ(Ask<CompanionBattleGroup>({{}, before[2], {first, second, 101}}), GAME_COMPANION_NO_CHARACTER);
  EXPECT_EQ(Ask<CompanionBattleGroup>({{}, first, {first, second, 101}}), SUCCESS);
  EXPECT_EQ(League().selected_character_ids[2], 101);
}

TEST_F(LeagueRulesTest, AnotherDayBringsTicketsAndAnotherWeekAMail) {
  Ask<CompanionBattleStart>({{}, League().battle_user_list[0]->uid});
  Ask<CompanionBattleEnd>({{}, GameResult_Win, 3});
  const auto mails = [&] { return tables->m_t_mail_box_List.size(); };
  const std::size_t before = mails();
  for (const auto& [day, expected] : {std::pair(24, before), {28, before + 1}, {29, before + 1}}) {  // 28: a Monday
    Player later(data, random, *tables, DateTime(2026, 12, day, 12));
    const CompanionBattleUserCheck::In in{};
    CompanionBattleUserCheck::Out out{};
    // Run directly, because it has to act on the later player, whose clock stands at noon of that
    // day, and not on the fixture's own.
    std::ranges::find(AllRules(), &CompanionBattleUserCheck::info, &Rule::operation)->run(later, &in, &out);
    EXPECT_EQ(mails(), expected) << day;
    EXPECT_EQ(std::pair(League().ticket, League().honor), std::pair(5, 0));
    // Without this the 5 tickets of the next day could be those left from this one.
    League().ticket = 0;
  }
}

TEST_F(LeagueRulesTest, TheDuelsRankingHasThePlayerInHisLeague) {
  // The score is set by hand; the info request works out league and rank from it, 1500 giving
  // league 3.
  tables->m_t_arena_dual_match->score = 1500;
  Ask<ArenaDualMatchInfo>({});
  EXPECT_EQ(tables->m_t_arena_dual_match->league, 3);
  EXPECT_GT(tables->m_t_arena_dual_match->rank, 1);
}

}  // namespace
