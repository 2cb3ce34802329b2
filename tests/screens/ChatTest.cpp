/*
 * Plays the chat against a game server that the tests control: Push() delivers callbacks as if
 * from other players, and Cut() breaks the connection. Callbacks take effect some time after they
 * are sent, so the tests wait with WaitUntil() for a state of the chat manager or of a panel
 * before they compare. The manager keeps the lines, conversations and channel sessions even while
 * no widget is open, and the widget shows them. The fixture opens the widget and waits for the
 * public channel, so a test begins joined.
 */
#include "core/LogManager.h"
#include "multiplayer/ChatManager.h"
#include "network/requests/PartyRaidRequests.h"
#include "protocol/Chat.h"
#include "protocol/Notices.h"
#include "protocol/Social.h"
#include "screens/chat/ChatNotices.h"
#include "screens/chat/ChatWidget.h"
#include "screens/rooms/RoomSessions.h"
#include "server/Rivals.h"
#include "tests/screens/PlayedScreenTest.h"

using ChannelSlice::eChannelType;
using ChannelSlice::PublicCallback::C;
using ChannelSlice::PublicCallback::OnWhisper;
using GameSlice::eCharacterClassType;

namespace {

class ChatTest : public PlayedScreenTest {
 protected:
  // Without the wait at the end, a test could push its first line before there is a channel to
  // receive it.
  ChatTest() {
    Global::SetScreens(&Pages());
    Pages().AddWidget("Widgets/ChatWidget");
    Settle();
    chat = Pages().GetWidget<ChatWidget>("Widgets/ChatWidget");
    WaitUntil([] { return Global::ChatManager()->IsJoined(); });
  }
  void Say(const Ref<ChatPanel>& panel, const std::string& text) {
    panel->_InputField->Set(text);
    Tap(panel->_send_ButtonUIModule);
  }
  // What the panel shows, from the oldest line on.
  static std::vector<std::string> Shown(const Ref<ChatPanel>& panel) {
    // The row objects needn't lie below the grid in the order of their lines. Keyed by SeqNumber,
    // the map sorts them from the oldest to the newest.
    std::map<int, std::string> lines;
    for (const auto& row : panel->_chatGrid->Host()->GetAllBelow<ChatListElement>()) {
      // A row carries two layouts, one for the player's own lines and one for those of others. The
      // active one holds the text that is seen.
      const auto& view = row->_player_ChatMessageElement->Host()->IsActiveSelf() ? row->_player_ChatMessageElement
                                                                                 : row->_other_ChatMessageElement;
      lines[row->SeqNumber] = view->_msgText->text;
    }
    std::vector<std::string> texts;
    for (const auto& [index, text] : lines) texts.push_back(text);
    return texts;
  }

