#include "battle/level/Level.h"

#include "battle/level/IngameManager.h"
#include "core/Global.h"

void Level::OnStarted() {
  Global::OnLevelStart();
  Ref<IngameManagerSetting> setting = Host()->GetBelow<IngameManagerSetting>(Visit::All);
  if (!setting) setting = Host()->Add<IngameManagerSetting>();
  ingameManager_ = std::make_shared<::IngameManager>();
  ingameManager_->OnLevelStart(setting);
}

void Level::OnDestroyed() {
  if (ingameManager_) {
    ingameManager_->OnLevelEnd();
    ingameManager_.reset();
    Global::OnLevelEnd();
  }
  instance_ = nullptr;
}

void Level::Update() {
  if (ingameManager_) ingameManager_->Update();
}
