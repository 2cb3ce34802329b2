#include "platform/SdkRequests.h"

#include "base/JsonValues.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "platform/Log.h"
#include "platform/PluginManager.h"
#include "platform/SdkG3d.h"
#include "protocol/Characters.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "tables/CharacterTable.h"
#include "tables/ItemTable.h"
#include "tables/Messages.h"

#include <nlohmann/json.hpp>

using KqHubSdk::Stage3d::ConstProp;
using KqHubSdk::Stage3d::SdkG3d;

static bool IsPhone() { return ThisDevice().platform != Platform::Desktop; }

// Does it on phones only, and says so.
template <class Action>
static bool OnPhone(const Action& action) {
  if (IsPhone()) action();
  return IsPhone();
}

bool SdkG3dInitialize::Send() {
  if (!IsPhone() || !Global::PluginManager()) return false;
  const PluginManagerSetting& setting = *Global::PluginManager()->Setting();
  if (ThisDevice().platform == Platform::IPhone) {
    SdkG3d::setPropStr("GAME_REGION", "CN");
    SdkG3d::setPropStr("GAME_LANGUAGE", "0");
  }
  SdkG3d::setPropInt(ConstProp::HUBSDK_QX_RLM3, 1);
  const std::pair<const char*, std::string> properties[] = {{ConstProp::HUBSDK_QX_RLM3_URL, setting.AccountServiceURL},
                                                            {ConstProp::QX_GAMEID, "q24"},
                                                            {ConstProp::QX_OPEN_LOG_URL, setting.OpenLogURL},
                                                            {ConstProp::QX_LOG_KEY, setting.LogKey}};
  for (const auto& [name, value] : properties) {
    if (!value.empty()) SdkG3d::setPropStr(name, value);
  }
  SdkG3d::setCallbackModule("Global");
  SdkG3d::init();
  SdkG3d::initDL();
  return true;
}

bool SdkG3dLogin::Send() {
  try {
    return OnPhone([] {
      if (Global::DataManager()) KqHubSdk::Log::LoginUI(Global::DataManager()->GetAppVersion());
      SdkG3d::kqLogin();
    });
  } catch (const std::exception& failure) {
    LogError(fmt::format("The platform's login can't be shown: {}", failure.what()));
    return false;
  }
}

bool SdkG3dLogout::Send() { return OnPhone(SdkG3d::kqLogout); }
bool SdkG3dHasLogin::Get() { return IsPhone() && SdkG3d::hasLogin(); }
bool SdkG3dHasLogout::Get() { return IsPhone() && SdkG3d::hasFeature(ConstProp::MODE_HAS_LOGOUT); }
bool SdkG3dIsVorelUpdated::Send() { return OnPhone(SdkG3d::kqIsVorelUpdated); }
bool SdkG3dWebView::Send(const std::string& url) {
  return OnPhone([&url] { SdkG3d::kqOpenWebView(url); });
}

bool SdkG3dUserCenter::Send() {
  if (!IsPhone() || !SdkG3d::hasFeature(ConstProp::MODE_HAS_MANAGER)) return false;
  SdkG3d::kqOpenManager();
  return true;
}

bool SdkG3dOpenExitView::Send(bool& appQuit) {
  appQuit = IsPhone() && !SdkG3d::hasFeature(ConstProp::MODE_EXIT_VIEW);
  return OnPhone([&appQuit] {
    if (!appQuit) SdkG3d::kqOpenExitView();
  });
}

// The SDK's views and reports use the account that the client has confirmed.
static void Confirm(const char* property) { SdkG3d::setPropStr(property, SdkG3d::getPropStr(property).value_or("")); }

bool SdkG3dCompactView::Send(bool isRead) {
  return OnPhone([isRead] {
    Confirm(ConstProp::UID);
    SdkG3d::kqShowCompactView(isRead);
  });
}

bool SdkG3dGameLginSuccess::Send() {
  return OnPhone([] {
    Confirm(ConstProp::UID);
    Confirm(ConstProp::SESSION);
    SdkG3d::kqGameLoginSuccess();
  });
}

// ---- Reports about the player's character

static std::string ClassName(int classType) {
  if (classType < 1 || classType > 4) return fmt::format("Error Class Type = {}", classType);
  return System::Linq::MessageExtentions::UITextMessage(130023 + classType);
}

static Json Balance(int itemId, std::int64_t count) {
  const auto item = TBL::ItemTable::Item::Find(itemId);
  return {{"balanceid", itemId}, {"balancename", item ? item->Name : ""}, {"balacenum", count}};
}

