#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
struct LogInfo;
struct RedisCharacter;
struct SinglegameRanker;
}  // namespace GameSlice

// The player's place in the campaign ranking.
struct CampaignRankBasicInfo {
  int _myScore = 0;
  int _myHighScore = 0;
  int _myRating = 0;         // the rank
  double _myRatingRate = 0;  // the rank as a share of all players
  std::int64_t _remainTime = 0;
};

// The account's characters, from their list to a signed-in one and back, and other players' profiles.
struct CharacterRequests {
  Callback<const List<int>&> TakeEventIds;  // told at the login

  void RequestGameServerInfo(Callback<bool> received, RequestFailed exception);
  void RequestCreateCharacter(int character_id, std::string nick_name, std::vector<std::int64_t> customize_data,
                              std::shared_ptr<GameSlice::LogInfo> logInfo, Callback<bool> received,
                              RequestFailed exception);
  // Refused at once while a character is signed in. Tells the access token.
  void RequestLoginCharacter(Callback<bool, std::int64_t> received, RequestFailed exception);
  // Hands the command back, which says why.
  void RequestLogoutCharacter(std::string command, Callback<const std::string&, bool> received,
                              RequestFailed exception);
  using Profile = std::shared_ptr<GameSlice::RedisCharacter>;
  void RequestCharacterInfo(std::int64_t character_uid, Callback<std::int64_t, const Profile&, bool> received,
                            RequestFailed exception);
  void RequestCharacterInfo(int character_uid, Callback<bool> received, RequestFailed exception);
  using Rankers = List<std::shared_ptr<GameSlice::SinglegameRanker>>;
  void RequestCampaignRankInfosAsync(bool forceRquest,
                                     Callback<const CampaignRankBasicInfo&, const Rankers&, bool> received,
                                     RequestFailed exception);
};
