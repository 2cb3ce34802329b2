#pragma once
#include "screens/friends/FriendPanels.h"
#include "screens/friends/SearchPanels.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"

// A button that invites somebody into the player's party, and then waits a while; hidden where there is no party.
void BindInvite(const Ref<ButtonUIModule>& button, std::int64_t uid, const std::string& name);

// Takes others along to a party raid: friends, or whoever is found by name.
class FriendsInviteWidget : public Widget {
 public:
  Ref<FriendListPanel> _friendsInvitePanel;
  Ref<SearchInvitePanel> _searchInvitePanel;
  Ref<ButtonUIModule> _friendList_ButtonUIModule, _guildList_ButtonUIModule, _searchFriend_ButtonUIModule;

  void InitializeWidget() override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  static ComponentParts Parts();

 private:
  TabButtons tabs_;
};
