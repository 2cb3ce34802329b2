#pragma once
#include "base/List.h"
#include "engine/Component.h"

#include <string>
#include <string_view>
#include <vector>

namespace GameSlice {
struct DisplayGameTables;
struct GuildRaidRoomInfo;
}  // namespace GameSlice

using ChangedNames = std::vector<std::string_view>;
using GuildRaidRoom = std::shared_ptr<GameSlice::GuildRaidRoomInfo>;
using GuildRaidPlayers = List<std::shared_ptr<GameSlice::DisplayGameTables>>;

// Every event that the whole client hears of, with the parameters of its handler. An answer of the platform's SDK has a
// code and a text.
#define FOR_EACH_EVENT(DO)                                                              \
  DO(OnPageTransitionNotify, const std::string& /*path of the new page*/)               \
  DO(OnCSChangeGameDataTable, const ChangedNames& /*members of the player's state*/)    \
  DO(OnCSChangeSharingStorageDataTable, const ChangedNames&)                            \
  DO(OnCSChangeCashShopDataTable, const ChangedNames&)                                  \
  DO(OnCSChangeGuildDataTable, const ChangedNames&)                                     \
  DO(OnSdkG3dInitialize, int, const std::string&)                                       \
  DO(OnSdkG3dLogin, int, const std::string&, bool /*with another account than before*/) \
  DO(OnSdkG3dTimeOut, int, const std::string&)                                          \
  DO(OnSdkG3dUserCenterLogin, int, const std::string&, bool /*with another account*/)   \
  DO(OnSdkG3dLogout, int, const std::string&)                                           \
  DO(OnSdkG3dUserCenterLogout, int, const std::string&)                                 \
  DO(OnSdkG3dIsVorelUpdated, int, const std::string&)                                   \
  DO(OnSdkG3dWebViewNativeCall, int, const std::string&)                                \
  DO(OnSdkG3dLeave, int, const std::string&)                                            \
  DO(OnSdkG3dContinue, int, const std::string&)                                         \
  DO(OnSdkG3dApplyFriend, int, const std::string&)                                      \
  DO(OnSdkG3dShare, int, const std::string&)                                            \
  DO(OnSdkG3dNotification, int, const std::string&)                                     \
  DO(OnSdkG3dExtendFuncCall, int, const std::string&)                                   \
  DO(OnSdkG3dNotificationFunCall, int, const std::string&)                              \
  DO(OnSdkG3dDL_OnProgress, int, const std::string&)                                    \
  DO(OnSdkG3dDL_OnFinish, int, const std::string&)                                      \
  DO(OnSdkG3dMODE_NEED_UNITED_LOGINFunCall, int, const std::string&)                    \
  DO(OnCSChangeGuildRaidRoomInfo, const GuildRaidRoom&, const GuildRaidPlayers&)        \
  DO(OnCSCloseGuildSession)

// Base of the pages, widgets and other components that hear events. It connects itself while it is enabled.
class EventHanlder : public Component {
 public:
  enum class EventHandlerOrder { Default = 0, Widget = 10, Page = 100 };  // the highest hears first

  virtual EventHandlerOrder GetOrder() const { return EventHandlerOrder::Default; }
  virtual bool HasConnectHandler() const { return true; }  // whether it wants events at all
  bool IsConnected() const { return isConnected_; }        // whether it hears them while it is active
  virtual void OnConnectHandler() {}
  virtual void OnDisconnectHandler() {}

#define DECLARE(Name, ...) \
  virtual void Name(__VA_ARGS__) {}
  FOR_EACH_EVENT(DECLARE)
#undef DECLARE

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class EventHub;
  bool isConnected_ = false;
};
