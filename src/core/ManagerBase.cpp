/*
 * Makes a manager's own object under the global root object, and destroys it again.
 */
#include "core/ManagerBase.h"

#include "core/Global.h"

void Manager::CreateRootObject(std::string name) {
  rootObject_ = SceneObject::Create(std::move(name));
  rootObject_->SetParent(Global::SceneObject());
}

void Manager::DestroyRootObject() {
  Destroy(rootObject_);
  rootObject_ = nullptr;
}
