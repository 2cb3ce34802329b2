/*
 * Reports the steps on the way into the game as JSON events. Each public method lists its own
 * members, and Send puts the common ones before them and hands the text to the SDK. The device id
 * is asked of the SDK for every event, so a call can throw before anything is sent.
 */
#include "platform/Log.h"

#include "base/DateTime.h"
#include "base/JsonValues.h"
#include "engine/device/Device.h"
#include "platform/SdkG3d.h"

#include <nlohmann/json.hpp>

using KqHubSdk::Stage3d::SdkG3d;

// Whole seconds since the Unix epoch in UTC; the division drops the fraction, so 1.9 becomes 1.
static std::int64_t CTime() { return (DateTime::UtcNow() - kUnixEpoch).Ticks() / TimeSpan::kTicksPerSecond; }

// The platform reads the members in the order in which each event has them.
static void Send(const char* type, const Json& members) {
  // The order survives only if Json keeps insertion order, as nlohmann's ordered_json does; its
  // default type sorts the keys. An event's member with one of these three names would replace the
  // common value.
  Json event = {{"project", "q24"}, {"source", "tolvane_p1"}, {"type", type}};
  event.update(members);
  SdkG3d::KXTM(event.dump());
}

void KqHubSdk::Log::Activation(const std::string& app_ver) {
  // The time comes before the udid in this event, while the others begin with the udid.
  Send("Activation", {{"active_time", CTime()},
                      {"udid", SdkG3d::getUdid()},
                      {"device_model", ThisDevice().model},
                      {"app_ver", app_ver}});
}

void KqHubSdk::Log::LoginUI(const std::string& app_ver) {
  Send("LoginUI", {{"udid", SdkG3d::getUdid()},
                   {"reach_login_time", CTime()},
                   {"device_model", ThisDevice().model},
                   {"app_ver", app_ver}});
}

void KqHubSdk::Log::Identification(const std::string& app_ver, const std::string& account_id) {
  // The time has the same key as in LoginUI but is taken anew, so the two events can differ.
  Send("Identification", {{"udid", SdkG3d::getUdid()},
                          {"reach_login_time", CTime()},
                          {"account_id", account_id},
                          {"device_model", ThisDevice().model},
                          {"app_ver", app_ver}});
}

void KqHubSdk::Log::Load(const std::string& app_ver, int load_time_long_sec, const std::string& account_id,
                         const std::string& old_accountid) {
  // load_time_long is a duration in seconds from the caller, whereas reach_game_time is the moment
  // of this call.
  Send("Load", {{"udid", SdkG3d::getUdid()},
                {"load_time_long", load_time_long_sec},
                {"reach_game_time", CTime()},
                {"device_model", ThisDevice().model},
                {"app_ver", app_ver},
                {"account_id", account_id},
                {"old_accountid", old_accountid}});
}
