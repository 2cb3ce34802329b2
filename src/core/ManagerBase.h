#pragma once
#include "engine/SceneObject.h"

#include <fmt/core.h>
#include <stdexcept>
#include <string>

// Base of the settings components: one for each manager, on the root object or below it, with the values that the first
// scene gives it.
class ManagerSetting : public Component {};

// What the root object tells its managers. Each hook is empty where a manager doesn't need it.
class Manager {
 public:
  virtual ~Manager() = default;

  virtual void Update() {}
  virtual void LateUpdate() {}
  virtual void FixedUpdate() {}

  // Once, with the settings component that belongs to the manager.
  virtual void OnAppStart(const Ref<ManagerSetting>& managerSetting) = 0;
  virtual void OnAppFocus(bool /*focused*/) {}
  virtual void OnAppPause(bool /*paused*/) {}
  virtual void OnAppQuit() {}
  virtual void OnAppEnd() {}
  virtual void OnLevelStart() {}
  virtual void OnLevelEnd() {}

  // The manager's own object under the root object, if it made one: what it creates hangs there.
  const Ref<SceneObject>& RootObject() const { return rootObject_; }
  void CreateRootObject(std::string name);
  void DestroyRootObject();

 private:
  Ref<SceneObject> rootObject_;
};

template <class T>
class ManagerBase : public Manager {
 public:
  const Ref<T>& Setting() const { return setting_; }
  // A manager's tasks and callbacks belong to its settings component.
  Ref<Component> TaskOwner() const { return setting_; }

 protected:
  Ref<T> setting_;
};

// A manager that lives for the whole run.
template <class T>
class GlobalManager : public ManagerBase<T> {
 public:
  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override {
    this->setting_ = CastTo<T>(managerSetting);
    if (!this->setting_) throw std::invalid_argument(fmt::format("{} is null", TypeName<T>()));
  }
};
