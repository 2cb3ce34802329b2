/*
 * Declares the friends window, which holds a panel for each tab and shows the one that is chosen.
 */
#pragma once
#include "screens/friends/FriendPanels.h"
#include "screens/friends/SearchPanels.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"

// The player's friends, and the ways to more of them.
class FriendsWindowWidget : public Widget {
 public:
  // The values are also the tab numbers, so a new panel needs its button at the same place in the
  // list given to tabs_.
  enum class FriendPanelType : std::int32_t { my = 0, recommend = 1, request = 2, search = 3 };

  Ref<FriendListPanel> _friendListPanel;
  Ref<RecommandFriendsPanel> _recommandFriendsPanel;
  Ref<RequestFriendsPanel> _requestFriendsPanel;
  Ref<SearchFriendPanel> _serchFriendPanel;
  Ref<Text> _friendShipPointText, _friendCountText;
  Ref<ButtonUIModule> _friendList_ButtonUIModule, _recommendList_ButtonUIModule, _requestList_ButtonUIModule,
      _searchFriend_ButtonUIModule;

  void InitializeWidget() override;
  using Widget::InitializeWidget;
  void OnList(FriendPanelType friendPanelType);
  // Any change rewrites both texts, whichever table it names.
  void OnCSChangeGameDataTable(const ChangedNames&) override { SetTexts(); }
  static ComponentParts Parts();

 private:
  void SetTexts();

  TabButtons tabs_;
};
