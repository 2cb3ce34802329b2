/*
 * Binds the buttons that invite a player into the raid party, and runs the window that offers
 * them. The ContentsManager remembers who was invited: a press adds the uid, binding a button asks
 * for it, and closing the window clears it. An invitation needs a room, both when its button is
 * bound and when it is pressed.
 */
#include "screens/friends/FriendsInviteWidget.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "player/ContentsManager.h"
#include "screens/rooms/RoomSessions.h"
#include "tables/Messages.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using UIExtension::TextExtension;
using Code = GameSlice::eErrorCode;

// ---- An invitation

static void ShowAnswer(Code code, const std::string& name) {
  constexpr int kIsInvited = 11000313, kIsOffline = 11000176;
  // Success and a player who is offline have messages of their own; any other code shows its
  // general error text.
  Global::UIManager()->ShowToast(code == Code::SUCCESS          ? MessageAbout(kIsInvited, name)
                                 : code == Code::NOT_LOGIN_USER ? TextExtension::GetMessageText(kIsOffline)
                                                                : System::Linq::EnumExtensions::GetErrorMessage(code));
}

void BindInvite(const Ref<ButtonUIModule>& button, std::int64_t uid, const std::string& name) {
  constexpr int kIsWaiting = 11000286;
  if (!button) return;
  const auto session = Global::NetworkManager()->NetworkGameSessionProxy();
  const auto party = CastTo<LowRaidSessionProxy>(session);
  const bool isInRoom = party && party->GameChannelRoomPrx();
  SetActive(button, isInRoom);
  if (!isInRoom) return;
  // A row that is filled again during the wait gets a locked button and not a fresh one.
  if (!Global::ContentsManager()->IsInviteAble(uid)) return button->Lock(TextExtension::GetMessageText(kIsWaiting));
  // Captures copies, because it runs long after the references passed to BindInvite may have
  // ended.
  const auto invite = [=] {
    button->Lock(TextExtension::GetMessageText(kIsWaiting));
    // The room may be gone since the button was bound, so nothing is recorded or sent without it.
    if (!party || !party->GameChannelRoomPrx()) return;
    Global::ContentsManager()->AddInviteData(uid);
    party->MultyPlayGameInvite(uid, name, {Global::UIManager(), ShowAnswer});
  };
  button->SetButtonAction(true, {button, invite});
}

// ---- The window

ComponentParts FriendsInviteWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(FriendsInviteWidget, _friendsInvitePanel, _searchInvitePanel, _friendList_ButtonUIModule,
              _guildList_ButtonUIModule, _searchFriend_ButtonUIModule);
  return {fields, {}};
}

void FriendsInviteWidget::InitializeWidget() {
  constexpr int kNotOpenYet = 160263;
  Widget::InitializeWidget();
  const auto show = [this](int tab) {
    SetActive(_friendsInvitePanel, tab == 0);
    SetActive(_searchInvitePanel, tab == 1);
  };
  // The order gives the tab numbers that show compares with: 0 for friends, 1 for the search. The
  // guild button is no tab and stays locked.
  tabs_.Bind({_friendList_ButtonUIModule, _searchFriend_ButtonUIModule}, {this, show});
  if (_guildList_ButtonUIModule) _guildList_ButtonUIModule->Lock(TextExtension::GetText(kNotOpenYet));
  tabs_.Select(0);
  Global::NetworkManager()->AskForNews();  // somebody may have said yes meanwhile
}

void FriendsInviteWidget::FinalizeWidget() {
  // Ends all waits, so the next time the window opens the same players can be invited again.
  Global::ContentsManager()->ClearInvitedate();
  Widget::FinalizeWidget();
}
