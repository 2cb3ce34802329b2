/*
 * Sends friend operations to the game server, one message for each call. Answers without data of
 * their own are mostly given back with the uid or the object that the caller passed in, so that
 * one callback can serve several players. The two list calls hand over what the server sent
 * instead.
 */
#include "network/requests/FriendRequests.h"

#include "network/Request.h"
#include "protocol/Friends.h"
#include "protocol/Social.h"

using namespace GameSlice::GameServer;

void FriendRequests::RequestFriendShipSend(std::int64_t to_uid, Callback<bool, std::int64_t> received,
                                           RequestFailed exception) {
  // The uid is copied into the lambda, as the answer itself doesn't say whom it was about.
  Ask<FriendShipSend>({{}, to_uid}, [=](bool isDone) { received(isDone, to_uid); }, exception);
}

void FriendRequests::RequestFriendShipSendAll(Callback<bool> received, RequestFailed exception) {
  Ask<FriendShipSendAll>({}, received, exception);
}

void FriendRequests::RequestFriendCancel(std::int64_t to_uid, Callback<bool, std::int64_t> received,
                                         RequestFailed exception) {
  Ask<FriendCancel>({{}, to_uid}, [=](bool isDone) { received(isDone, to_uid); }, exception);
}

void FriendRequests::RequestFriendRecommendList(Callback<bool, const List<Player>&> received, RequestFailed exception) {
  // The list is passed on without a look at `isDone`, so a callback must check the bool before it
  // takes the list as complete.
  Ask<FriendRecommendList>(
      {}, [=](bool isDone, const auto& out) { received(isDone, out.friend_recommend_info_list); }, exception);
}

void FriendRequests::RequestFriendSearch(std::string nick_name, Callback<bool, const List<Player>&> received,
                                         RequestFailed exception) {
  Ask<FriendSearch>(
      {{}, nick_name}, [=](bool isDone, const auto& out) { received(isDone, out.friend_info_list); }, exception);
}

void FriendRequests::RequestFriendApply(Player displayGameFriendInfo, Callback<bool, const Player&> received,
                                        RequestFailed exception) {
  // The player must not be null, since the uid is read at once. The captured pointer keeps the
  // object alive until the answer is in.
  Ask<FriendApply>(
      {{}, displayGameFriendInfo->uid}, [=](bool isDone) { received(isDone, displayGameFriendInfo); }, exception);
}

void FriendRequests::RequestFriendApply(std::int64_t uid, Callback<bool> received, RequestFailed exception) {
  // The same message as above, for callers that have just a uid; they get the bare result.
  Ask<FriendApply>({{}, uid}, received, exception);
}

void FriendRequests::RequestFriendAccept(Application t_friend_apply, Callback<bool, const Application&> received,
                                         RequestFailed exception) {
  // Must come before the uid is read below.
  if (!t_friend_apply) return;
  Ask<FriendAccept>({{}, t_friend_apply->uid}, [=](bool isDone) { received(isDone, t_friend_apply); }, exception);
}

void FriendRequests::RequestFriendAcceptCancel(Application t_friend_apply, Callback<bool, const Application&> received,
                                               RequestFailed exception) {
  if (!t_friend_apply) return;
  Ask<FriendAcceptCancel>({{}, t_friend_apply->uid}, [=](bool isDone) { received(isDone, t_friend_apply); }, exception);
}
