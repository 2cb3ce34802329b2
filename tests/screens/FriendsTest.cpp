/*
 * Plays the windows for friends, party invitations, mail and another player's profile. Touches
 * send requests, their answers change the player's tables, and the tests compare those tables with
 * the rows and toasts on the screen. Where a request has to fail or lose its answer, game.On
 * replaces the handler, after any request that still has to succeed. Several tests change the data
 * or the page while an answer or a question is pending, to see that the screen keeps to what was
 * asked.
 */
#include "protocol/GameServer.h"
#include "protocol/Mail.h"
#include "protocol/Player.h"
#include "protocol/Social.h"
#include "rpc/encoding/Exceptions.h"
#include "screens/friends/FriendsInviteWidget.h"
#include "screens/friends/FriendsWindowWidget.h"
#include "screens/mail/MailContentsWidget.h"
#include "screens/mail/MailWindowWidget.h"
#include "screens/rooms/RoomSessions.h"
#include "tables/MonsterAssaultTable.h"
#include "tests/screens/PlayedScreenTest.h"
#include "ui/PlayerProfile.h"

namespace {

class FriendsTest : public PlayedScreenTest {
 protected:
  // Found by its number, since the order in the hierarchy needn't be the order on the screen. An
  // empty list gives null, which the callers don't expect: they use the row at once.
  template <class Row>
  static Ref<Row> FirstRow(const Ref<DynamicListGrid>& list) {
    const auto rows = list->Host()->GetAllBelow<Row>();
    const auto first = std::ranges::find(rows, 0, &Row::SeqNumber);
    return first == rows.end() ? nullptr : *first;
  }
};

TEST_F(FriendsTest, PeopleAreMetAndGivenGifts) {
  const auto window = Open<FriendsWindowWidget>("Widgets/FriendsWindowWidget");
  // Counted before the request, because the person asked joins this list at once, before any
  // consent.
  const std::size_t friends = State().m_t_friend_List.size();
  TapAndWait(window->_recommendList_ButtonUIModule);
  const auto stranger = FirstRow<RecommandFriendsElement>(window->_recommandFriendsPanel->_recommandFriendsGrid);
  TapAndWait(stranger->_friend_Apply_ButtonUIModule);
  ASSERT_EQ(State().m_t_friend_List.size(), friends + 1);
  EXPECT_EQ(Toast(), "You have asked " + stranger->_nameText->text + " to be your friend.");
  // The row remembers the request, so the second touch gets a different toast.
  TapAndWait(stranger->_friend_Apply_ButtonUIModule);
  EXPECT_EQ(Toast(), "You have already sent a request to " + stranger->_nameText->text + ".");

  TapAndWait(window->_friendList_ButtonUIModule);
  const auto row = FirstRow<FriendListElement>(window->_friendListPanel->_friendListGrid);
  const std::size_t mails = State().m_t_mail_box_List.size();
  TapAndWait(row->_friendShipSend_ButtonUIModule);
  EXPECT_EQ(State().m_t_mail_box_List.size(), mails + 1);
  EXPECT_FALSE(row->_friendShipSend_Notify->IsActiveSelf());
  TapAndWait(window->_friendListPanel->_friendShipSendAll_ButtonUIModule);
  // One mail came from the single button and as many as there were friends at the start from the
  // button for all. Together that is friends + 1, the length of the list since the request, so the
  // first row isn't served twice.
  EXPECT_EQ(State().m_t_mail_box_List.size(), mails + friends + 1);
}

// Neither a gift nor a request counts as sent where it failed.
TEST_F(FriendsTest, WhatHasFailedCanBeTriedAgain) {
  using namespace GameSlice::GameServer;
  // Gives the list a row to send a gift to. It has to come before the handlers below, under which
  // a request fails.
  Requests<FriendRequests>().RequestFriendApply(1'000'002, {}, {});
  WaitForServer();
  int gifts = 0, requests = 0;
  // A default Out counts as a failure. The counters tell whether a touch got as far as the server:
  // had the first one been marked as sent, the second would stop at the client and leave 1.
  game.On<FriendShipSend>([&](const auto&) { return ++gifts, FriendShipSend::Out(); });
  game.On<FriendApply>([&](const auto&) { return ++requests, FriendApply::Out(); });
  const auto window = Open<FriendsWindowWidget>("Widgets/FriendsWindowWidget");
  const auto gift = FirstRow<FriendListElement>(window->_friendListPanel->_friendListGrid);
  for (int i = 0; i < 2; ++i) TapAndWait(gift->_friendShipSend_ButtonUIModule);
  TapAndWait(window->_recommendList_ButtonUIModule);
  const auto stranger = FirstRow<RecommandFriendsElement>(window->_recommandFriendsPanel->_recommandFriendsGrid);
  for (int i = 0; i < 2; ++i) TapAndWait(stranger->_friend_Apply_ButtonUIModule);
  EXPECT_EQ(gifts, 2);
  EXPECT_EQ(requests, 2);
}

TEST_F(FriendsTest, WhoeverWasAskedAboutIsRemoved) {
  using Database::game::t_friend;
  // Merges a friend into the player's tables as an answer of the server would, so that the open
  // window hears of it.
  const auto know = [](std::int64_t uid) {
    const auto one = std::make_shared<t_friend>();
    one->uid = uid;
    const auto news = std::make_shared<Database::game::GameTables>();
    news->m_t_friend_List = {one};
    Global::DataManager()->MergeGameDataTable(news);
  };
  using GameSlice::GameServer::FriendCancel;
  std::int64_t removed = 0;
  // The answer is a failure, but that doesn't matter here: what counts is the uid that was asked
  // for. It stays 0 if no request comes.
  game.On<FriendCancel>([&](const auto& in) {
    removed = in.to_uid;
    return FriendCancel::Out();
  });
  know(2);
  const auto window = Open<FriendsWindowWidget>("Widgets/FriendsWindowWidget");
  Tap(FirstRow<FriendListElement>(window->_friendListPanel->_friendListGrid)->_breakUp_ButtonUIModule);
  Settle();
  know(1);  // takes the first row
  // The question was about friend 2, whose row now shows friend 1. A uid read from the row at this
  // moment would remove the wrong one.
  TapAndWait(Pages().GetWidget("Widgets/PopupWidget")->ButtonList[1]._buttonUIModule);
  EXPECT_EQ(removed, 2);
}

TEST_F(FriendsTest, FriendsAreInvitedIntoTheParty) {
  Requests<FriendRequests>().RequestFriendApply(1'000'002, {}, {});
  WaitForServer();
  const auto party = Global::NetworkManager()->GetNetworkGameSessionProxy<LowRaidSessionProxy>();
  const auto den = TBL::MonsterAssaultTable::MonsterDen::Find(1);
  // Called with the room once the party has been created; joining it is left to the test.
  const auto enter = [&](bool, std::int64_t index, const std::string& room) { party->JoinRoom(den, index, room); };
  Requests<PartyRaidRequests>().RequestMonsterAssaultDenCreateParty(1, {root, enter}, {});
  // An invitation needs a room to lead to, and the proxy for it arrives some time after the
  // request.
  WaitUntil([&] { return static_cast<bool>(party->GameChannelRoomPrx()); });

  const auto window = Open<FriendsInviteWidget>("Widgets/FriendsInviteWidget");
  const auto row = FirstRow<FriendsInviteElement>(window->_friendsInvitePanel->_friendListGrid);
  Tap(row->_invite_ButtonUIModule);
  // The toast is the sign that the invitation has gone out, so the second touch waits for it.
  WaitUntil([&] { return Toast() == "You have invited " + row->_nameText->text + "."; });
  // Refused on the spot, with no wait for the server.
  Tap(row->_invite_ButtonUIModule);
  EXPECT_EQ(Toast(), "You have just invited this player. Wait a moment.");
}

TEST_F(FriendsTest, MailsAreReadAndEmptied) {
  const auto window = Open<MailWindowWidget>("Widgets/MailWindowWidget");
  const auto first = FirstRow<MailListElement>(window->_mailWindowGrid);
  EXPECT_TRUE(first->_notReceiveObj->IsActiveSelf());
  TapAndWait(first->_buttonUIModule);
  const auto mail = Pages().GetWidget<MailContentsWidget>("Widgets/MailContentsWidget");
  ASSERT_TRUE(mail && mail->IsActive);
  const std::int64_t gold = State().m_t_player->gold;
  TapAndWait(mail->_confirm_ButtonUIModule);
  EXPECT_EQ(State().m_t_player->gold, gold + 3000);
  EXPECT_FALSE(mail->IsActive);
  // The row in the list behind has to follow what was done in the mail's own window.
  EXPECT_TRUE(first->_receiveObj->IsActiveSelf());
  // Called directly, past the question that the window asks first. At this point one mail has been
  // emptied and others still hold something, so they have to survive.
  window->OnRemoveAllConfirm();
  WaitForServer();
  Settle();
  EXPECT_EQ(Toast(), "Mails that still hold something have stayed.");
  window->OnClickGetAllMail();
  WaitForServer();
  Settle();
  const auto rewards = Pages().GetWidget<Widget>("Widgets/RewardCompleteWidget");
  EXPECT_TRUE(rewards && rewards->IsActive);
  // After everything has been taken, the same call leaves nothing behind.
  window->OnRemoveAllConfirm();
  WaitForServer();
  Settle();
  EXPECT_TRUE(State().m_t_mail_box_List.empty());
  EXPECT_TRUE(window->_blankMailText->Host()->IsActiveSelf());
}

TEST_F(FriendsTest, WhatAMailHeldIsShownWhereOnlyTheAnswerIsLost) {
  using namespace GameSlice::GameServer;
  game.On<MailBoxGet>([](const auto&) -> MailBoxGet::Out { throw Rpc::UnknownException(); });
  // The mail is copied into the handler now, so the answer doesn't depend on what happens to the
  // player's own record later.
  game.On<AlarmItemRemove>([mail = *State().m_t_mail_box_List[0]](const auto&) {
    auto out = StandInServer::Success<AlarmItemRemove>();
    out.game_tables = std::make_shared<Database::game::GameTables>();
    const auto taken = std::make_shared<Database::game::t_mail_box>(mail);
    // The two lines together say that an existing mail has changed and that its content has been
    // taken.
    taken->eflag = InternalBase::eDirtyFlag::CHANGE;
    taken->item_get = true;
    out.game_tables->m_t_mail_box_List = std::vector{taken};
    return out;
  });
  const auto mail = Open<MailContentsWidget>("Widgets/MailContentsWidget", State().m_t_mail_box_List[0]);
  TapAndWait(mail->_confirm_ButtonUIModule);
  // The rewards are shown although MailBoxGet itself was never answered; the changed mail is
  // enough.
  EXPECT_TRUE(Pages().IsOpen("Widgets/RewardCompleteWidget"));
  EXPECT_FALSE(mail->IsActive);
}

// Not over the next page.
TEST_F(FriendsTest, AnotherPlayersWindowOpensOnlyWhereItWasAskedFor) {
  constexpr const char* kProfile = "Widgets/UserInfoWidget";
  for (const char* const folder : {"Motions", "Characters/Tanker"})
    AddContentFolder(CONTENT_FOLDER "/resources", folder);
  for (const bool leaves : {false, true}) {
    Pages().Transition("LobbyPage");
    Settle();
    WaitForServer();
    PlayerProfile::Open(State().uid);
    // Leaves while the profile is still being asked for. Its answer then arrives on another page
    // and may not open the window there.
    if (leaves) Pages().Transition("DungeonPage");
    WaitForServer();
    Settle();
    EXPECT_EQ(Pages().IsOpen(kProfile), !leaves);
  }
}

}  // namespace
