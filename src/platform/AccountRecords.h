#pragma once
#include "base/JsonValues.h"

#include <cstdint>
#include <string>
#include <vector>

// What the client and the platform's SDK tell each other of accounts, as JSON.
namespace KqHubSdk::Stage3d {

// An account in a list of friends, of players to invite, or in a ranking.
struct AccountInfo {
  std::string accountId;
  std::string idType;
  std::string nickname;
  std::string icon;
  bool inGame = false;
  double rankScore = 0;
  std::int64_t rank = 0;
  std::string remark;

  // Throws where a member is missing or of another type. Numbers and truths may also come as texts.
  static AccountInfo fromJsonData(const Json& json);
  static std::vector<AccountInfo> ListFromJsonData(const Json& json);
  Json toJsonData() const;  // without the remark, which is the player's own
};

struct ShareInfo {
  static constexpr char SCOPE_TOUSER[] = "SCOPE_TOUSER", SCOPE_MULTIUSER[] = "SCOPE_MULTIUSER",
                        SCOPE_CIRCLE[] = "SCOPE_CIRCLE";
  static constexpr char TYPE_INVITE[] = "TYPE_INVITE", TYPE_IMAGE[] = "TYPE_IMAGE", TYPE_LINK[] = "TYPE_LINK",
                        TYPE_VIDEO[] = "TYPE_VIDEO";

  std::string shareScope;
  std::string shareType;
  std::string toUser;
  std::string title;
  std::string desc;
  std::string image;
  std::string text;
  std::string link;
  std::vector<std::string> toUserList;
  // On Android.
  std::string g3dshareThumb;
  std::string g3dShareBitmap;
  int shareChannel = 0;
  // On iOS.
  std::string shareCommunity;
  std::string localImage;

  Json ToJsonData() const;
};

struct QueryRankInfo {
  static constexpr char QUERY_RANK_TYPE_SCORE[] = "QUERY_RANK_TYPE_SCORE",
                        QUERY_RANK_TYPE_GRADE[] = "QUERY_RANK_TYPE_GRADE",
                        QUERY_RANK_SCOPE_ALL[] = "QUERY_RANK_SCOPE_ALL",
                        QUERY_RANK_SCOPE_FRIEND[] = "QUERY_RANK_SCOPE_FRIEND";

  std::string queryRankType;
  std::string queryRankScope;

  Json ToJsonData() const;
};

}  // namespace KqHubSdk::Stage3d
