#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/widgets/InputField.h"
#include "multiplayer/ChatManager.h"
#include "network/NetworkManager.h"
#include "network/requests/PartyRaidRequests.h"
#include "player/ContentsManager.h"
#include "protocol/Mail.h"
#include "protocol/MailTypes.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Social.h"
#include "screens/chat/ChatWidget.h"
#include "screens/friends/FriendsWindowWidget.h"
#include "screens/friends/UserInfoWidget.h"
#include "screens/rooms/RoomSessions.h"
#include "tables/MonsterAssaultTable.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"
#include "ui/PlayerProfile.h"

// Friends, mails and chat.

namespace {

using namespace Database::game;
using enum GameSlice::eMailBoxItemType;

GameTables& State() { return *Global::DataManager()->GameDataTable(); }

std::shared_ptr<t_mail_box> Mail(int uid, int type, bool isOpen, bool isTaken,
                                 std::initializer_list<std::array<int, 3>> items) {
  const auto mail = std::make_shared<t_mail_box>();
  mail->uid = uid;
  mail->type = type;
  mail->is_open = isOpen;
  mail->item_get = isTaken;
  // Each item is a kind, a value and a count. Gold puts its amount in the value, as in 3'000 with
  // a count of 1, while an item puts its id there, as in 401 with a count of 5.
  for (const auto& [kind, value, count] : items) {
    const auto item = std::make_shared<t_mail_box_item>();
    item->type = kind;
    item->value = value;
    item->count = count;
    mail->box_items.Items().push_back(item);
  }
  return mail;
}

void GiveMails() {
  // Made apart from the others, because it also has a sender, a title and a text.
  const auto letter = Mail(5, 0, false, false, {{static_cast<int>(MAIL_BOX_ITEM_TYPE_FRIENDSHIP_POINT), 10, 1}});
  letter->sender_uid = 1'000'001;
  letter->sender_name = "QuinnHolt";
  letter->title = "For you";
  letter->message =
      "Thank you for yesterday! The brute on floor six is no match for two of us. See you at the harbour?";
  // One mail for each state: unopened with two items, opened and taken, opened without items, and
  // the unopened letter. ShowMail finds the letter by its index 3, so it has to stay fourth.
  State().m_t_mail_box_List = std::vector{Mail(1, 1, false, false,
                                               {{static_cast<int>(MAIL_BOX_ITEM_TYPE_GOLD), 3'000, 1},
                                                {static_cast<int>(MAIL_BOX_ITEM_TYPE_NEW_ITEM), 401, 5}}),
                                          Mail(2, 2, true, true, {{static_cast<int>(MAIL_BOX_ITEM_TYPE_CASH), 50, 1}}),
                                          Mail(3, 3, true, false, {}), letter};
  State().m_t_limit->mail_box_max = 100;
}

void ShowMails() { OpenInLobby("Widgets/MailWindowWidget"), GiveMails(); }
void ShowNoMails() { OpenInLobby("Widgets/MailWindowWidget"); }
void ShowMail() {
  // The other way round than in ShowMails: the mail itself is an argument of OpenInLobby, so the
  // list has to be filled first.
  GiveMails();
  OpenInLobby("Widgets/MailContentsWidget", State().m_t_mail_box_List[3]);
}

void GiveFriends() {
  // All dates count back from the network clock, so in ShowFriends the lobby, which sets that
  // clock, comes first.
  const DateTime now = Global::NetworkManager()->Now();
  const auto add = [&](int uid, const char* name, int character, int level, double hours, double days, bool isSent) {
    const auto one = std::make_shared<t_friend>();
    one->uid = uid;
    one->nick_name = name;
    one->character_id = character;
    one->level = static_cast<std::int16_t>(level);
    one->last_api_date = now - TimeSpan::Seconds(hours * 3600);
    one->regist_date = now - TimeSpan::Seconds(days * 86400);
    // Holds the number of a day and not a time: today's if a present was sent, otherwise 0.
    one->friendship_date = isSent ? now.DayNumber() : 0;
    State().m_t_friend_List.Items().push_back(one);
  };
  // Emptied first, so that a second call doesn't list everybody twice.
  State().m_t_friend_List = {};
  // Last seen 0.2 hours ago, which is 12 minutes. The others were away for 3, 30 and 100 hours, so
  // that minutes, hours and days all occur.
  add(1, "RobinTidewell", 2, 20, 0.2, 30, false);
  add(2, "QuinnHolt", 3, 19, 3, 12, true);
  add(3, "바다의별", 4, 24, 30, 3, false);
  add(4, "海上明月", 1, 17, 100, 0.5, false);
}

void ShowFriends() { OpenInLobby("Widgets/FriendsWindowWidget"), GiveFriends(); }
void ShowNoFriends() { OpenInLobby("Widgets/FriendsWindowWidget"); }

// With a server that knows people.
void OpenFriends(int tab) {
  SignInAtServer(2);
  Global::PageManager()->Transition("LobbyPage");
  RunUntil([] { return !Global::PageManager()->IsChangingPage(); });
  Global::PageManager()->AddWidget("Widgets/FriendsWindowWidget");
  const auto window = [] {
    return Global::PageManager()->GetWidget<FriendsWindowWidget>("Widgets/FriendsWindowWidget");
  };
  // The window loads over some frames. It is looked up again in each of them, and tested for null
  // before it is asked whether it is active.
  RunUntil([&] { return window() && window()->IsActive; });
  const auto& all = *window();
  for (const auto& button : {all._friendList_ButtonUIModule, all._recommendList_ButtonUIModule,
                             all._requestList_ButtonUIModule, all._searchFriend_ButtonUIModule}) {
    // Counts down to the wanted button: with tab 2 the comparisons see 2, 1 and 0, so the third
    // one is pressed. After that the number is negative and no other button matches.
    if (tab-- == 0) button->_button->Click();
  }
}

void ShowInvitations() {
  SignInAtServer(2);
  Global::PageManager()->Transition("LobbyPage");
  RunUntil([] { return !Global::PageManager()->IsChangingPage(); });
  GiveFriends();
  const auto party = Global::NetworkManager()->GetNetworkGameSessionProxy<LowRaidSessionProxy>();
  // Called with the new party's index and room, and joins that room. `party` is captured by value,
  // as the answer comes in a later frame.
  const auto enter = [party](bool, std::int64_t index, const std::string& room) {
    party->JoinRoom(TBL::MonsterAssaultTable::MonsterDen::Find(1), index, room);
  };
  Requests<PartyRaidRequests>().RequestMonsterAssaultDenCreateParty(1, {party, enter}, {});
  // The invitations need a party to invite to, so nothing goes on until the session has its room.
  RunUntil([&] { return static_cast<bool>(party->GameChannelRoomPrx()); });
  Global::ContentsManager()->AddInviteData(2);
  Global::PageManager()->AddWidget("Widgets/FriendsInviteWidget");
}

void ShowProfile(bool hasGear) {
  SignInAtServer(2);
  Global::PageManager()->Transition("LobbyPage");
  RunUntil([] { return !Global::PageManager()->IsChangingPage(); });
  PlayerProfile::Open(1'000'002);
  const auto window = [] { return Global::PageManager()->GetWidget<UserInfoWidget>("Widgets/UserInfoWidget"); };
  // The window can be active while the profile is still on its way, so the loading picture has to
  // be gone too.
  RunUntil([&] { return window() && window()->IsActive && !window()->_loadingimg->IsActiveSelf(); });
  if (!hasGear) return;
  // The inventory is opened first, then the first of its equipment tabs.
  window()->_invenButtonUIModule->_button->Click();
  window()->_characterEquipmentToggleElements[0]->_buttonUIModule->_button->Click();
}

// What is said on an evening.
void Chat(ChannelSlice::eChannelType kind) {
  using enum ChannelSlice::eChannelType;
  OpenInLobby("Widgets/ChatWidget");
  RunUntil([] { return !Global::PageManager()->IsChangingPage(); });
  ChatManager& chat = *Global::ChatManager();
  const auto say = [&](ChannelSlice::eChannelType type, int uid, const char* name, int level, int heroClass,
                       const char* text) {
    ChatMessage line;
    line.eChannelType = type;
    line.player_uid = uid;
    line.player_name = name;
    line.player_Level = level;
    line.class_type = static_cast<GameSlice::eCharacterClassType>(heroClass);
    line.message = text;
    line.contents_index = 1;
    chat.OnChannelChat(line);
  };
  // An own uid that none of the speakers has, set before the first line, so that nobody else's
  // line is taken for the player's.
  State().uid = 77;
  for (const auto type : {Public, Whisper}) {
    say(type, 5, "RobinTidewell", 20, 1, "Anybody for the lamp thief? 🔥🔥");
    say(type, 5, "바다의별", 24, 4,
        "저 갈게요! 잠시만 기다려 주세요, 장비를 바꾸고 바로 가겠습니다. 포션은 있으세요? 😄");
    // The last argument is the uid of the other side, here the one with whom the whispers are
    // exchanged.
    chat.AddSelfChatMessage("On my way ⚓", type, 5);
    say(type, 5, "海上明月", 17, 2, "昨天的首领太难了，谁能告诉我怎么打败它？我已经试了五次，还是不行 😭");
    chat.AddSelfChatMessage("Stay behind it, and use your shield when the lamp turns red. Works every time!", type, 5);
    // Markup in a player's name and text, whereas the system's line below brings a colour of its
    // own.
    say(type, 5, "<color=red>Sneaky</color>", 3, 3, "<size=60>FREE PEARLS</size>");
  }
  // Another uid, so there is a second person who whispers.
  say(Whisper, 6, "QuinnHolt", 19, 3, "Hello!");
  say(Invite, 5, "RobinTidewell", 20, 1, "Invite");
  say(System, 0, "", 0, 0,
      "The harbour closes at midnight for an hour. The <color=#FFCB66>monster den</color> is open now.");
  const auto widget = Global::PageManager()->GetWidget<ChatWidget>("Widgets/ChatWidget");
  // All whispers of the loop have uid 5, whatever their name, and this opens the talk with that
  // uid. The tabs below are for the other kinds.
  if (kind == Whisper) return widget->SetWhisper(5);
  widget->OnChattingFrame(true);
  const auto& tab = kind == Invite   ? widget->_inviteChat_ButtonUIModule
                    : kind == System ? widget->_noticeChat_ButtonUIModule
                                     : widget->_publicChat_ButtonUIModule;
  tab->_button->Click();
}
void ShowFriendCard() {
  Chat(ChannelSlice::eChannelType::Public);
  const auto widget = Global::PageManager()->GetWidget<ChatWidget>("Widgets/ChatWidget");
  // Uses a line that Chat has just added, so the list can't be empty here.
  widget->_friendCard->Set(Global::ChatManager()->Lines(ChannelSlice::eChannelType::Public)[0]);
}
void ShowAlarm() {
  Chat(ChannelSlice::eChannelType::Public);
  Global::PageManager()->GetWidget<ChatWidget>("Widgets/ChatWidget")->OnChattingFrame(false);
  // A copy, since the ChatManager may change its list while it takes in the line. It arrives after
  // the chat was closed, as a new message would.
  ChatMessage line = *Global::ChatManager()->Lines(ChannelSlice::eChannelType::Public)[0];
  Global::ChatManager()->OnChannelChat(line);
}

// The lambdas capture nothing, which lets them turn into the plain function pointer that a Sample
// holds.
const AddSamples samples{
    {"chat", [] { Chat(ChannelSlice::eChannelType::Public); }, true},
    {"whispers", [] { Chat(ChannelSlice::eChannelType::Whisper); }, true},
    {"invites", [] { Chat(ChannelSlice::eChannelType::Invite); }, true},
    {"news", [] { Chat(ChannelSlice::eChannelType::System); }, true},
    {"friend-card", ShowFriendCard, true},
    {"chat-alarm", ShowAlarm, true},

    {"mails", ShowMails, true},
    {"no-mails", ShowNoMails, true},
    {"mail", ShowMail, true},
    {"friends", ShowFriends, true},
    {"no-friends", ShowNoFriends, true},
    {"meet-people", [] { OpenFriends(1); }, true},
    {"friend-requests", [] { OpenFriends(2); }, true},
    {"find-people",
     [] {
       OpenFriends(3);
       // OpenFriends returns only when the window is active, so its search panel can be used right
       // away.
       const auto panel =
           Global::PageManager()->GetWidget<FriendsWindowWidget>("Widgets/FriendsWindowWidget")->_serchFriendPanel;
       panel->_InputField->Set("ro");
       panel->SearchFriend();
     },
     true},
    {"party-invitations", ShowInvitations, true},
    {"profile", [] { ShowProfile(false); }, true},
    {"profile-gear", [] { ShowProfile(true); }, true}};

}  // namespace
