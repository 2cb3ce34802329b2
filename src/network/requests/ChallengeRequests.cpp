/*
 * Turns calls about the arena challenge into operations of the game server and leads their answers
 * back to the caller. Most calls go straight to Ask; a start goes through AskForBattle. What can't
 * be sent is settled here: a start with bad arguments is refused through `received`, while an end
 * without a game, and the calls that have no operation, finish in `exception`.
 */
#include "network/requests/ChallengeRequests.h"

#include "network/BattleRequest.h"
#include "protocol/Arena.h"
#include "tables/ArenaChallengeTable.h"

using namespace GameSlice::GameServer;
using TBL::ArenaChallengeTable::ArenaChallenge;

void ChallengeRequests::RequestArenaGameChallengeInfoAsync(Callback<bool> received, RequestFailed exception) {
  Ask<ArenaGameChallengeInfo>({{}, false}, received, exception);
}

// The same operation as the info request; only the flag differs, true here to give up and false
// there to ask.
void ChallengeRequests::RequestArenaGameChallengeGiveUp(Callback<bool> received, RequestFailed exception) {
  Ask<ArenaGameChallengeInfo>({{}, true}, received, exception);
}

void ChallengeRequests::RequestArenaGameChallengeEntryResetAsync(Callback<bool> received, RequestFailed exception) {
  Ask<ArenaGameChallengeEntryReset>({}, received, exception);
}

void ChallengeRequests::RequestArenaGameChallengeCompanionGroupAsync(const List<int>& companionIDList,
                                                                     Callback<bool> received, RequestFailed exception) {
  std::vector<int> companions(companionIDList.begin(), companionIDList.end());
  // Empty places are closed up and the order is kept: 12, 0, 7 is sent as 12, 7.
  std::erase_if(companions, [](int id) { return id <= 0; });
  Ask<ArenaGameChallengeCompanionGroup>({{}, companions}, received, exception);
}

void ChallengeRequests::RequestArenaGameChallengeStartAsync(const ArenaChallenge::Handle& challengeRecord,
                                                            int currentRound, List<int> companionIDList,
                                                            const List<int>&, Callback<bool, int> received,
                                                            RequestFailed exception) {
  // The round indexes MonsterGroupID below, so with 5 groups only rounds 0 to 4 pass. Empty places
  // count towards the three companions, since ids of 0 aren't removed here. A refusal calls
  // `received` before this method returns.
  if (!challengeRecord || currentRound < 0 || currentRound >= std::ssize(challengeRecord->MonsterGroupID) ||
      companionIDList.size() > 3) {
    return received(false, 0);
  }
  const auto start = std::make_shared<GameSlice::ArenaChallengeStartInfo>();
  start->challenge_id = challengeRecord->MonsterChallenge_ID;
  start->round = currentRound;
  start->monster_group_id = challengeRecord->MonsterGroupID[static_cast<std::size_t>(currentRound)];
  start->companion_ids = companionIDList;
  AskForBattle<ArenaGameChallengeStart>(
      {{}, start, TimingSample()},
      [=](bool isDone, const auto& out) { received(isDone, isDone ? out.out_wave_group_id : 0); }, exception);
}

void ChallengeRequests::RequestArenaGameChallengeEndAsync(
    bool game_result, int challenge_id, int round, float playerHPRate,
    List<std::shared_ptr<GameSlice::UseCompanionHPInfo>> companionHPRateList,
    Callback<GameSlice::eErrorCode, bool> received, RequestFailed exception) {
  // Comes before the check of the game, so it happens even when no end can be sent.
  Requests<SingleGameRequests>().ClearMonsterAi();
  const std::string game = GameOf(&Database::game::GameTables::m_t_arena_challenge);
  // The server needs the id of the running game; without one nothing can be ended, and the caller
  // hears it through `exception`, not `received`.
  if (game.empty()) return AskNothing("ArenaGameChallengeEndAsync", exception);
  const auto end = std::make_shared<GameSlice::ArenaChallengeEndInfo>();
  end->game_aoid = game;
  end->challenge_id = challenge_id;
  end->round = round;
  end->result = game_result;
  end->character_hp = playerHPRate;
  end->companion_list = companionHPRateList;
  Ask<ArenaGameChallengeEnd>({{}, end, TimingSample()}, WithCode(received), exception);
}

// Never calls `received`: the request ends in `exception`, whatever the arguments are.
void ChallengeRequests::RequestArenaGameStart(int, Callback<int, bool>, RequestFailed exception) {
  AskNothing("ArenaGameStartAsync", exception);
}

void ChallengeRequests::RequestArenaGameEnd(std::string, int, int, bool, Callback<const std::string&, int, bool, bool>,
                                            RequestFailed exception) {
  AskNothing("ArenaGameEndAsync", exception);
}
