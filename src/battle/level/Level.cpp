/*
 * Ties a battle's manager to the life of the scene's `Level`, which makes it at the start, updates
 * it each frame and ends it on destruction.
 */
#include "battle/level/Level.h"

#include "battle/level/IngameManager.h"
#include "core/Global.h"

// Who opens a battlefield without the root object has it begin later.
void Level::OnStarted() {
  if (!Global::Instance() || ingameManager_) return;
  Global::OnLevelStart();
  InitializeManagers();
}

void Level::InitializeManagers() {
  Ref<IngameManagerSetting> setting = Host()->GetBelow<IngameManagerSetting>(Visit::All);
  // A scene without settings of its own gets a default set.
  if (!setting) setting = Host()->Add<IngameManagerSetting>();
  ingameManager_ = std::make_shared<::IngameManager>();
  ingameManager_->OnLevelStart(setting);
}

void Level::OnDestroyed() {
  if (ingameManager_) {
    // Told before the reset, while `Level::IngameManager()` still finds it.
    ingameManager_->OnLevelEnd();
    ingameManager_.reset();
    Global::OnLevelEnd();
  }
  instance_ = nullptr;
}

void Level::Update() {
  if (ingameManager_) ingameManager_->Update();
}
