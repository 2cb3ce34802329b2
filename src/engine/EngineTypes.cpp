#include "engine/EngineTypes.h"

#include "engine/ComponentType.h"
#include "engine/Sound.h"
#include "engine/Widgets.h"
#include "engine/animation/Animator.h"
#include "engine/physics/CharacterController.h"
#include "engine/widgets/Box.h"

namespace Engine {

void RegisterEngineTypes() {
  RegisterComponent<Animator>();
  RegisterComponent<AudioSource>();
  RegisterComponent<WidgetRect>();
  RegisterLayoutWidgets();
  RegisterComponent<Collider>();
  RegisterComponent<BoxCollider, Collider>();
  RegisterComponent<SphereCollider, Collider>();
  RegisterComponent<CapsuleCollider, Collider>();
  RegisterComponent<MeshCollider, Collider>();
  RegisterComponent<CharacterController, Collider>();
  RegisterComponent<Rigidbody>();
}

}  // namespace Engine
