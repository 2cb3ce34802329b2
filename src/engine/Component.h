#pragma once
#include "engine/Object.h"

#include <cstdint>
#include <string_view>
#include <utility>

namespace Engine {

struct TaskLinks;

// A piece of behaviour on a scene object. Its life: created, enabled, started, updates, disabled, destroyed.
// A hook that throws ends alone; the error log says whose it was.
class Component : public Object {
 public:
  Component() = default;
  ~Component() override;

  Ref<SceneObject> Host() const;
  const ComponentType& Type() const { return *type_; }

  // Its own flag; whether it runs also depends on its host.
  bool IsEnabled() const { return enabled_; }
  bool IsActiveAndEnabled() const;

  // Once, when the host is first active in the scene, inside the call that makes it so.
  virtual void OnCreated() {}
  // Inside the call that switches the component on or off in the scene.
  virtual void OnEnabled() {}
  virtual void OnDisabled() {}
  // Once, before the first update and never inside the call that added the component: set its fields first.
  virtual void OnStarted() {}
  virtual void OnDestroyed() {}
  // When its object stops being active in the scene, also while the component itself is switched off.
  virtual void OnDeactivated() {}

  virtual void Update() {}
  virtual void LateUpdate() {}
  virtual void FixedUpdate() {}

  virtual void OnApplicationFocus(bool /*focused*/) {}
  virtual void OnApplicationPause(bool /*paused*/) {}
  virtual void OnApplicationQuit() {}

 private:
  friend class SceneObject;
  friend class World;
  friend class Scheduler;
  friend struct UpdateLoop;
  friend void SetEnabled(const Ref<Component>& component, bool enabled);

  const ComponentType* type_ = nullptr;
  SceneObject* host_ = nullptr;
  bool enabled_ = true;
  bool created_ = false;
  bool running_ = false;  // between its enabled and disabled hooks
  bool started_ = false;
  bool updates_ = false;  // running, started and not destroyed: asked before each update
  bool doomed_ = false;
  TaskLinks* tasks_ = nullptr;  // the scheduler's
};

void SetEnabled(const Ref<Component>& component, bool enabled);

// Reports the exception that ended a component's hook or task; called inside a catch.
void ReportHookError(const Component& component, std::string_view hook);

// Runs a hook of a component, which may be known by one of its interfaces alone. One that throws ends alone.
template <class Owner, class Hook>
void RunHook(const Owner& owner, std::string_view name, const Hook& hook) {
  try {
    hook();
  } catch (...) {
    ReportHookError(dynamic_cast<const Component&>(owner), name);
  }
}

}  // namespace Engine
