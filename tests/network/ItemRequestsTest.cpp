/*
 * Checks the calls that equip, sell, enchant, open and use items. Besides the table of requests
 * and callbacks, the tests look at how a request is built and repeated: lists are copied when the
 * call is made, while a repeated try is built from what the last answer brought. The last test
 * uses items during a battle and expects the screens to stay quiet, whatever the server answers.
 */
#include "protocol/Characters.h"
#include "protocol/ItemRequests.h"
#include "protocol/Room.h"
#include "tests/core/HeardScreens.h"
#include "tests/network/RequestTable.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using ItemRequestsTest = RequestTableTest;

// The leading 0 in "ItemChange 0 7 8" is not an argument of the call but the equip group that the
// client currently knows. The rows with an empty request expect the same failure whether the
// server would grant or refuse.
TEST_F(ItemRequestsTest, EachAsksForWhatItIsNamedAfter) {
  const auto sold = std::make_shared<GameSlice::ItemSellInfo>();
  sold->item_uid = 7;
  sold->sell_count = 2;
  const char* const none = "FAILURE, no failure";
  Check({
      {[](auto& network, auto hear) { network.RequestItemGemEquip(7, 2, 3, hear, hear); }, "ItemGemEquip 7 2 3", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequestRemoveItemSocket(7, 2, hear, hear); }, "ItemGemRemove 7 2", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequestChangeItem(7, 8, hear, hear); }, "ItemChange 0 7 8", "7, 8, true",
       "7, 8, false"},
      {[](auto& network, auto hear) { network.RequestItemEquipGroupChange(2, hear, hear); }, "ItemEquipGroupChange 2",
       "true", "false"},
      {[](auto& network, auto hear) { network.RequestSellItem(7, 2, hear, hear); },
       "ItemSell 7 2",
       "true",
       "false",
       {{Code::GAME_GOLD_SHORTAGE, "GAME_GOLD_SHORTAGE, no failure"}}},
      {[=](auto& network, auto hear) { network.RequestSellAllItem({sold}, hear, hear); }, "ItemSellAll [{7,2}]", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequestItemExpPotionCharacter(-7, 2, hear, hear); },
       "ItemExpPotionCharacter -7 2", "true", "false"},
      {[](auto& network, auto hear) { network.RequestItemExpPotionCompanion(3, 7, 2, hear, hear); },
       "ItemExpPotionCompanion 3 7 2", "true", "false"},
      {[](auto& network, auto hear) { network.RequestEnchantItem(7, hear, hear); }, "ItemEnchant 7", "7, true",
       "7, false"},
      {[](auto& network, auto hear) { network.RequestItemRandomBoxOpen(7, 1, hear, hear); }, "ItemRandomBoxOpen 7 1",
       "true, [2]", "false, [2]"},
      {[](auto& network, auto hear) { network.RequestRuneEquipGroupChange(2, hear, hear); }, "", none, none},
      {[](auto& network, auto hear) { network.RequestCharacterSkillRuneUpGrade(2, hear, hear); }, "", none, none},
      {[](auto& network, auto hear) { network.RequestRuneEquipChange(1, 2, 3, hear, hear); }, "", none, none},
      {[](auto& network, auto hear) { network.RequestResetItemSubStatus(7, hear, hear); }, "", none, none},
      {[](auto& network, auto hear) { network.RequestResetItemSocketColor(7, hear, hear); }, "", none, none},
  });
}

// A screen may change its list while the request waits for its turn or is on its way.
TEST_F(ItemRequestsTest, ListsAreSentAsTheyWereAskedFor) {
  Global::DataManager()->InitGameDataTables();
  const auto sold = std::make_shared<GameSlice::ItemSellInfo>();
  sold->item_uid = 7;
  List<std::shared_ptr<GameSlice::ItemSellInfo>> list = {sold};
  requests->RequestSellAllItem(list, Hear(root, heard), Hear(root, heard));
  // Changes the very object that the list points to. Copying the list with its pointers would not
  // be enough: the request needs its own copy of each entry.
  sold->item_uid = 8;
  list.Items().push_back(sold);
  Wait();
  const auto calls = server.TakeCalls();
  ASSERT_EQ(calls.size(), 1u);
  const auto& sent = static_cast<const ItemSellAll::In*>(calls[0].in.get())->item_sell_list;
  ASSERT_EQ(sent.size(), 1u);
  // Still 7 and still one entry, though by now the screen's list has two, both with 8.
  EXPECT_EQ(sent[0]->item_uid, 7);
}

// A try that the server wants again tells what the client didn't know.
TEST_F(ItemRequestsTest, TheNextTryKnowsWhatTheLastOneBrought) {
  Global::DataManager()->InitGameDataTables();
  std::vector<int> groups;
  server.On<ItemChange>([&](const auto& in) {
    groups.push_back(in.group_id);
    auto out = StandInServer::Success<ItemChange>();
    // The second answer is a plain success and ends the tries.
    if (groups.size() > 1) return out;
    // Asks for another try, and the same answer brings a character whose equip group is 2. The
    // flag below marks the record as changed so that the client takes it over.
    out.ret = Code::GAME_DATA_RELOAD;
    out.game_tables->m_t_character = std::make_shared<Database::game::t_character>();
    out.game_tables->m_t_character->eflag = InternalBase::eDirtyFlag::CHANGE;
    out.game_tables->m_t_character->equip_group_uid = 2;
    return out;
  });
  requests->RequestChangeItem(7, 8, Hear(root, heard), Hear(root, heard));
  Wait();
  // The first try sends group 0 and the second 2, so the request must be built anew for each try
  // and not simply sent again.
  EXPECT_EQ(groups, (std::vector{0, 2}));

  int tries = 0;
  server.On<ItemRandomBoxOpen>([&](const auto&) {
    auto out = StandInServer::Success<ItemRandomBoxOpen>();
    out.random_group_index_list = {++tries};
    // The first two answers ask for another try, so the box is answered three times, with the
    // indexes 1, 2 and 3.
    if (tries < 3) out.ret = Code::GAME_DATA_RELOAD;
    return out;
  });
  requests->RequestItemRandomBoxOpen(7, 1, Hear(root, heard), Hear(root, heard));
  Wait();
  // Each call is heard once however many tries it took, and the box's indexes are gathered over
  // all three answers.
  EXPECT_EQ(heard, (Lines{"7, 8, true", "true, [1,2,3]"}));
}

TEST_F(ItemRequestsTest, ABattleHearsNothingOfTheItemsItUses) {
  Global::DataManager()->InitGameDataTables();
  HeardScreens screens{[this](const std::string& what) { heard.push_back(what); }};
  Global::SetScreens(&screens);
  // Covers a success, a general failure and a code that other item calls pass on to their failure
  // callback.
  for (const Code code : {Code::SUCCESS, Code::FAILURE, Code::GAME_GOLD_SHORTAGE}) {
    result = code;
    // The call takes no callbacks, so the screens are where a reaction would show.
    requests->RequestItemUseAsync(7, ChannelSlice::eMultiPlayType::MultiPlayType_Arena_TeamMatch);
    Wait();
  }
  const auto calls = server.TakeCalls();
  ASSERT_EQ(calls.size(), 3u);
  const auto& in = *static_cast<const ItemUse::In*>(calls[0].in.get());
  EXPECT_EQ(in.type, ChannelSlice::eMultiPlayType::MultiPlayType_Arena_TeamMatch);
  EXPECT_EQ(in.item_id, 7);
  // The call names no count; the request uses up one item.
  EXPECT_EQ(in.item_count, 1);
  EXPECT_EQ(heard, Lines());
}
