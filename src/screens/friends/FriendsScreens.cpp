/*
 * Registers the component types of the friends screens, most of them with the type they build on.
 * Such a type from this group comes before those that name it, as PlayerElement does before its
 * rows and SearchPanel before its two panels.
 */
#include "screens/ScreenTypes.h"
#include "screens/friends/FriendsInviteWidget.h"
#include "screens/friends/FriendsWindowWidget.h"
#include "screens/friends/UserInfoWidget.h"

void RegisterFriendsScreens() {
  RegisterComponent<PlayerElement, DynamicListElement>();
  RegisterComponent<FriendListElement, PlayerElement>();
  // In code the grids derive from EntryGrid, but they are registered with DynamicListGrid.
  RegisterComponent<FriendListGrid, DynamicListGrid>();
  RegisterComponent<FriendListPanel, EventHanlder>();
  RegisterComponent<RecommandFriendsElement, PlayerElement>();
  RegisterComponent<RecommandFriendsGrid, DynamicListGrid>();
  RegisterComponent<RecommandFriendsPanel, EventHanlder>();
  RegisterComponent<RequestFriendsElement, PlayerElement>();
  RegisterComponent<RequestFriendsGrid, DynamicListGrid>();
  RegisterComponent<RequestFriendsPanel, EventHanlder>();
  RegisterComponent<SearchFriendElement, PlayerElement>();
  RegisterComponent<SearchPanel>();
  RegisterComponent<SearchFriendPanel, SearchPanel>();
  RegisterComponent<SearchInvitePanel, SearchPanel>();
  RegisterComponent<FriendsWindowWidget, Widget>();
  // Needs its own entry although it adds nothing to FriendListElement.
  RegisterComponent<FriendsInviteElement, FriendListElement>();
  RegisterComponent<FriendsInviteWidget, Widget>();
  RegisterComponent<RedisCompanionElement>();
  RegisterComponent<UserInfoWidget, Widget>();
}
