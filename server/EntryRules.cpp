/*
 * Builds the rules that reset a day's entry counter in return for the cash item. One template
 * serves the three contents, which differ in request, counter, price tag and refusal code.
 */
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "server/Rules.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using GameSlice::eContentType;

// The day's entries of a content once more, for pearls. There is nothing to buy while all of them are left.
template <class Op>
static Rule SellEntries(eContentType content, std::string_view priceTag, Code noneUsed) {
  // The captures are copies because the rule is run long after this call has returned. The price
  // tag is still a view, so its text must outlive the rule, as the string literals below do.
  return On<Op>([=](Player& player, const auto&, auto&) {
    using Database::game::t_count_check;
    t_count_check* const entries =
        Find(player.tables.m_t_count_check_List, &t_count_check::type, static_cast<int>(content));
    const int price = player.Weight(priceTag);
    // The key is the day for which the count holds, so a counter from yesterday means that no
    // entry has been used today. A price of 0 or less is refused too; otherwise the entries would
    // be reset for nothing.
    if (!entries || entries->key != player.now.DayNumber() || entries->count == 0 || price <= 0)
      throw Refusal{noneUsed};
    player.Take(kCashItem, price);
    // The key stays at today, so a second purchase is refused until another entry has been used.
    entries->count = 0;
  });
}

const AddRules rules{
    SellEntries<ArenaGameChallengeEntryReset>(eContentType::CONTENT_ARENA_SINGLE, "Arena_Challenge_EntryCountSale01",
                                              Code::GAME_ARENA_CHALLENGE_NO_ENTRY_RESET),
    SellEntries<ArenaDualMatchEntryReset>(eContentType::CONTENT_ARENA_DUAL_MATCH, "DuelMatch_EntryCountSale01",
                                          Code::GAME_ARENA_DUAL_MATCH_NO_ENTRY_RESET),
    SellEntries<MonsterAssaultDenEntryReset>(eContentType::CONTENT_MONSTER_ASSAULT_DEN, "MonsterDen_Refresh_Cost",
                                             Code::GAME_MONSTER_ASSAULT_DEN_NO_ENTRY_RESET)};
