#pragma once
#include "engine/Device.h"
#include "engine/SceneObject.h"
#include "engine/Task.h"
#include "engine/Time.h"

#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace Engine {

// Everything that lives while the game runs: the scene objects, the clock, the waiting tasks and the device's state.
// One exists at a time; it belongs to the program's main function, or to a test.
class World {
 public:
  World();
  ~World();
  static World& Current();

  // Component types in the order of their updates. Types that aren't named follow, in the order of registration.
  void SetUpdateOrder(std::span<const std::string_view> frame, std::span<const std::string_view> late);

  // One frame; `elapsed` is the real time since the last one, in seconds.
  void RunFrame(double elapsed);

  // At the start of the next frame all objects go that aren't kept across scenes, with their last hooks, and then
  // `build` makes the new scene's objects. They become active together.
  void ChangeScene(std::string name, std::function<void()> build);
  const std::string& SceneName() const { return sceneName_; }

  void Focus(bool focused);
  void Pause(bool paused);
  // The application hooks for its end. The caller then leaves its loop.
  void Quit();

  Clock clock;
  Device device;
  Graphics graphics;
  Scheduler tasks;

 private:
  friend class SceneObject;
  friend class Component;
  friend std::vector<std::pair<Component*, void*>> FindComponentsInScenes(Match match, bool firstOnly);

  std::string sceneName_;
  std::vector<SceneObject*> roots_;
  std::vector<std::vector<Component*>> living_;  // by type number, in the order of their created hooks
  std::vector<Component*> starting_;             // enabled, and waiting for their started hook
};

}  // namespace Engine
