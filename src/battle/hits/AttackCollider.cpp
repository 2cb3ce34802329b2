#include "battle/hits/AttackCollider.h"

#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "battle/movement/CharacterMovement.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"

#include <algorithm>
#include <cmath>

ComponentParts AttackCollider::Parts() {
  static constexpr Member fields[] = {MEMBER(AttackCollider, effectAnchor)};
  return {fields};
}

void AttackCollider::Activate(const Attack& attack) {
  Owner = attack.Owner;
  currentAttack_ = attack.Info;
  alreadyHitCharacters_.clear();
  isActivated = true;
}

// A capsule that lies across the owner's front is pushed forwards. What it meets beyond the box that the row describes
// counts as hit at the owner's own skin.
void AttackCollider::SimpleHitCheck() {
  const Ref<CharacterController> body = Owner ? Owner->Movement->CharacterController() : nullptr;
  if (!body || !currentAttack_ || !currentAttack_->simpleHitCheck) return;
  const auto sizes = currentAttack_->simpleHitCheck;
  const SceneObject& owner = *Owner->Host();
  const float height = body->height * Owner->ScaleFactor(), radius = height * sizes->simpleHitCheckHeightRatio * 0.5f;
  const float length = std::max(0.01f, height * sizes->simpleHitCheckDepthRatio - 2 * radius);
  const float width = std::max(0.f, height * sizes->simpleHitCheckWidthRatio - 2 * radius);
  const Vector3 ahead = owner.Forward(), side = owner.Right() * (width / 2);
  Vector3 base = Owner->Battle->CenterTransform()->Position();
  base.y = owner.Position().y + radius * 0.5f;
  const Vector3 from = base + ahead * radius;

  const Vector3 box =
      Vector3{sizes->simpleHitCheckWidthRatio, sizes->simpleHitCheckHeightRatio, sizes->simpleHitCheckDepthRatio} *
      body->height;
  const Vector3 middle = body->center + Vector3{0, 0, box.z / 2 + body->radius};
  const bool isFriend = Owner->characterTeam == CharacterTeam::BlueTeam;
  const std::uint32_t layers = LayerMask({isFriend ? "EnemyBody" : "FriendBody", "Fracture"});
  for (const CastHit& hit : CapsuleCastAll(from - side, from + side, radius, ahead, length, layers)) {
    const Ref<BodyCollider> target = hit.collider ? hit.collider->Host()->Get<BodyCollider>() : nullptr;
    if (!target) continue;
    HitInfo info{hit.point, hit.normal};
    const Vector3 place = owner.ToLocal(hit.point) - middle;
    const bool isInside =
        std::abs(place.x) <= box.x / 2 && std::abs(place.y) <= box.y / 2 && std::abs(place.z) <= box.z / 2;
    if (!isInside) info = {base + ahead * (body->radius * Owner->ScaleFactor()), -ahead};
    ProcessHit(target, info);
  }
}

void AttackCollider::ProcessHit(const Ref<BodyCollider>& targetBody, const std::optional<HitInfo>& hitInfo) {
  if (!targetBody || !targetBody->OwnerCharacter || !Owner) return;
  const Ref<Character> victim = targetBody->OwnerCharacter;
  if (std::ranges::find(alreadyHitCharacters_, victim) != alreadyHitCharacters_.end()) return;
  alreadyHitCharacters_.push_back(victim);
  targetBody->ProcessDamage(*this, hitInfo);
}