  Ref<ChatWidget> chat;
};

TEST_F(ChatTest, LinesComeAndGo) {
  game.Push<C>({"1", 7, "Ann", eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE, 3, "hello"});
  // The panel is still closed, so the line shows as a dot and an alarm. Opening the panel below
  // clears the dot.
  WaitUntil([&] { return chat->GlobalNotifyObject->IsActiveSelf(); });
  EXPECT_TRUE(Pages().IsOpen("Widgets/ChatAlarmWidget"));
  Tap(chat->_panel_ButtonUIModule);
  EXPECT_FALSE(chat->GlobalNotifyObject->IsActiveSelf());
  // The emoji takes two units in UTF-16 and four bytes in UTF-8, so a cut after 60 of either would
  // split it. The whole sign has to go, and the dots follow the 59 letters.
  Say(chat->_publicChatPanel, std::string(59, 'a') + "😀");
  WaitUntil([&] { return Shown(chat->_publicChatPanel).size() == 2; });
  EXPECT_EQ(Shown(chat->_publicChatPanel), (Lines{"hello", std::string(59, 'a') + "..."}));
  // Removes the lines of player 7, who is Ann. The player's own line stays, which leaves one.
  game.Push<ChannelSlice::PublicCallback::OnChatRemoveAll>({7});
  WaitUntil([&] { return Shown(chat->_publicChatPanel).size() == 1; });
  // With the long line before, these make five lines in quick succession. The sixth, "more", is
  // refused and the warning takes its place: 1 + 4 + 1 = 6 rows.
  for (int i = 0; i < 4; ++i) Say(chat->_publicChatPanel, "and");
  Say(chat->_publicChatPanel, "more");
  WaitUntil([&] { return Shown(chat->_publicChatPanel).size() == 6; });
  EXPECT_EQ(Shown(chat->_publicChatPanel).back(), "You're writing too fast. Wait 10 seconds.");
}

TEST_F(ChatTest, DotsAreRightAfterPagesWithoutIt) {
  constexpr const char* kChat = "Widgets/ChatWidget";
  Pages().ReleaseWidget(kChat);
  game.Push<C>({"1", 7, "Ann", eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE, 3, "hello"});
  // There is no panel to look at now, so the wait asks the manager, which collects lines without a
  // widget too.
  WaitUntil([] { return !Global::ChatManager()->Lines(eChannelType::Public).empty(); });
  EXPECT_FALSE(Pages().IsOpen("Widgets/ChatAlarmWidget"));
  Open<ChatWidget>(kChat);
  // The variable still refers to the widget from the constructor, so this counts on Open()
  // bringing the same object back after ReleaseWidget().
  EXPECT_TRUE(chat->GlobalNotifyObject->IsActiveSelf());
  Pages().ReleaseWidget(kChat);
  // Leaving the channel takes its unread lines along, so the dot must be off at the next opening.
  Global::ChatManager()->FinalizePublicChannelSession();
  Open<ChatWidget>(kChat);
  EXPECT_FALSE(chat->GlobalNotifyObject->IsActiveSelf());
}

TEST_F(ChatTest, NobodyFillsTheScreen) {
  Tap(chat->_panel_ButtonUIModule);
  // One text is tall through its 60 line breaks, the other is long with 100,000 letters.
  for (const std::string& text : {std::string(60, '\n') + "hey", std::string(100'000, 'a')})
    game.Push<C>({"1", 7, "Ann", eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE, 3, text});
  WaitUntil([&] { return Shown(chat->_publicChatPanel).size() == 2; });
  const auto& list = *chat->_publicChatPanel->_chatGrid;
  // Both lines together must fit into the view without scrolling.
  EXPECT_LT(list.ContentSize().y, list.ViewLength());
}

TEST_F(ChatTest, OldLinesMakeRoomForNewOnes) {
  Global::ChatManager()->Setting()->ChattingMaintainCount = 2;
  Tap(chat->_panel_ButtonUIModule);
  for (int i = 0; i <= 102; ++i)
    game.Push<C>({"1", 7, "Ann", eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE, 3, std::to_string(i)});
  WaitUntil([&] { return Shown(chat->_publicChatPanel) == Lines{"100", "101", "102"}; });
}

TEST_F(ChatTest, WhoReadsOldLinesStaysThere) {
  Global::ChatManager()->Setting()->ChattingMaintainCount = 50;
  Tap(chat->_panel_ButtonUIModule);
  const auto say = [this](int player, const std::string& text) {
    game.Push<C>({"1", player, "Ann", eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE, 3, text});
  };
  for (int i = 0; i < 150; ++i) say(i == 110 ? 8 : 7, std::to_string(i));
  const auto count = [] { return Global::ChatManager()->Lines(eChannelType::Public).size(); };
  WaitUntil([&] { return count() == 150; });
  chat->_publicChatPanel->_chatGrid->MoveToGrid(110);
  say(7, "150");
  WaitUntil([&] { return count() == 51; });
  EXPECT_EQ(Shown(chat->_publicChatPanel).front(), "110");
  // Takes away the very line at the top of the view. The next one, 111, moves up and the view
  // doesn't jump.
  game.Push<ChannelSlice::PublicCallback::OnChatRemoveAll>({8});
  WaitUntil([&] { return count() == 50; });
  EXPECT_EQ(Shown(chat->_publicChatPanel).front(), "111");
}

TEST_F(ChatTest, AnAlarmIsCutBesideItsColours) {
  Global::ChatManager()->AddSystemErrorMessage("The Public channel can't be joined.");
  Settle();
  const auto alarm = Pages().GetWidget<ChatAlarmWidget>("Widgets/ChatAlarmWidget");
  // The opening colour tag stays whole at the front, and the message itself is shortened behind
  // it. A cut that counted the tag's characters would leave far less of the words.
  EXPECT_EQ(alarm->_msgText->text, "<color=#ff0000ff>The Public channel can't...");
}

// A battle has no other bar than the chat, so its windows begin right above that one.
TEST_F(ChatTest, AnAlarmLiesBeneathTheWindowsOfABattle) {
  Enter("InventoryPage");
  Pages().ReleaseWidget("Widgets/HudWidget");
  Open<ChatWidget>("Widgets/ChatWidget");
  const auto window = Open<Widget>("Widgets/InGameItemSettingWidget");
  Global::ChatManager()->AddSystemErrorMessage("hello");
  Settle();
  // The canvas with the smaller order lies beneath the other.
  EXPECT_LT(Pages().GetWidget("Widgets/ChatAlarmWidget")->Canvas->sortingOrder, window->Canvas->sortingOrder);
}

TEST_F(ChatTest, WhispersHaveAConversationEach) {
  const std::int64_t away = kFirstRival;  // the one who is never there
  game.Push<OnWhisper>({{away, "Ann", eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE, 3}, "psst"});
  game.Push<OnWhisper>({{away + 1, "Jo", eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE, 3}, "hey"});
  // Conversations are kept by player id, so two senders make two entries.
  WaitUntil([&] { return Global::ChatManager()->WhisperChatMessageDictionary().size() == 2; });
  Tap(chat->_panel_ButtonUIModule);
  EXPECT_TRUE(chat->_whisper_Notify->IsActiveSelf());
  Tap(chat->_whisper_ButtonUIModule);
  const auto panel = chat->_whisperChatPanel;
  Tap(panel->_send_ButtonUIModule);
  EXPECT_EQ(Toast(), "Choose somebody to talk to first.");
  panel->_InputField->Set("hello?");
  // Submitting with nobody chosen must keep the text in the field, so that it isn't lost.
  panel->_InputField->onSubmit("hello?");
  EXPECT_EQ(panel->_InputField->text, "hello?");
  // Taps the first user row with this name. If there is none, it taps nothing, and the checks that
  // follow fail.
  const auto open = [&](const char* name) {
    for (const auto& user : panel->_whisperUserGrid->Host()->GetAllBelow<WhisperUserElement>()) {
      if (user->_usernameText->text == name) return Tap(user->_buttonUIModule);
    }
  };
  open("Jo");
  Say(panel, "hey yourself");
  // Jo's "hey" and the answer make two lines. Ann's "psst" must not appear among them.
  WaitUntil([&] { return Shown(panel).size() == 2; });
  open("Ann");
  EXPECT_EQ(Shown(panel), Lines{"psst"});
  Say(panel, "are you there?");
  // That she is away becomes known through the attempt to whisper to her, so the flag changes some
  // time after Say().
  WaitUntil([&] { return !Global::ChatManager()->WhisperChatMessageDictionary().at(away)->isOnLine; });
  EXPECT_EQ(Toast(), "This player isn't logged in.");
  // The refused line isn't added to the conversation.
  EXPECT_EQ(Shown(panel), Lines{"psst"});

  // Whoever talks to somebody else has read nothing of her.
  Tap(chat->_close_ButtonUIModule);
  game.Push<OnWhisper>({{away, "Ann", eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE, 3}, "I'm back"});
  const auto ann = Global::ChatManager()->WhisperChatMessageDictionary().at(away);
  WaitUntil([&] { return ann->_chatMessages.size() == 2; });
  // Ann's conversation was the one open when the widget closed. Opening the chat straight on Jo
  // must not mark hers as read.
  ChatWidget::Whisper(away + 1, "Jo", 3, eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE);
  EXPECT_FALSE(ann->_isRead);
}

TEST_F(ChatTest, NoticesAndInvitationsAreRead) {
  using ChannelSlice::PublicCallback::OnSystemNotify;
  using enum SystemNotify::eNotifyType;
  // Of the first three, a single one becomes a system line. The text that isn't JSON is skipped
  // and doesn't hold up the invitation after it.
  const std::pair<SystemNotify::eNotifyType, const char*> notices[] = {
      {eNotifyType_contents, R"({"contentsType":4,"openFlag":true,"more":1})"},
      {eNotifyType_contents, R"({"contentsType":2,"openFlag":true})"},
      {eNotifyType_contents, "no notice"},
      {eNotifyType_invite,
       R"({"contentsType":7,"room_index":5,"from_uid":8,"contents_index":1,"from_name":"<b>Ann"})"}};
  for (const auto& [type, body] : notices) game.Push<OnSystemNotify>({type, body});
  // The invitation was pushed last, so its arrival tells that the notices before it have been
  // dealt with.
  WaitUntil([] { return !Global::ChatManager()->Lines(eChannelType::Invite).empty(); });
  ASSERT_EQ(Global::ChatManager()->Lines(eChannelType::System).size(), 1u);
  EXPECT_EQ(Global::ChatManager()->Lines(eChannelType::System)[0]->message, "Monster den is open now.");
  EXPECT_TRUE(Pages().IsOpen("Widgets/SystemNotifyMessageWidget"));
  Tap(chat->_panel_ButtonUIModule);
  Tap(chat->_inviteChat_ButtonUIModule);
  const auto row = chat->_inviteChatPanel->Host()->GetBelow<InviteChatListElement>();
  EXPECT_EQ(row->_remianTimeText->text, "30 seconds left");
  // An invitation lasts 30 seconds, so 31 take it past its end without a real wait.
  now += TimeSpan::Seconds(31).Ticks();
  WaitUntil([&] { return row->_remianTimeText->text == "Expired"; });
  // The button can still be tapped after the end, but the answer is a message and no room is
  // joined.
  Tap(row->_accept_ButtonUIModule);
  EXPECT_EQ(Toast(), "This invitation is no longer open.");
}

TEST_F(ChatTest, ALostRoomIsFoundAgain) {
  // Leaves no time between the checks of the connection, so the loss is noticed soon.
  Global::ChatManager()->Setting()->CheckPingTime = 0;
  game.Cut();
  WaitUntil([] { return !Global::ChatManager()->IsJoined(); });
  // Moves the clock on by half a minute instead of waiting for it. After that the chat must have
  // joined again by itself.
  Global::NetworkManager()->SetNow((Global::NetworkManager()->Now() + TimeSpan::Seconds(30)).Ticks());
  WaitUntil([] { return Global::ChatManager()->IsJoined(); });
}

TEST_F(ChatTest, ADeveloperCanLoseTheRooms) {
  const auto party = Global::NetworkManager()->GetNetworkGameSessionProxy<LowRaidSessionProxy>();
  // Called once the party exists, with the room that was made for it. The flag in front isn't
  // used.
  const auto enter = [&](bool, std::int64_t index, const std::string& room) {
    party->JoinRoom(TBL::MonsterAssaultTable::MonsterDen::Find(1), index, room);
  };
  Requests<PartyRaidRequests>().RequestMonsterAssaultDenCreateParty(1, {root, enter}, {});
  const auto hasJoined = [] {  // a connection that is lost before ends the session
    return Global::LogManager()->LogText(LOG_TYPE::NETWORK).find("OnJoinComplete") != std::string::npos;
  };
  WaitUntil(hasJoined);
  // Set before Menu() is asked, since the button belongs to the developer's menu.
  Global::GameManager()->Setting()->buildConfig = BuildConfig::DEBUG;
  for (const LogMenuButton& button : Global::LogManager()->Menu()) {
    if (button.text == "Close Game\nConnection") button.click();
  }
  EXPECT_FALSE(Global::ChatManager()->IsJoined());
  // The proxy has to be seen missing first. Without this wait the next one would be content with
  // the old proxy, and nothing would show that the room was joined again.
  WaitUntil([&] { return !party->GameChannelRoomPrx(); });
  WaitUntil([&] { return static_cast<bool>(party->GameChannelRoomPrx()); });
}

TEST_F(ChatTest, QuestionsAreAnsweredByARoomThatIsJoinedForThem) {
  ChatManager& manager = *Global::ChatManager();
  // Leaves the public channel that the fixture joined, so the question below can't be answered
  // over it.
  manager.FinalizePublicChannelSession();
  bool isJoined = false;
  manager.IsValidJoinGameChannelAsync({root, [&](bool is) { isJoined = is; }});
  WaitUntil([&] { return isJoined; });
  std::vector<std::int64_t> online;
  const auto take = [&](const List<std::int64_t>& all) { online = {all.begin(), all.end()}; };
  // Asks about two players of whom the first is never there. The answer lists those online, so
  // just the second comes back.
  manager.GetOnlnePlayersAsync(std::vector{kFirstRival, kFirstRival + 1}, {root, take}, {});
  WaitUntil([&] { return !online.empty(); });
  EXPECT_EQ(online, std::vector{kFirstRival + 1});
}

TEST_F(ChatTest, WhoSignedInElsewhereStaysOut) {
  game.Push<ChannelSlice::PublicCallback::OnClosed>({"1", true, false});
  WaitUntil([] { return !Global::ChatManager()->IsJoined(); });
  Settle(5);
  // Sending a line must not bring the player back into the channel. The long Settle() gives a
  // wrong attempt the time to show itself.
  Global::ChatManager()->SendChattingMassage("hello?", eChannelType::Public);
  Settle(50);
  EXPECT_FALSE(Global::ChatManager()->IsJoined());
  EXPECT_FALSE(Global::NetworkManager()->HasLoginCharacter);  // the login page would sign it out
}

}  // namespace
