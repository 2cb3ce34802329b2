/*
 * Converts accounts, shares and ranking queries between structs and the SDK's JSON. Reading is
 * strict about which members exist but lenient about how numbers and truths are written, as
 * PlainText turns either form into text first. Writing uses the key names the SDK expects, which
 * for shares depend on the device's platform.
 */
#include "platform/AccountRecords.h"

#include "base/Numbers.h"
#include "engine/device/Device.h"

#include <nlohmann/json.hpp>
#include <strings.h>

namespace KqHubSdk::Stage3d {

// A value's text, whether the SDK sent it as one or not.
static std::string PlainText(const Json& value) { return value.is_string() ? value.get<std::string>() : value.dump(); }

AccountInfo AccountInfo::fromJsonData(const Json& json) {
  const auto text = [&json](const char* name) { return json.at(name).get<std::string>(); };
  // Designated initializers must follow the order of the struct's fields. For inGame, true, "true"
  // and "True" all count as true, and anything else, such as 1, as false. A rank may be 3 or "3",
  // but its text has to be a number, since value() is taken without a check.
  return {.accountId = text("accountId"),
          .idType = text("idType"),
          .nickname = text("nickname"),
          .icon = text("icon"),
          .inGame = strcasecmp(PlainText(json.at("inGame")).c_str(), "true") == 0,
          .rankScore = Numbers::Read<double>(PlainText(json.at("rankScore"))).value(),
          .rank = Numbers::Read<std::int64_t>(PlainText(json.at("rank"))).value(),
          .remark = text("remark")};
}

std::vector<AccountInfo> AccountInfo::ListFromJsonData(const Json& json) {
  std::vector<AccountInfo> accounts;
  // One account that can't be read throws and loses the whole list; an empty array gives an empty
  // list.
  for (const Json& account : json) accounts.push_back(fromJsonData(account));
  return accounts;
}

Json AccountInfo::toJsonData() const {
  // fromJsonData can't read this back, because it requires the remark.
  return {{"accountId", accountId}, {"idType", idType},       {"nickname", nickname}, {"icon", icon},
          {"inGame", inGame},       {"rankScore", rankScore}, {"rank", rank}};
}

Json ShareInfo::ToJsonData() const {
  Json json = {{"toUser", toUser},
               {"title", title},
               {"desc", desc},
               {"image", image},
               {"text", text},
               {"link", link},
               {"toUserList", Json(toUserList).dump()}};  // the SDK takes the list as a text
  // The same two fields go out as "scope" and "type" on Android, but as "shareScope" and
  // "shareType" on iPhone. Other platforms get just the common members above.
  if (ThisDevice().platform == Platform::Android) {
    json.update({{"g3dshareThumb", g3dshareThumb},
                 {"g3dShareBitmap", g3dShareBitmap},
                 {"scope", shareScope},
                 {"type", shareType},
                 {"shareChannel", shareChannel}});
  } else if (ThisDevice().platform == Platform::IPhone) {
    json.update({{"localImage", localImage},
                 {"shareScope", shareScope},
                 {"shareType", shareType},
                 {"shareCommunity", shareCommunity}});
  }
  return json;
}

Json QueryRankInfo::ToJsonData() const {
  return {{"queryRankType", queryRankType}, {"queryRankScope", queryRankScope}};
}

}  // namespace KqHubSdk::Stage3d
