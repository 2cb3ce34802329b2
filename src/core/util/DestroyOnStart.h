#pragma once
#include "engine/SceneObject.h"

// For objects that a scene holds only for its authors: they are gone before the scene begins.
class DestroyOnStart : public Component {
 public:
  void OnCreated() override {
    SetActive(Host(), false);
    Destroy(Host());
  }
};
