/*
 * Checks that seen items stay noted until the server answers with success. Sent starts a request,
 * notes one more item before it waits for the answer, and returns the uids that the server got.
 * That late item belongs to the next request, so the calls in the test build on one another and
 * can't be reordered.
 */
#include "player/NotificationManager.h"
#include "protocol/Guild.h"
#include "tests/core/HeardScreens.h"
#include "tests/network/RequestTable.h"

class ItemAlarmsTest : public RequestTableTest {
 protected:
  using Uids = std::vector<std::int64_t>;

  static NotificationManager& Items() { return *Global::NotificationManager(); }

  // The items that the server hears of, while the player sees one more.
  Uids Sent(GameSlice::eErrorCode answer, int seenMeanwhile) {
    result = answer;
    Items().SendConfirmedItemList();
    Items().AddNewItemNotify(seenMeanwhile);
    Wait();
    const auto calls = server.TakeCalls();
    if (calls.empty()) return {};
    const auto& uids = static_cast<const GameSlice::GameServer::AlarmItemRemove::In*>(calls.back().in.get())->item_uids;
    return {uids.begin(), uids.end()};
  }
};

TEST_F(ItemAlarmsTest, SeenItemsAreSentUntilTheServerHasTakenThem) {
  using enum GameSlice::eErrorCode;
  HeardScreens screens{[this](const std::string& what) { heard.push_back(what); }};
  Global::SetScreens(&screens);
  screens.hearsWaiting = false;
  Global::DataManager()->InitGameDataTables();
  for (const int uid : {7, 7, 9}) Items().AddNewItemNotify(uid);
  EXPECT_EQ(Sent(FAILURE, 10), (Uids{7, 9}));
  EXPECT_EQ(heard, Lines{});
  EXPECT_EQ(Sent(GAME_EMPTY, 11), (Uids{7, 9, 10}));
  EXPECT_EQ(heard, Lines{"message"});
  EXPECT_EQ(Sent(SUCCESS, 12), (Uids{7, 9, 10, 11}));
  // Item 12 is noted again while the request that carries it is under way. Success still takes it
  // off, so the next call has nothing to send.
  EXPECT_EQ(Sent(SUCCESS, 12), (Uids{12}));
  EXPECT_EQ(Sent(SUCCESS, 13), Uids{});
  Global::DataManager()->InitGameDataTables();
  EXPECT_EQ(Sent(SUCCESS, 14), Uids{});  // item 13 was another character's
}
