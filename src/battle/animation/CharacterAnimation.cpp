#include "battle/animation/CharacterAnimation.h"

#include "battle/animation/CharacterBaseAnimator.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/character/Character.h"

constinit const Type CharacterAnimation::type = StructType<CharacterAnimation>({});

void CharacterAnimation::OnCreated() { CharacterRoot = Host()->Get<::CharacterRoot>(); }

void CharacterAnimation::InitializeBaseAnimator() {
  if (!BaseAnimator) BaseAnimator = Host()->GetBelow<Animator>(Visit::All);
  if (BaseAnimator) BaseAnimator->Host()->GetOrAdd<CharacterBaseAnimator>()->Owner = Owner();
}

void CharacterAnimation::SetAnimatorTrigger(std::int32_t hash, bool /*send*/) { SetTrigger(BaseAnimator, hash); }
void CharacterAnimation::SetAnimatorBool(std::int32_t hash, bool value, bool /*send*/) {
  SetBool(BaseAnimator, hash, value);
}
void CharacterAnimation::SetAnimatorFloat(std::int32_t hash, float value, bool /*send*/) {
  SetFloat(BaseAnimator, hash, value);
}
void CharacterAnimation::SetLocalAnimatorFloat(std::int32_t hash, float value) { SetFloat(BaseAnimator, hash, value); }

// Nothing corrects the pose yet.
void CharacterAnimation::SetLookAtPauseState(bool) {}
void CharacterAnimation::UpdateLookAtEnableState(bool) {}
void CharacterAnimation::ActivateLocalTransformRestorers() {}
void CharacterAnimation::DiableHeadLook(bool) {}
void CharacterAnimation::DiableHeadLookMonster(bool) {}
