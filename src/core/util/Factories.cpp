/*
 * Finds scene objects by tag or name, hangs them under others and sets their layers. Collecting by
 * several names and setting the layers of a subtree share one recursive walk, which handles an
 * object before its children, and each caller chooses whether inactive branches belong to it. The
 * searches by name return nothing when the start is null or not active in the scene.
 */
#include "core/util/Factories.h"

#include <algorithm>

namespace {

// The object and those below it, depth first; `visit` decides about inactive ones below the top.
template <class Action>
void ForEachBelow(const Ref<SceneObject>& object, Visit visit, const Action& action) {
  action(object);
  for (const Ref<SceneObject>& child : object->Children()) {
    // An inactive child that is skipped takes its whole subtree with it, active objects included.
    if (visit == Visit::All || child->IsActiveSelf()) ForEachBelow(child, visit, action);
  }
}

}  // namespace

namespace Pattern {

Ref<SceneObject> SceneObjectFactory::FindRootSceneObject(std::string_view tag) {
  const auto roots = RootObjects();
  const auto found = std::ranges::find_if(roots, [tag](const auto& root) { return root->Tag() == tag; });
  return found == roots.end() ? nullptr : *found;
}

Ref<SceneObject> SceneObjectFactory::FindChildSceneObject(const Ref<SceneObject>& fromSceneObject,
                                                          std::string_view withName) {
  if (!fromSceneObject || !fromSceneObject->IsActiveInScene()) return nullptr;
  return fromSceneObject->FindBelow(withName);
}

std::vector<Ref<SceneObject>> SceneObjectFactory::FindChildSceneObjects(const Ref<SceneObject>& fromSceneObject,
                                                                        const std::vector<std::string>& withNames) {
  std::vector<Ref<SceneObject>> found;
  if (!fromSceneObject || !fromSceneObject->IsActiveInScene()) return found;
  ForEachBelow(fromSceneObject, Visit::Active, [&](const Ref<SceneObject>& object) {
    // Inserts as many copies as the name occurs in the list: with "A", "A", "B" an object named
    // "A" is added twice, and one named "C" not at all.
    found.insert(found.end(), static_cast<std::size_t>(std::ranges::count(withNames, object->Name())), object);
  });
  return found;
}

Ref<SceneObject> SceneObjectFactory::AddChild(const Ref<SceneObject>& fromParent, const Ref<SceneObject>& fromChild) {
  if (!fromParent || !fromChild) return nullptr;
  // The parent must be set first, since the local values below are relative to it.
  fromChild->SetParent(fromParent, Placement::KeepLocal);
  fromChild->SetLocalPosition({});
  fromChild->SetLocalRotation({});
  fromChild->SetLocalScale({1, 1, 1});
  // Only the child itself changes its layer; the objects below it keep theirs.
  fromChild->SetLayer(fromParent->Layer());
  return fromChild;
}

void SceneObjectFactory::SetLayer(const Ref<SceneObject>& fromSceneObject, int layerNumber, bool isChildren) {
  if (!fromSceneObject) return;
  if (!isChildren) return fromSceneObject->SetLayer(layerNumber);
  ForEachBelow(fromSceneObject, Visit::All, [=](const Ref<SceneObject>& object) { object->SetLayer(layerNumber); });
}

}  // namespace Pattern

void SceneObjectUtil::PropagateLayer(const Ref<SceneObject>& sceneObject, int layerID) {
  // The object must exist, as the walk uses it without a check. Inactive branches keep their
  // layers, unlike with SetLayer.
  ForEachBelow(sceneObject, Visit::Active, [=](const Ref<SceneObject>& object) { object->SetLayer(layerID); });
}
