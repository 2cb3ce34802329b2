/*
 * Finds which part of a shown character was pressed, by a ray from the camera against its own
 * colliders, and answers with an animation trigger or a change of page. SetCharacter has to come
 * first: it stores the character and moves the colliders to its bones. Until then, and after being
 * disabled, clicks do nothing.
 */
#include "ui/icons/CharacterTouchReaction.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "engine/physics/Physics.h"

ComponentParts CharacterTouchReaction::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterTouchReaction, BodyTriggerName, SpineTriggerName,
                                             PelvisTriggerName, Colliders, IsPageTransition);
  return {fields};
}

// Null for an area past the end of the list, so callers have to check.
Ref<BoxCollider> CharacterTouchReaction::ColliderOf(ColliderArea area) const {
  const auto index = static_cast<std::size_t>(area);
  return index < Colliders.size() ? Colliders[index] : nullptr;
}

void CharacterTouchReaction::SetCharacter(const Ref<Character>& character) {
  character_ = character;
  if (!character) return;
  // Body and Pelvis share a bone. The colliders are moved once for each character and don't follow
  // its motion here.
  constexpr std::pair<ColliderArea, std::string_view> places[] = {
      {Spine, "Bip001 Spine1"}, {Pelvis, "Bip001 Pelvis"}, {Body, "Bip001 Pelvis"}};
  for (const auto& [area, bone] : places) {
    const Ref<SceneObject> place = character->Host()->FindBelow(bone);
    if (const Ref<BoxCollider> collider = ColliderOf(area); collider && place)
      collider->Host()->SetPosition(place->Position());
  }
}

void CharacterTouchReaction::OnPointerClick(const Ref<Camera>& camera, const PointerEvent& event) {
  if (!character_ || !camera) return;
  const Ray ray = camera->ScreenPointToRay(event.pressPosition);
  const std::string* touched = nullptr;
  for (const CastHit& hit : RayCastAll(ray.origin, ray.direction, 100)) {
    const auto found = std::ranges::find(Colliders, hit.collider);
    // The ray may also meet colliders of other objects; those are passed over, and the first own
    // one decides.
    if (found == Colliders.end()) continue;
    const auto area = found - Colliders.begin();
    // The place in Colliders is the area, so the list must keep the order of the enum; index 2 and
    // above count as Pelvis.
    touched = area == Body ? &BodyTriggerName : area == Spine ? &SpineTriggerName : &PelvisTriggerName;
    break;
  }
  if (!touched) return;
  if (IsPageTransition) return TransitionPage();
  const std::int32_t trigger = NameHash(*touched);
  SetTrigger(character_->Animation->BaseAnimator, trigger);
  // Weapons get the same trigger as the body, so that their animators play along.
  for (const auto& weapon : character_->Battle->UsingWeaponInfos) {
    if (weapon && weapon->WeaponAttackCollider) weapon->WeaponAttackCollider->SetAnimatorTrigger(trigger);
  }
}

void CharacterTouchReaction::TransitionPage() const {
  if (character_) CharacterUISlot::TransitionPage(character_->characterTableIDX);
}
