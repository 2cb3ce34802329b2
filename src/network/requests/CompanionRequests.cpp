/*
 * Turns calls about companions into game server requests: the arguments go into a message, `Ask`
 * sends it, and the outcome comes back through `received` or `exception`. Where the caller must
 * know what an answer belongs to, a lambda adds the ids to the result. Finishing a mission takes
 * more: the drops are gathered over several tries in a list that two lambdas share, and are handed
 * over with the final answer.
 */
#include "network/requests/CompanionRequests.h"

#include "network/Request.h"

using namespace GameSlice::GameServer;

void CompanionRequests::RequestCompanionSummon(int summon_companion_character_id, Callback<bool> received,
                                               RequestFailed exception) {
  // The empty braces stand for what the message holds ahead of its own values. Those follow by
  // position, so their order must match the message's fields.
  Ask<CompanionSummon>({{}, summon_companion_character_id}, received, exception);
}

void CompanionRequests::RequestCompanionUpGrade(int character_id, Callback<int, bool> received,
                                                RequestFailed exception) {
  // The answer is a bare bool, so the id is captured by copy and handed back with it.
  Ask<CompanionUpGrade>({{}, character_id}, [=](bool isDone) { received(character_id, isDone); }, exception);
}

void CompanionRequests::RequestCompanionEvolutionGrade(int character_id, Callback<bool> received,
                                                       RequestFailed exception) {
  Ask<CompanionEvolutionGrade>({{}, character_id}, received, exception);
}

void CompanionRequests::RequestCompanionEquipGem(int characterid, int socketIndex, std::int64_t item_uid,
                                                 Callback<bool> received, RequestFailed exception) {
  // Character id and socket index are both ints: swapped by mistake, they would still compile.
  Ask<CompanionEquipGem>({{}, characterid, socketIndex, item_uid}, received, exception);
}

void CompanionRequests::RequestCompanionRemoveGem(int characterid, int socketIndex, Callback<bool> received,
                                                  RequestFailed exception) {
  Ask<CompanionRemoveGem>({{}, characterid, socketIndex}, received, exception);
}

void CompanionRequests::RequestCompanionEquipItem(int character_id, int equip_index, Callback<int, int, bool> received,
                                                  RequestFailed exception) {
  Ask<CompanionEquipItem>(
      {{}, character_id, equip_index}, [=](bool isDone) { received(character_id, equip_index, isDone); }, exception);
}

void CompanionRequests::RequestCompanionHuntGroup(std::vector<int> selected_Companion_ids, Callback<bool> received,
                                                  RequestFailed exception) {
  Ask<CompanionHuntGroup>({{}, selected_Companion_ids}, received, exception);
}

void CompanionRequests::RequestCompanionRaidGroup(std::int64_t roomindex, std::vector<int> selected_Companion_ids,
                                                  Callback<bool> received, RequestFailed exception) {
  Ask<CompanionRaidGroup>({{}, roomindex, selected_Companion_ids}, received, exception);
}

void CompanionRequests::RequestCompanionLocalMissionStart(std::int16_t localMissionid, std::vector<int> characterIDs,
                                                          Callback<bool> received, RequestFailed exception) {
  Ask<CompanionLocalMissionStart>({{}, localMissionid, characterIDs}, received, exception);
}

void CompanionRequests::RequestCompanionLocalMissionCancel(std::int16_t, Callback<bool>, RequestFailed exception) {
  // `received` is not passed on, so a caller must not wait for it.
  AskNothing("CompanionLocalMissionCancelAsync", exception);
}

void CompanionRequests::RequestCompanionLocalMissionDone(
    std::int16_t missionid, std::vector<int>, bool completedImmediately,
    Callback<bool, int, const List<int>&, const RewardItems&> received, RequestFailed exception) {
  // Both lambdas below copy this List, and the answer must see what the other appends, so copies
  // have to share their elements. Tries that bring 5 and 7, then 9, are reported as 5, 7, 9.
  List<int> drops = std::vector<int>();  // of all tries
  const auto answer = [=](bool isDone, const auto& out) {
    // Drops of earlier tries are held back on failure. The -1 can't be mistaken for a mission that
    // brought 0 gold.
    if (!isDone) return received(false, -1, {}, {});
    received(true, out.reward_gold, drops, out.drop_item_list);
  };
  Ask<CompanionLocalMissionDone>({{}, missionid, completedImmediately}, answer, exception,
                                 [drops](const auto& out) mutable { drops.Append(out.drop_list); });
}
