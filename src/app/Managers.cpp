/*
 * Derives two things from the one list FOR_EACH_MANAGER: the constant table of makers, and the
 * registration of the managers' setting types. A manager added to that list therefore gets both.
 */
#include "app/Managers.h"

#include "app/ConnectPlatform.h"
#include "battle/BattleTypes.h"
#include "battle/character/CharacterManager.h"
#include "core/AssetBundleManager.h"
#include "core/CoreTypes.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/LogManager.h"
#include "core/RecycleManager.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "engine/EngineTypes.h"
#include "multiplayer/ChatManager.h"
#include "multiplayer/MultiplayerTypes.h"
#include "multiplayer/NetworkSceneManager.h"
#include "network/NetworkManager.h"
#include "network/NetworkTest.h"
#include "platform/PluginManager.h"
#include "platform/SdkG3dCallbackMessage.h"
#include "player/ContentsManager.h"
#include "player/NotificationManager.h"
#include "player/PlayerTypes.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "screens/ScreenTypes.h"
#include "screens/quests/TutorialManager.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"
#include "ui/UITypes.h"

namespace {

// The raw pointer is taken before the move, which leaves manager null. It is the address of the T
// itself, so whoever casts it back from void* must name exactly T, not a base.
template <class T>
ManagerMaker::Made Make() {
  auto manager = std::make_unique<T>();
  if constexpr (std::same_as<T, PluginManager>) ConnectPlatform(*manager);
  void* self = manager.get();
  return {std::move(manager), self};
}

// An entry GameManager, for instance, becomes its id, the text "GameManager", the type of
// GameManagerSetting and Make<GameManager>.
constexpr ManagerMaker managers[] = {
#define MAKER(Name) {ManagerId::Name, #Name, &RegisteredType<Name##Setting>, &Make<Name>},
    FOR_EACH_MANAGER(MAKER)
#undef MAKER
};

}  // namespace

std::span<const ManagerMaker> AllManagers() { return managers; }

void RegisterAllTypes() {
  RegisterEngineTypes();
  RegisterComponent<CoroutineDelegator>();
  RegisterCoreTypes();
  RegisterComponent<SdkG3dCallbackMessage>();
  RegisterPlayerTypes();
  RegisterBattleTypes();
  RegisterMultiplayerTypes();
  RegisterUITypes();
  RegisterScreenTypes();
  RegisterComponent<PageManagerSetting, ManagerSetting, SceneAfterPatch>();
// The base named here is what lets ApplyManagerSettings recognise these types as settings. The
// macro can name no further base, unlike the line for PageManagerSetting above.
#define REGISTER(Name) RegisterComponent<Name##Setting, ManagerSetting>();
  FOR_EACH_MANAGER(REGISTER)
#undef REGISTER
#ifndef NDEBUG
  RegisterComponent<NetworkTest>();
#endif
}
