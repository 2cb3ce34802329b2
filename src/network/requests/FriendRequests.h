/*
 * Declares what a player can ask of the server about friends: sending gifts of friendship, finding
 * people, and applying, accepting or refusing. Callbacks get the success flag first, then whatever
 * the answer is about. Objects are passed as shared pointers, so a pending request can hold on to
 * them.
 */
#pragma once
#include "network/RequestTypes.h"

namespace Database::game {
// A declaration is enough here, as a shared_ptr can be copied and passed without the full type.
struct t_friend_apply;
}
namespace GameSlice {
struct DisplayGameFriendInfo;
}

// Friends. Lists come with a failure too, as far as the server sent them.
struct FriendRequests {
  using Player = std::shared_ptr<GameSlice::DisplayGameFriendInfo>;
  using Application = std::shared_ptr<Database::game::t_friend_apply>;

  void RequestFriendShipSend(std::int64_t to_uid, Callback<bool, std::int64_t> received, RequestFailed exception);
  void RequestFriendShipSendAll(Callback<bool> received, RequestFailed exception);
  void RequestFriendCancel(std::int64_t to_uid, Callback<bool, std::int64_t> received, RequestFailed exception);
  void RequestFriendRecommendList(Callback<bool, const List<Player>&> received, RequestFailed exception);
  void RequestFriendSearch(std::string nick_name, Callback<bool, const List<Player>&> received,
                           RequestFailed exception);
  // Needs a player that isn't null; the callback gets the same object back.
  void RequestFriendApply(Player displayGameFriendInfo, Callback<bool, const Player&> received,
                          RequestFailed exception);
  // The argument picks the overload: an integer comes here, a player pointer or nullptr goes to
  // the one above.
  void RequestFriendApply(std::int64_t uid, Callback<bool> received, RequestFailed exception);
  // Without an application nothing is asked, and nobody hears.
  void RequestFriendAccept(Application t_friend_apply, Callback<bool, const Application&> received,
                           RequestFailed exception);
  void RequestFriendAcceptCancel(Application t_friend_apply, Callback<bool, const Application&> received,
                                 RequestFailed exception);
};
