#pragma once
#include "engine/SceneObject.h"
#include "engine/Task.h"

#include <functional>
#include <future>
#include <string>
#include <string_view>
#include <vector>

// Object trees as text, kept as JSON in the content:
//
//   {"name": "Lamp", "tag": "Light", "layer": 2, "active": false,
//    "position": [0, 1, 0], "rotation": [90, 0, 0], "scale": [1, 1, 1],
//    "components": ["Flicker", {"LampSwitch": {"enabled": false, "bulb": "Arm/Bulb", "watts": 40}}],
//    "children": [...]}
//
// Only the name is needed. A component's fields are those of its registration; enumerators go by name, structs as
// objects or lists. A reference is the path of an object from the tree's top ("." is the top itself), or of an asset in
// the content or in the program. What can't be read raises an exception that names the file, the object and the field.
//
// With "like": "Weapons/Lamp_Model" an object begins as a copy of that template of the content. The children that came
// with it can be named again, to add to them.
namespace Engine {

// A tree outside the scene, made from its text. `source` names the text in errors.
Ref<SceneObject> ReadTemplate(std::string_view text, std::string_view source);

// The trees of the scene of that name, outside the scene. The content's folder "scenes" holds a list of trees for each.
std::vector<Ref<SceneObject>> ReadScene(std::string_view name);

// A scene on its way: read in the background, then it takes over. Dropping it before that keeps the present scene.
// Where its file is missing or damaged the present scene stays too, and whoever waits gets the exception. So he does
// where its trees can't be made, such as for want of a template; but then the scene is there, and empty.
class SceneLoad : public WaitObject {
 public:
  explicit SceneLoad(std::string name);
  ~SceneLoad() override;
  bool keepWaiting() const override;

 private:
  using MakeTrees = std::function<std::vector<Ref<SceneObject>>()>;

  std::string name_;
  mutable std::future<MakeTrees> text_;
  mutable int change_ = 0;  // the world's number for it, once it has been read
  const std::shared_ptr<std::exception_ptr> failure_ = std::make_shared<std::exception_ptr>();
};

// Sets a registered field from JSON; what isn't JSON, or no JSON text for a field that is a text, counts as it stands.
// References can't be set so.
void SetField(Component& component, std::string_view field, std::string_view text);

}  // namespace Engine
