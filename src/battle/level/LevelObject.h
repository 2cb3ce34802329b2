#pragma once
#include "battle/level/LevelSetting.h"
#include "core/SoundObject.h"
#include "engine/Task.h"

#include <string>
#include <vector>

class FxRoot;

// What stands there on one kind of ground.
struct LevelResourceInfo {
  ::LevelType levelType = ::LevelType::Soil;
  std::string resourcePath;
  static const Type type;
};

// A step, which sounds as the level's ground does, or with its own clips where that has none.
class StepSound : public RandomSound {
 public:
  void OnEnabled() override;
};

// A place in a level's scene where something from the content stands: it is loaded when the place is switched on first,
// and its effects begin anew each time.
class LevelObject : public Component {
 public:
  std::string defaultResourcePath;
  std::vector<LevelResourceInfo> levelResourceInfos;  // the first that fits the level's ground comes before the default

  void Play();

  void OnEnabled() override { Play(); }
  static ComponentParts Parts();

 private:
  Task CreateRealObject();

  Ref<SceneObject> realObject_;
  std::vector<Ref<FxRoot>> fxRoots_;
  Task creating_;
};
