/*
 * Declares the rows, grids and panels that list friends, recommended players and friend requests.
 * Each grid ties a row type to the data it shows, and its panel hands it the whole list. The
 * panels are event handlers: being enabled fills them, and those for friends and requests also
 * follow changes of the player's tables. Rows for friends and requests keep their entry, since
 * their buttons act on it later.
 */
#pragma once
#include "core/EventHanlder.h"
#include "network/requests/FriendRequests.h"
#include "screens/friends/Friendship.h"
#include "ui/lists/EntryGrid.h"

namespace Database::game {
// Declaring it is enough, as this header holds it only through a shared pointer.
struct t_friend;
}

// The panels of the friends window. Each fills itself when its tab is chosen.

// ---- The player's friends

// What a layout lacks of it isn't offered there.
class FriendListElement : public PlayerElement {
 public:
  using Friend = std::shared_ptr<Database::game::t_friend>;

  Ref<ButtonUIModule> _friendShipSend_ButtonUIModule, _breakUp_ButtonUIModule, _whisper_ButtonUIModule,
      _invite_ButtonUIModule;
  Ref<SceneObject> _friendShipSend_Notify;  // while today's gift can still be sent

  // Binds every button anew, so a row can be given another friend at any time.
  void Set(const Friend& t_friend);
  // Sends to the friend in friend_, so Set must have run before.
  void RequestFriendShipSend();
  static void RequestBreakUp(std::int64_t uid);
  static ComponentParts Parts();

 private:
  void Set_FriendShipSend_ButtonUIModule(bool isSent);
  void Set_breakUp_ButtonUIModule();

  // The button actions read it when pressed, and so act on whoever the row shows at that moment.
  Friend friend_;
};

// Adds nothing to its base, but is a type of its own so that it can be registered as one.
class FriendsInviteElement : public FriendListElement {};  // one who may come along

class FriendListGrid : public EntryGrid<FriendListElement, FriendListElement::Friend> {};

class FriendListPanel : public EventHanlder {
 public:
  Ref<FriendListGrid> _friendListGrid;
  Ref<ButtonUIModule> _friendShipSendAll_ButtonUIModule;
  Ref<SceneObject> _emptyFriendsListMessage;

  void Init();
  void RequestFriendShipSendAll();
  void OnEnabled() override;
  void OnCSChangeGameDataTable(const ChangedNames& names) override;
  static ComponentParts Parts();
};

// ---- Players whom the server recommends

class RecommandFriendsElement : public PlayerElement {
 public:
  Ref<ButtonUIModule> _friend_Apply_ButtonUIModule;

  void Set(const FriendRequests::Player& displayGameFriendInfo);
  static ComponentParts Parts();
};

class RecommandFriendsGrid : public EntryGrid<RecommandFriendsElement, FriendRequests::Player> {};

class RecommandFriendsPanel : public EventHanlder {
 public:
  Ref<RecommandFriendsGrid> _recommandFriendsGrid;
  Ref<SceneObject> _emptyFriendsListMessage;

  // Returns before the list is there; the grid is filled when the answer comes.
  void RequestFriendRecommendList();
  void OnEnabled() override;
  static ComponentParts Parts();
};

// ---- Players who want to be friends

class RequestFriendsElement : public PlayerElement {
 public:
  Ref<ButtonUIModule> _friend_Accept_ButtonUIModule, _friend_Deny_ButtonUIModule;

  void Set(const FriendRequests::Application& t_friend_apply);
  void Friend_Accept();
  void Friend_Deny();
  static ComponentParts Parts();

 private:
  // Accepting and denying both send the whole application, not just a uid.
  FriendRequests::Application application_;
};

class RequestFriendsGrid : public EntryGrid<RequestFriendsElement, FriendRequests::Application> {};

class RequestFriendsPanel : public EventHanlder {
 public:
  Ref<RequestFriendsGrid> _requestFriendsGrid;
  Ref<SceneObject> _emptyFriendsListMessage;

  void Init();
  void OnEnabled() override;
  void OnCSChangeGameDataTable(const ChangedNames& names) override;
  static ComponentParts Parts();
};
