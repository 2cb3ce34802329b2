#pragma once
#include <array>
#include <cstddef>

// All managers, in the order in which the root object creates them.
// clang-format off
#define FOR_EACH_MANAGER(DO) \
  DO(GameManager) \
  DO(LogManager) \
  DO(AssetBundleManager) \
  DO(RecycleManager) \
  DO(ResourceManager) \
  DO(UIManager) \
  DO(SoundManager) \
  DO(NetworkManager) \
  DO(DataManager) \
  DO(NetworkSceneManager) \
  DO(CharacterManager) \
  DO(NotificationManager) \
  DO(PageManager) \
  DO(ChatManager) \
  DO(PluginManager) \
  DO(ContentsManager) \
  DO(TutorialManager)
// clang-format on

enum class ManagerId : std::size_t {
#define DECLARE(Name) Name,
  FOR_EACH_MANAGER(DECLARE)
#undef DECLARE
      Count
};

// The orders in which managers hear of things. They differ in small ways, and each difference counts.
namespace ManagerOrder {

using enum ManagerId;

// Updates of all three kinds, focus and pause.
inline constexpr std::array Frame = {GameManager,         LogManager,       RecycleManager,    ResourceManager,
                                     PageManager,         SoundManager,     DataManager,       NetworkManager,
                                     NetworkSceneManager, CharacterManager, UIManager,         NotificationManager,
                                     ChatManager,         PluginManager,    AssetBundleManager};

inline constexpr std::array LevelStart = {GameManager,    LogManager,          RecycleManager,    ResourceManager,
                                          PageManager,    SoundManager,        DataManager,       UIManager,
                                          NetworkManager, NetworkSceneManager, CharacterManager,  NotificationManager,
                                          ChatManager,    PluginManager,       AssetBundleManager};

inline constexpr std::array LevelEnd = {GameManager, LogManager,          RecycleManager,      ResourceManager,
                                        PageManager, SoundManager,        NotificationManager, DataManager,
                                        UIManager,   NetworkSceneManager, NetworkManager,      CharacterManager,
                                        ChatManager, PluginManager,       AssetBundleManager};

// When the managers are ended in mid-run. The contents manager stays, and the tutorial manager isn't told.
inline constexpr std::array End = {PluginManager,   NotificationManager, CharacterManager,  NetworkSceneManager,
                                   NetworkManager,  DataManager,         SoundManager,      PageManager,
                                   ResourceManager, RecycleManager,      LogManager,        GameManager,
                                   ChatManager,     UIManager,           AssetBundleManager};

}  // namespace ManagerOrder
