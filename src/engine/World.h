#pragma once
#include "base/Random.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/NativeBridge.h"
#include "engine/SceneObject.h"
#include "engine/Storage.h"
#include "engine/Task.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/widgets/Canvas.h"
#include "engine/widgets/Overlay.h"
#include "engine/widgets/Pointers.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <string_view>
#include <vector>

namespace Engine {

class AudioSource;
class Bundle;
class Letters;
class PhysicsWorld;

// Everything that lives while the game runs: the scene objects, the clock, the waiting tasks and the device's state.
// One exists at a time; it belongs to the program's main function, or to a test.
class World {
 public:
  World();
  ~World();
  static bool Exists() { return current_; }
  static World& Current() {
    if (!current_) [[unlikely]]
      ThrowNone();
    return *current_;
  }

  // Component types in the order of their updates. Types that aren't listed follow, in the order of registration.
  void SetUpdateOrder(std::span<const ComponentType* const> frame, std::span<const ComponentType* const> late);

  // One frame; `elapsed` is the real time since the last one, in seconds.
  void RunFrame(double elapsed);

  // At the start of the next frame all objects go that aren't kept across scenes, with their last hooks. Then `build`
  // makes the new scene's trees outside the scene, and they enter it together. A later call replaces a waiting one.
  // Gives the change's number.
  using BuildScene = std::function<std::vector<Ref<SceneObject>>()>;
  int ChangeScene(std::string name, BuildScene build);
  bool IsChangeOver(int change) const { return change < lastChange_ || !nextScene_; }
  void CancelChange(int change);  // unless it is over
  const std::string& SceneName() const { return sceneName_; }

  // Trees that were made outside the scene become part of it in one step: of all their components, every created
  // hook comes before the first enabled hook. Below a parent that is being destroyed they end instead.
  void Enter(std::span<const Ref<SceneObject>> trees, const Ref<SceneObject>& parent = {});

  void Focus(bool focused);
  void Pause(bool paused);
  // The application hooks for its end. The caller then leaves its loop.
  void Quit();

  // Draws the frame, between the late updates and the destruction of what is gone. None where nobody looks.
  std::function<void()> draw;

  // What game code may use is handed out by a function of the same name: `Time()`, `ThisDevice()`, `Files()`.
  Clock time;
  Device thisDevice;
  Graphics renderState;
  Input inputs;
  TextInput typing;
  Pointers pointers;
  Overlay overlay;
  std::vector<Ref<Canvas>> canvases;     // the enabled ones
  std::vector<Ref<AudioSource>> sounds;  // the enabled ones
  std::unique_ptr<Letters> letters;      // that texts are written with
  NativeBridge native;
  LogBook log;
  Storage files;
  KeyValueStore preferences;
  Random sharedRandom;
  std::map<ObjectId, std::unique_ptr<Asset>> loadedAssets;  // from bundles
  std::map<std::string, Ref<Material>, std::less<>> builtInMaterials;
  ContentSource contentSource;      // what was downloaded, by path
  std::unique_ptr<Bundle> builtIn;  // what is part of the program, by path
  Scheduler tasks{time};
  PhysicsWorld& Physics();  // made at the first use

 private:
  friend class SceneObject;
  friend class Component;
  friend void SetActive(const Ref<SceneObject>& object, bool active);
  friend void SetEnabled(const Ref<Component>& component, bool enabled);
  friend void Destroy(const Ref<SceneObject>& object);
  friend void Destroy(const Ref<Component>& component);
  friend void DestroyNow(const Ref<SceneObject>& object);
  friend void DestroyNow(const Ref<Component>& component);
  friend std::vector<Ref<SceneObject>> RootObjects();
  friend std::vector<std::pair<Component*, void*>> FindComponentsInScenes(Match match, bool firstOnly);

  // A destroyed object with all below it, or a destroyed component, until its memory is freed.
  struct Doomed {
    SceneObject* object;
    Component* component;
  };

  [[noreturn]] static void ThrowNone();
  void AdvanceClock(double elapsed);
  void TakeOverScene();
  void RunStarts();
  void SortUpdates();
  std::vector<Component*> ActiveComponents() const;
  template <class Hook>
  void TellAll(std::string_view name, const Hook& hook);  // who runs

  // Recomputes what is active below `object`, and runs the hooks that this calls for.
  void Refresh(std::span<SceneObject* const> objects);
  // Brings components up to date with their flags: every created hook first, then enabled and disabled ones.
  void Settle(std::span<Component* const> components);
  void SettleRunning(Component& component);

  // All that goes with it: the objects depth first, and their components.
  struct Family {
    std::vector<SceneObject*> objects;
    std::vector<Component*> components;
  };
  static Family FamilyOf(const Doomed& doomed);

  template <class T>
  void End(const Ref<T>& target, bool now);
  Doomed Doom(SceneObject* object);
  Doomed Doom(Component* component);
  void Forsake(Component& component);
  void StopTasks(const Family& family);
  void RunLastHooks(const Doomed& doomed);
  void DestroyDoomed();
  void FreeMemory();

  static inline World* current_ = nullptr;

  std::string sceneName_;
  std::string nextSceneName_;
  BuildScene nextScene_;
  int lastChange_ = 0;
  std::vector<SceneObject*> roots_;
  std::vector<SceneObject*> outside_;                         // the roots of templates and of trees in the making
  std::deque<std::vector<Component*>> updating_;              // by type number, in the order of their created hooks
  std::vector<Component*> starting_;                          // enabled, and waiting for their started hook
  std::vector<Doomed> doomed_;                                // waiting for their last hooks
  std::vector<Doomed> garbage_;                               // had them; freed at the end of the frame
  std::set<std::uint32_t> staleUpdates_;                      // types whose list holds destroyed components
  std::vector<const ComponentType*> frameFirst_, lateFirst_;  // as they were given
  std::vector<const ComponentType*> frameOrder_, lateOrder_;
  std::size_t sortedTypes_ = 0;
  double fixedTimeDue_ = 0;
  std::unique_ptr<PhysicsWorld> physics_;
};

}  // namespace Engine
