#pragma once
#include "screens/friends/FriendPanels.h"
#include "screens/friends/SearchPanels.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"

// A button that invites somebody into the player's party, and then waits a while; hidden where there is no party.
void BindInvite(const Ref<ButtonUIModule>& button, std::int64_t uid, const std::string& name);

class FriendsInviteElement : public PlayerElement {
 public:
  Ref<ButtonUIModule> _invite_ButtonUIModule;

  void Set(const FriendListElement::Friend& t_friend);
  static ComponentParts Parts();
};

class FriendsInviteGrid : public EntryGrid<FriendsInviteElement, FriendListElement::Friend> {};

class FriendsInvitePanel : public EventHanlder {
 public:
  Ref<FriendsInviteGrid> _friendsInviteGrid;
  Ref<SceneObject> _emptyFriendsListMessage;

  void Init();
  void OnEnabled() override;
  void OnCSChangeGameDataTable(const ChangedNames& names) override;
  static ComponentParts Parts();
};

// Takes others along to a party raid: friends, or whoever is found by name.
class FriendsInviteWidget : public Widget {
 public:
  Ref<FriendsInvitePanel> _friendsInvitePanel;
  Ref<SearchInvitePanel> _searchInvitePanel;
  Ref<ButtonUIModule> _friendList_ButtonUIModule, _guildList_ButtonUIModule, _searchFriend_ButtonUIModule;

  void InitializeWidget() override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  static ComponentParts Parts();

 private:
  TabButtons tabs_;
};
