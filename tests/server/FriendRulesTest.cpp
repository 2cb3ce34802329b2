/*
 * Checks how the player and the rivals become friends and exchange gifts. Rivals act without
 * requests of their own: one returns a gift by mail as soon as the player has sent his, and others
 * ask for friendship when the player has grown. The tests find these answers in the player's lists
 * of mails, applications and friends.
 */
#include "protocol/Friends.h"
#include "protocol/GameServer.h"
#include "protocol/Mail.h"
#include "protocol/Player.h"
#include "protocol/Social.h"
#include "server/Rivals.h"
#include "tests/server/RuleTest.h"

using namespace GameSlice::GameServer;
using enum GameSlice::eErrorCode;

namespace {

class FriendRulesTest : public RuleTest {
 protected:
  const std::int64_t rival = AllRivals(data)[7].uid;
};

TEST_F(FriendRulesTest, ARivalBecomesAFriendAndReturnsGifts) {
  EXPECT_EQ(Ask<FriendApply>({{}, rival}), SUCCESS);
  EXPECT_EQ(Ask<FriendApply>({{}, rival}), GAME_FRIEND_ALREADY);
  EXPECT_EQ(Ask<FriendApply>({{}, 42}), GAME_FRIEND_TO_EMPTY);
  EXPECT_EQ(Ask<FriendShipSend>({{}, rival}), SUCCESS);
  EXPECT_EQ(Ask<FriendShipSend>({{}, rival}), GAME_FRIEND_TO_ALREADY_FRIENDSHIP);
  EXPECT_EQ(Ask<FriendCancel>({{}, rival}), GAME_FRIEND_NO_DELETE);  // on the first day
  const std::int64_t gold = tables->m_t_player->gold;
  // The returned gift is the last mail in the list.
  const auto mail = tables->m_t_mail_box_List[tables->m_t_mail_box_List.size() - 1];
  EXPECT_EQ(mail->sender_uid, rival);
  EXPECT_EQ(Ask<MailBoxGet>({{}, mail->uid}), SUCCESS);
  EXPECT_EQ(tables->m_t_player->friendship_point, 10);
  EXPECT_EQ(tables->m_t_player->gold, gold + 100);
}

TEST_F(FriendRulesTest, RivalsAskFromLevelTwoOn) {
  player.Settle();
  EXPECT_TRUE(tables->m_t_friend_apply_List.empty());
  player.GiveExperience(100'000);
  ASSERT_EQ(tables->m_t_friend_apply_List.size(), 2u);
  // Both are read first, since answering takes entries out of the list.
  const std::int64_t first = tables->m_t_friend_apply_List[0]->uid, second = tables->m_t_friend_apply_List[1]->uid;
  EXPECT_EQ(Ask<FriendAccept>({{}, first}), SUCCESS);
  EXPECT_EQ(Ask<FriendAcceptCancel>({{}, second}), SUCCESS);
  EXPECT_TRUE(tables->m_t_friend_apply_List.empty());
  ASSERT_EQ(tables->m_t_friend_List.size(), 1u);
  EXPECT_EQ(tables->m_t_friend_List[0]->uid, first);
}

}  // namespace
