#pragma once
#include "engine/widgets/InputField.h"
#include "network/requests/FriendRequests.h"
#include "network/requests/PartyRaidRequests.h"
#include "screens/friends/Friendship.h"

// A player who was found by name: somebody to be friends with, or to take along to a party raid.
class SearchFriendElement : public PlayerElement {
 public:
  using Raider = std::shared_ptr<GameSlice::DisplayRaidInfo>;

  Ref<Text> _combatPowerText;
  Ref<ButtonUIModule> _friend_Apply_ButtonUIModule, _invite_ButtonUIModule;

  void Set(const FriendRequests::Player& displayGameFriendInfo);
  void Set(const Raider& displayRaidInfo);
  static ComponentParts Parts();
};

// Looks for players by their names. Whenever its tab is chosen it begins empty.
class SearchPanel : public Component {
 public:
  Ref<InputField> _InputField;
  Ref<ButtonUIModule> _confirm_ButtonUIModule;
  Ref<SearchFriendElement> _searchFriendElement;  // made for each player who was found

  void Init();
  void SearchFriend();
  void OnEnabled() override { Init(); }
  static ComponentParts Parts();

 protected:
  virtual void RequestFriendSearch(const std::string& nickname) = 0;
  template <class Player>
  void Show(const List<Player>& players) {
    const auto elements = MakeElements(players.size());
    for (std::size_t i = 0; i < elements.size(); ++i) elements[i]->Set(players[i]);
  }
  static RequestFailed ShowToast();

 private:
  const std::vector<Ref<SearchFriendElement>>& MakeElements(std::size_t count);

  std::vector<Ref<SearchFriendElement>> searchFriendElements_;
};

// For new friends.
class SearchFriendPanel : public SearchPanel {
 protected:
  void RequestFriendSearch(const std::string& nickname) override;
};

// For company in a party raid.
class SearchInvitePanel : public SearchPanel {
 protected:
  void RequestFriendSearch(const std::string& nickname) override;
};