bool SdkG3dUpLoadUserInfo::SendUpLoadUserInfo(UserInfo info) {
  const auto row = TBL::CharacterTable::Character::Find(info.characterId);
  if (!IsPhone() || !Global::PluginManager() || !row) return false;
  Global::PluginManager()->CompleteUserInfo(info);
  const std::string none = "无";
  const std::string balance = Json::array({Balance(100, info.gold), Balance(110, info.cash)}).dump();
  const std::pair<const char*, std::variant<int, std::string>> properties[] = {
      {ConstProp::USERINFO_HOSTID, info.serverId},
      {ConstProp::USERINFO_HOSTNAME, info.serverName},
      {ConstProp::USERINFO_UID, std::to_string(info.uid)},
      {ConstProp::USERINFO_NAME, info.nickName},
      {ConstProp::USERINFO_MENPAI_ID, row->class_type},
      {ConstProp::USERINFO_MENPAI_NAME, ClassName(row->class_type)},
      {ConstProp::UGENDER, none},
      {ConstProp::USERINFO_MENPAI_ROLE_ID, std::to_string(row->character_id)},
      {ConstProp::USERINFO_MENPAI_ROLE_NAME, row->Name},
      {ConstProp::USERINFO_GRADE, info.level},
      {ConstProp::USERINFO_CAPABILITY, info.combatPoint},
      {ConstProp::USERINFO_VIP, 0},
      {ConstProp::USERINFO_BALANCE, balance},
      {ConstProp::USERINFO_BALANCE_ARRAY, balance},
      {ConstProp::USERINFO_GANG_ID, 0},
      {ConstProp::USERINFO_GANG_NAME, none},
      {ConstProp::USERINFO_GANG_ROLE_ID, 0},
      {ConstProp::USERINFO_GANG_ROLE_NAME, none},
      {ConstProp::USERINFO_FRIEND, none},
      {ConstProp::USERINFO_RANKING, none},
      {ConstProp::USERINFO_ROLE_CTIME, fmt::format("{:.15g}", (info.registered - kUnixEpoch).TotalSeconds())},
  };
  for (const auto& [name, value] : properties) {
    if (const int* number = std::get_if<int>(&value)) {
      SdkG3d::setPropInt(name, *number);
    } else {
      SdkG3d::setPropStr(name, std::get<std::string>(value));
    }
  }
  SdkG3d::kqUpLoadUserInfo();
  return true;
}

static UserInfo About(std::int64_t uid, const std::string& nickName, const Database::game::t_character& character) {
  return {.uid = uid,
          .nickName = nickName,
          .characterId = character.character_id,
          .level = character.level,
          .registered = character.regist_date};
}

// What the player's state says; none before there is a character in it.
static std::optional<UserInfo> PresentUser() {
  const auto tables = Global::DataManager() ? Global::DataManager()->GameDataTable() : nullptr;
  if (!tables || tables->m_t_character->character_id == 0) return std::nullopt;
  UserInfo info = About(tables->uid, tables->nick_name, *tables->m_t_character);
  info.gold = tables->m_t_player->gold;
  info.cash = tables->m_t_player->cash + tables->m_t_player->bonus_cash;
  return info;
}

// Where the SDK fails, what it is told of has happened all the same.
static bool Report(const char* stage, const std::optional<UserInfo>& user) {
  if (!IsPhone() || !user) return false;
  try {
    SdkG3d::setPropStr(ConstProp::USERINFO_STAGE, stage);
    return SdkG3dUpLoadUserInfo::SendUpLoadUserInfo(*user);
  } catch (const std::exception& failure) {
    LogError(fmt::format("The platform's SDK takes no report about the character: {}", failure.what()));
    return false;
  }
}

bool SdkG3dUpLoadUserInfo::Send_Enter_Server() {
  const std::optional<UserInfo> user = PresentUser();
  if (Global::PluginManager()) Global::PluginManager()->playing_ = user;
  return Report(ConstProp::USERINFO_STAGE_ENTER_SERVER, user);
}

bool SdkG3dUpLoadUserInfo::Send_Create_Roll(const GameSlice::DisplayGameServerInfo& created) {
  if (!created.m_t_character) return false;
  return Report(ConstProp::USERINFO_STAGE_CREATE_ROLE, About(created.uid, created.nick_name, *created.m_t_character));
}

bool SdkG3dLevelInfo::Send_Level_Up() { return Report(ConstProp::USERINFO_STAGE_LEVEL_UP, PresentUser()); }

bool SdkG3dExit::Send_LEAVE_SERVER() {
  PluginManager* const plugin = Global::PluginManager();
  if (!plugin || plugin->hasExited_ || !plugin->playing_) return false;
  const auto entered = std::exchange(plugin->playing_, std::nullopt);
  const auto present = PresentUser();  // its screen may have released the state already
  return Report(ConstProp::USERINFO_STAGE_LEAVE_SERVER, present ? present : entered);
}

bool SdkG3dExit::Send() {
  PluginManager* const plugin = Global::PluginManager();
  if (!IsPhone() || !plugin || std::exchange(plugin->hasExited_, true)) return false;
  SdkG3d::exit();
  return true;
}
