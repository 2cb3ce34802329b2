#pragma once
#include "engine/SceneObject.h"
#include "engine/Task.h"

// Who knows where the player was going when new content was announced. The root object or one below it has it.
struct SceneAfterPatch {
  virtual ~SceneAfterPatch() = default;
  virtual void LoadNextScene() = 0;
  // Tells the player why it can't be had, and goes back to the login page, which will try again.
  virtual void GiveUp(const std::string& message) = 0;
};

namespace Tolvane::Scenes {

// The scene that stands between two others while new content is downloaded. It doesn't ask the player.
class PatchScene : public Component {
 public:
  void OnCreated() override;

 private:
  Task StartDownload();
};

}  // namespace Tolvane::Scenes
