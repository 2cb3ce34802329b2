#pragma once
#include "core/ManagerBase.h"
#include "core/ManagerOrder.h"
#include "core/Screens.h"
#include "core/Singleton.h"
#include "engine/Task.h"

#include <array>
#include <memory>
#include <span>
#include <string>
#include <thread>

#define DECLARE(Name) class Name;
FOR_EACH_MANAGER(DECLARE)
#undef DECLARE

// How the root object makes a manager that lives in a folder it doesn't know.
struct ManagerMaker {
  struct Made {
    std::unique_ptr<Manager> manager;
    void* self;  // the manager as its own type
  };
  ManagerId id;
  std::string_view name;
  const ComponentType& (*settingType)();
  Made (*make)();
};

// The root object: it lives for the whole run, makes the managers in their order, hands them out and drives them.
// A manager can be had from the moment in which it is made, also by its own start hook; before that it is null.
class Global final : public SingletonComponent<Global> {
 public:
#define DECLARE(Name) \
  static ::Name* Name() { return static_cast<::Name*>(Self(ManagerId::Name)); }
  FOR_EACH_MANAGER(DECLARE)
#undef DECLARE

  static Ref<Engine::SceneObject> SceneObject() { return Instance() ? Instance()->Host() : nullptr; }
  static bool IsMainThread() { return std::this_thread::get_id() == MainThread; }

  // Who shows the player something. None puts the silent ones back.
  static ::Screens& Screens();
  static void SetScreens(::Screens* screens) { screens_ = screens; }

  // All managers have started. Where one failed to, none of them hears of frames.
  static bool IsInitialised() { return Instance() && Instance()->isInitialised_; }

  // A battle level has begun or ends; until its end the client is in the game.
  static bool IsInGame() { return Instance() && Instance()->isInGame_; }
  static void OnLevelStart();
  static void OnLevelEnd();

  // Starts a routine for code that owns no component: without an owner it belongs to the game manager's settings.
  static Task StartCoroutine(Task routine, Ref<Component> owner = {});
  static void StopCoroutine(const Task& coroutine);

  // Ends the managers in mid-run and forgets them.
  static void DeinitializeManagers();

  bool UseCustomRandomSeed = false;
  int CustomRandomSeed = 0;

  static ComponentParts Parts();
  void OnCreated() override;
  void Update() override;
  void LateUpdate() override;
  void FixedUpdate() override;
  void OnApplicationFocus(bool focused) override;
  void OnApplicationPause(bool paused) override;
  void OnApplicationQuit() override;

  // Set by the program before the first scene.
  static inline std::span<const ManagerMaker> ManagerMakers;

  static inline std::thread::id MainThread;

  // What many parts of the game set and read.
  static inline bool IsDeviceSpecInfoTableRegistered = false;  // the device's model is a known one
  static inline bool DisableHighGraphicQuality = false;        // every quality asked for becomes the lowest
  static inline bool DisableImageEffect = false;
  static inline bool DestroyRecycleObjectImmediately = false;  // pooled objects and buffs end without their delay
  static inline bool IsGameStart = false;                      // a battle is running
  static inline bool IsGameOver = false;
  static inline bool IsTutorial_Ing = false;
  static inline std::string HubSdkVersion;

 private:
  static void* Self(ManagerId id);
  void CreateManagers();
  void CreateManager(const ManagerMaker& maker);
  // Calls a hook of the managers that exist, in the given order. One that fails is reported, and the others still hear.
  template <class... Parameters, class... Arguments>
  void Tell(std::span<const ManagerId> order, void (Manager::*hook)(Parameters...), Arguments... arguments);

  std::array<ManagerMaker::Made, static_cast<std::size_t>(ManagerId::Count)> managers_{};
  // Their callbacks and tasks belong to the settings components, which are still there, so their memory must be too.
  std::vector<std::unique_ptr<Manager>> ended_;
  static inline ::Screens* screens_ = nullptr;
  bool isInGame_ = false;
  bool isInitialised_ = false;
};
