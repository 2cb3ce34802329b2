/*
 * Shoots one zone from each fire point and hands it the skill and the character on whose behalf it
 * acts. Bullet resources are loaded at the start of the component, unless Initialize was called
 * before. Launch needs CurrentSkill to be alive still, so the skill and the owner have to be set
 * before it is called.
 */
#include "battle/buffs/BuffColliderLauncher.h"

#include "battle/actions/Skill.h"
#include "battle/buffs/BuffCollider.h"
#include "battle/hits/FirePoint.h"
#include "core/RecycleObject.h"
#include "engine/Math.h"

static constexpr Member infoMembers[] = MEMBERS(BuffColliderLauncherInfo, keyName, buffColliderLauncher);
constinit const Type BuffColliderLauncherInfo::type = StructType<BuffColliderLauncherInfo>(infoMembers);

namespace Tolvane::NewBuff {

ComponentParts BuffColliderLauncher::Parts() {
  static constexpr Member fields[] = MEMBERS(BuffColliderLauncher, firePoints, randomPositionRadius, launchSpeed);
  return {.fields = fields};
}
void BuffColliderLauncher::OnStarted() {
  if (!hasIntialized_) Initialize();
}
void BuffColliderLauncher::Initialize() {
  hasIntialized_ = true;
  for (const Ref<FirePoint>& firePoint : firePoints) {
    if (firePoint) firePoint->LoadBulletResource();
  }
}
void BuffColliderLauncher::Launch() {
  const std::shared_ptr<Skill> skill = CurrentSkill.lock();
  if (!skill) return;
  for (const Ref<FirePoint>& firePoint : firePoints) {
    const Ref<SceneObject> zone = firePoint ? firePoint->GetBulletInstance() : nullptr;
    if (!zone) continue;
    const Vector3 offset = PointInSphere(SharedRandom(), 1) * randomPositionRadius;
    // The random point lies in a ball, but its height is dropped, so the zone shifts only
    // sideways: with a radius of 3, by at most 3 units.
    zone->SetPosition(zone->Position() + Vector3{offset.x, 0, offset.z});
    if (const auto body = zone->Get<Rigidbody>()) {
      body->velocity = zone->Forward() * launchSpeed;
      body->angularVelocity = {};
    }
    firePoint->PlayFireEffect();
    const Ref<BuffCollider> collider = zone->Get<BuffCollider>();
    if (!collider) continue;
    collider->CurrentSkill = skill;
    collider->OwnerCharacter = OwnerCharacter;
    if (const auto pooled = zone->Get<RecycleObject>()) pooled->lifeTime = skill->Info->lifeTime;
  }
}

}  // namespace Tolvane::NewBuff
