/*
 * Ties a component's end, host and enabled flag to the world that runs it.
 */
#include "engine/World.h"

namespace Engine {

Component::~Component() { World::Current().tasks.Forget(*this); }

Ref<SceneObject> Component::Host() const { return host_ ? Ref<SceneObject>(host_) : nullptr; }

bool Component::IsActiveAndEnabled() const { return enabled_ && host_ && host_->activeInScene_; }

void SetEnabled(const Ref<Component>& component, bool enabled) {
  Component* self = component.Get();
  // Null, doomed or already in that state: nothing changes, so nothing has to settle.
  if (!self || self->doomed_ || self->enabled_ == enabled) return;
  self->enabled_ = enabled;
  World::Current().Settle({&self, 1});
}

}  // namespace Engine
