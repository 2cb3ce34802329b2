#pragma once
#include "engine/SceneObject.h"

#include <map>
#include <string>

// The markers of a kind on the battle's screen: one for each object that asks for it.
template <class Marker>
class KeyedMarkers {
 public:
  Ref<Marker> Find(Engine::ObjectId key) const {
    const auto found = markers_.find(key);
    return found == markers_.end() ? nullptr : found->second;
  }
  // A hidden copy of a template below `parent`. None where the object has a marker, or there is no template.
  Ref<Marker> Make(const Ref<Marker>& source, const Ref<SceneObject>& parent, const Ref<Component>& object,
                   const std::string& kind) {
    if (!source || !object || Find(object.Id())) return nullptr;
    SetActive(source, false);
    const Ref<SceneObject> made = Instantiate(source->Host(), parent);
    made->SetName(object->Host()->Name() + "'s " + kind);
    return markers_[object.Id()] = made->template Get<Marker>();
  }
  void Destroy(Engine::ObjectId key) {
    if (const Ref<Marker> marker = Find(key)) Engine::Destroy(marker->Host());
    markers_.erase(key);
  }
  auto begin() const { return markers_.begin(); }
  auto end() const { return markers_.end(); }

 private:
  std::map<Engine::ObjectId, Ref<Marker>> markers_;
};
