#include "network/NetworkManager.h"

#include "base/Numbers.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Bundle.h"

#include <algorithm>

static constexpr Enumerator serverTypes[] = {{"TEST", 0}, {"TOLVANE", 1}};
template <>
struct TypeFor<ServerType> {
  static constexpr Type type = EnumType<ServerType>(serverTypes);
};

// By server type.
static constexpr std::string_view urls[] = {"https://test.quillharbour.example:8443/server_list.json.txt",
                                            "https://update.quillharbour.example/pl/q24_server_list"};

ComponentParts NetworkManagerSetting::Parts() {
  static constexpr Member fields[] = {MEMBER(NetworkManagerSetting, _serverType),
                                      MEMBER(NetworkManagerSetting, ServerListURL)};
  return {.fields = fields};
}

void NetworkManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  if (setting_->ServerListURL.empty()) SetURL(-1);
}

void NetworkManager::SetURL(int forceindex) {
  std::size_t index = static_cast<std::size_t>(forceindex >= 1 ? forceindex : static_cast<int>(setting_->_serverType));
  if (Global::GameManager()->Setting()->buildConfig == BuildConfig::DEBUG) {
    const auto chosen = AssetAs<TextAsset>(FindBuiltIn("ServerURL"));
    const auto type = std::ranges::find(serverTypes, chosen ? Numbers::Trim(chosen->text) : "", &Enumerator::name);
    if (type != std::end(serverTypes)) index = static_cast<std::size_t>(type->value);
  }
  setting_->ServerListURL = urls[index < std::size(urls) ? index : 0];
}

Task NetworkManager::CheckClientVersion(std::string version, std::string url,
                                        Callback<const std::optional<ClientVersion>&> action) {
  const auto request = std::make_shared<HttpRequest>(HttpQuery{.url = std::move(url)});
  co_await request;
  action(request->Error().empty() ? FindClientVersion(request->Body(), version) : std::nullopt);
}
