#pragma once
#include "engine/ComponentType.h"
#include "engine/SceneObject.h"

// A piece of a screen that is shown and hidden as one. Whoever derives from it adds a function that fills it and enters
// it; filling it again draws it anew.
struct IBaseUIModule {
  virtual ~IBaseUIModule() = default;
  virtual void OnEnterModule() = 0;
  virtual void OnExitModule() = 0;
  virtual void OnRefreshModule() {}
};

// A member of its screen, with a panel that is switched on and off.
class SimpleUIModule : public IBaseUIModule {
 public:
  Ref<SceneObject> panel;

  void OnEnterModule() override;
  void OnExitModule() override;  // also of one that was never entered

  static const Type type;

 protected:
  virtual void OnDispose() {}
  virtual void ConnectEventsListener() {}
  virtual void DisconnectEventsListener() {}

 private:
  bool enter_ = false;
};

// A module without a panel: it only ends what it has begun.
class CommunicationUIModule : public IBaseUIModule {
 public:
  void OnEnterModule() override {}
  void OnExitModule() override { OnDispose(); }

 protected:
  virtual void OnDispose() {}
};

// A component whose panel stays active while it is hidden, so that what it does goes on.
class MonoUIModule : public Component, public IBaseUIModule {
 public:
  Ref<SceneObject> panel;  // its own object, unless it is set

  void OnEnterModule() override;
  void OnExitModule() override;
  static ComponentParts Parts();

 protected:
  virtual void OnDispose() {}
  void ActivatePanel(bool isActive);

 private:
  bool enter_ = false;
};
