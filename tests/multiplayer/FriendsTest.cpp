/*
 * Takes two players through a friendship, from the search to the parting. One of them acts and the
 * other's tables are then read with StateOf, because each agreement must show on both sides.
 */
#include "protocol/Friends.h"
#include "protocol/Mail.h"
#include "protocol/Player.h"
#include "protocol/Social.h"
#include "tests/multiplayer/Guests.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

class FriendsTest : public GuestsTest {
 protected:
  // All that the server knows of the player.
  std::shared_ptr<Database::game::GameTables> StateOf(const Guest& guest) {
    // The request serves only for the tables in its answer. They are asked for anew after each
    // change.
    return Ask<FriendRecommendList>(guest, {}).game_tables;
  }
};

TEST_F(FriendsTest, PlayersAgreeToBeFriendsAndSendGifts) {
  const Guest mina = SignIn("Mina"), jo = SignIn("Jo");
  const auto found = Ask<FriendSearch>(mina, {{}, "jo"}).friend_info_list;
  ASSERT_TRUE(std::ranges::any_of(found, [&](const auto& one) { return one->uid == jo.uid; }));
  EXPECT_EQ(Ask<FriendApply>(mina, {{}, jo.uid}).ret, Code::SUCCESS);
  // An application isn't a friendship yet: the same gift succeeds once Jo has accepted.
  EXPECT_EQ(Ask<FriendShipSend>(mina, {{}, jo.uid}).ret, Code::GAME_FRIEND_EMPTY);
  ASSERT_EQ(StateOf(jo)->m_t_friend_apply_List.size(), 1u);
  EXPECT_EQ(Ask<FriendAccept>(jo, {{}, mina.uid}).ret, Code::SUCCESS);
  ASSERT_EQ(StateOf(mina)->m_t_friend_List.size(), 1u);
  EXPECT_EQ(StateOf(mina)->m_t_friend_List[0]->nick_name, "Jo");
  EXPECT_EQ(Ask<FriendShipSend>(mina, {{}, jo.uid}).ret, Code::SUCCESS);
  const auto mails = StateOf(jo)->m_t_mail_box_List;
  EXPECT_EQ(mails[mails.size() - 1]->sender_name, "Mina");
  // A whole day, 24 * 60 * 60 seconds.
  PassTime(86'400);
  EXPECT_EQ(Ask<FriendCancel>(jo, {{}, mina.uid}).ret, Code::SUCCESS);
  EXPECT_TRUE(StateOf(mina)->m_t_friend_List.empty());
}
