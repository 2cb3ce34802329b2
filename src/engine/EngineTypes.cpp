/*
 * Enters the engine's own component types into the registry, which makes them available by name. A
 * type derived from another names its base as the second argument, and that base stands earlier in
 * the list, because registration copies the base's depth and line. Types are numbered in the order
 * of registration, so moving a call also changes numbers.
 */
#include "engine/EngineTypes.h"

#include "engine/AudioListener.h"
#include "engine/ComponentType.h"
#include "engine/Sound.h"
#include "engine/Widgets.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/behaviour/BehaviourTreeOwner.h"
#include "engine/cutscene/Cutscene.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ImageEffect.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/ParticleRenderer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Cloth.h"
#include "engine/widgets/Box.h"

namespace Engine {

void RegisterEngineTypes() {
  RegisterComponent<Animator>();
  RegisterComponent<ClipPlayer>();
  RegisterComponent<BehaviourTreeOwner>();
  RegisterComponent<Cutscene>();
  RegisterComponent<CutsceneClip>();
  // CutsceneClip has depth 1, so CameraShot gets depth 2 and the line Component, CutsceneClip,
  // CameraShot. Registered before its base, it would have no finished line to copy.
  RegisterComponent<CameraShot, CutsceneClip>();
  RegisterComponent<AudioSource>();
  RegisterComponent<AudioListener>();
  RegisterComponent<WidgetRect>();
  RegisterLayoutWidgets();
  RegisterComponent<Camera>();
  RegisterComponent<Light>();
  RegisterComponent<SceneLight>();
  RegisterComponent<ParticleSystem>();
  RegisterComponent<ImageEffect>();
  RegisterComponent<Renderer>();
  RegisterComponent<MeshRenderer, Renderer>();
  RegisterComponent<SkinnedRenderer, Renderer>();
  RegisterComponent<ParticleRenderer, Renderer>();
  RegisterComponent<Collider>();
  RegisterComponent<BoxCollider, Collider>();
  RegisterComponent<SphereCollider, Collider>();
  RegisterComponent<CapsuleCollider, Collider>();
  RegisterComponent<MeshCollider, Collider>();
  RegisterComponent<CharacterController, Collider>();
  RegisterComponent<Rigidbody>();
  RegisterComponent<Cloth>();
}

}  // namespace Engine
