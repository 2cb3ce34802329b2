#pragma once
#include "engine/widgets/Layouts.h"
#include "engine/widgets/Letters.h"

// Makes pages and widgets from what the content has for their paths: a layout or a template. Common parts and what is
// shown before the first download are built in. A screen that has neither gets a layout made from its class.
class ScreenMaker {
 public:
  // None where the content is damaged, which the log tells. `asset` is what was loaded for the path, or none.
  Ref<SceneObject> Make(std::string_view path, const Ref<Object>& asset, const Ref<SceneObject>& parent);
  // The same, loaded at once.
  Ref<SceneObject> Load(std::string_view path, const Ref<SceneObject>& parent);

  // The object below which screens lie: as large as the device's.
  static Ref<SceneObject> MakeRoom(std::string name, const Ref<SceneObject>& parent);
  static void FillWithRoom(const Ref<SceneObject>& object);

 private:
  struct Tools;  // what a client without screens never reads
  Tools& Ready();
  std::shared_ptr<Tools> tools_;
};

// In a scene: shows the screen of that path, which takes over the tag of its object.
class SceneScreen : public Component {
 public:
  std::string path;

  void OnCreated() override;
  static ComponentParts Parts();
};
