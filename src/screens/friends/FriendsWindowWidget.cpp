/*
 * Runs the friends window: four tabs with a panel each, and the texts for friendship points and
 * the number of friends. It opens on the player's own friends. Choosing a tab only switches panels
 * on and off, as the panels load their own content when enabled.
 */
#include "screens/friends/FriendsWindowWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "network/NetworkManager.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"

ComponentParts FriendsWindowWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(FriendsWindowWidget, _friendListPanel, _recommandFriendsPanel, _requestFriendsPanel, _serchFriendPanel,
              _friendShipPointText, _friendCountText, _friendList_ButtonUIModule, _recommendList_ButtonUIModule,
              _requestList_ButtonUIModule, _searchFriend_ButtonUIModule);
  return {fields, {}};
}

void FriendsWindowWidget::InitializeWidget() {
  Widget::InitializeWidget();
  SetTexts();
  // The buttons must stand in the order of FriendPanelType, since the tab number is cast to it:
  // the third button gives 2, which is request.
  tabs_.Bind({_friendList_ButtonUIModule, _recommendList_ButtonUIModule, _requestList_ButtonUIModule,
              _searchFriend_ButtonUIModule},
             {this, [this](int tab) { OnList(static_cast<FriendPanelType>(tab)); }});
  tabs_.Select(static_cast<int>(FriendPanelType::my));
  Global::NetworkManager()->AskForNews();  // somebody may have asked meanwhile
}

void FriendsWindowWidget::OnList(FriendPanelType friendPanelType) {
  using enum FriendPanelType;
  // Each panel is compared with the same value, so one at most is active.
  SetActive(_friendListPanel, friendPanelType == my);
  SetActive(_recommandFriendsPanel, friendPanelType == recommend);
  SetActive(_requestFriendsPanel, friendPanelType == request);
  SetActive(_serchFriendPanel, friendPanelType == search);
}

void FriendsWindowWidget::SetTexts() {
  const auto& player = *Global::DataManager()->GameDataTable();
  // Without a player row the points are shown as 0.
  SetText(_friendShipPointText,
          StringUtil::Format("{0:n0}", player.m_t_player ? player.m_t_player->friendship_point : 0));
  SetText(_friendCountText, StringUtil::Format("{0:n0} / {1:n0}", Friendship::Count(), Friendship::Limit()));
}
