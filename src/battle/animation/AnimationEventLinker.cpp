/*
 * Loads an animator controller by its path for the animator on the same object when created, and
 * offers an operation, callable by name, that arms the collider in root.
 */
#include "battle/animation/AnimationEventLinker.h"

#include "battle/hits/AttackCollider.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/animation/Animator.h"

ComponentParts AnimationEventLinker::Parts() {
  static constexpr Member fields[] = MEMBERS(AnimationEventLinker, root, controllerPath);
  static constexpr NamedOperation operations[] = {OPERATION(AnimationEventLinker, ActivateLandMine)};
  return {fields, operations};
}

void AnimationEventLinker::OnCreated() {
  const Ref<Animator> animator = Host()->Get<Animator>();
  // With an empty path the animator keeps the controller it has.
  if (animator && !controllerPath.empty())
    animator->SetController(Global::ResourceManager()->LoadAsset<AnimatorController>(controllerPath, false));
}

void AnimationEventLinker::ActivateLandMine() {
  if (root) root->IsLandMineActive = true;
}
