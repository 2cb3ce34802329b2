#pragma once
#include "battle/Forward.h"
#include "core/Singleton.h"

#include <memory>

// In every battle's scene: with it the battle begins and ends.
class Level : public SingletonComponent<Level> {
 public:
  // That of the present battle; null outside one.
  static ::IngameManager* IngameManager() { return instance_ ? instance_->ingameManager_.get() : nullptr; }
  void InitializeManagers();

  void OnCreated() override { instance_ = this; }
  void OnStarted() override;
  void OnDestroyed() override;
  void Update() override;

 private:
  std::shared_ptr<::IngameManager> ingameManager_;
};
