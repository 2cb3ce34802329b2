/*
 * Damages, breaks and regrows single parts of a body. A blow climbs to the topmost part, passes
 * the checks for immunity and authority in SelfDamage, and costs health in LocalSelfDamage, which
 * calls Destruct when less than 1 is left. Update then refills a broken part and calls Restore
 * once it is full. Weak and groggy states travel the other way, from a part down to its children.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/DestructableBody.h"
#include "battle/level/IngameSetting.h"
#include "engine/Time.h"

// Parts of a body that break and grow back.

const BodyCollider& BodyCollider::Root() const {
  // The parent links must not form a ring, or this never ends.
  const BodyCollider* root = this;
  while (root->partBodyColliderParent) root = root->partBodyColliderParent.Get();
  return *root;
}

void BodyCollider::SelfDamage(const Ref<Character>& attacker, float damage) {
  if (partBodyColliderParent) return partBodyColliderParent->SelfDamage(attacker, damage);
  if (!OwnerCharacter) return;
  // Tested before authority, so a client that does not decide still raises the immune event.
  if (OwnerCharacter->NewBuffManager->IsDamageImmune()) return OwnerCharacter->NewBuffManager->DamageImmuneEvent();
  // With no network object the damage counts at once, even without an attacker.
  if (!OwnerCharacter->NetworkSceneObject) return LocalSelfDamage(damage);
  // In a battle of several players one client decides.
  if (!attacker || !(attacker->IsMonster() ? OwnerCharacter : attacker)->HasAuthority()) return;
  // Only the deciding client gets here: the victim's when a monster strikes, otherwise the
  // attacker's.
  LocalSelfDamage(damage);
  const auto& bodies = OwnerCharacter->Battle->partBodyColliders;
  const auto index = static_cast<int>(std::ranges::find(bodies, Ref(this)) - bodies.begin());
  const auto network = OwnerCharacter->NetworkSceneObject->NetworkSceneCharacter();
  // A part missing from the list gets an index equal to its size, 5 for 5 parts, and is not sent.
  // Neither is index 0.
  if (network && index >= 1 && index < std::ssize(bodies)) network->SendPartBodySelfDamage(index, damage);
}

bool BodyCollider::CanBreak() const {
  return isDestructableBody && !isDestructionState_ && !(isOneTimeDestructableBody && hasBeenDestructed_);
}

void BodyCollider::LocalSelfDamage(float damage) {
  if (ignoreSelfDamageForGroggyState && isGroggyWeakState_) return;
  if (ignoreSelfDamageForNotWeakState && !isWeakState_) return;
  // Written this way round, the test refuses NaN as well as negative damage. Zero passes.
  if (!CanBreak() || !(damage >= 0)) return;
  healthPoint_ -= damage;
  if (healthPoint_ < 1) {
    // Each break adds one base amount to the maximum: with a base of 100, going from ratio 1 to 2
    // makes it 200.
    ++maxHealthPointRatio_;
    maxHealthPoint_ = baseMaxHealthPoint_ * static_cast<float>(maxHealthPointRatio_);
    Destruct();
  }
  for (const auto& piece : std::vector(DestructableBodies)) {
    if (piece) piece->UpdateRimPower();
  }
}

void BodyCollider::Destruct() {
  if (!CanBreak()) return;
  Log("Destructed!");
  // Set before the event and the pieces are called, so that a nested Destruct stops at CanBreak.
  isDestructionState_ = hasBeenDestructed_ = true;
  if (disableColliderForDestructedState) {
    DisableCollider();
    for (const Ref<BodyCollider>& child : partBodyColliderChilds) {
      if (!child || !child->collider_) continue;
      child->ShowMarks(false);
      child->DisableCollider();
    }
  }
  if (OwnerCharacter && !destructedEventParameters.empty()) OwnerCharacter->InvokeEvent(destructedEventParameters);
  for (const auto& piece : std::vector(DestructableBodies)) {
    if (piece) piece->DestroyBody();
  }
  ShowMarks(false);
}

void BodyCollider::Update() {
  if (!isDestructionState_) return;
  // The speed is a share of the maximum per second: 0.1 of 200 gives 20 points a second. Health
  // that fell below zero makes the wait longer.
  healthPoint_ += healthPointRestoreRatioSpeed * maxHealthPoint_ * Time().delta;
  if (healthPoint_ <= maxHealthPoint_) return;
  healthPoint_ = maxHealthPoint_;
  Restore();
}

void BodyCollider::Restore() {
  isDestructionState_ = false;
  if (collider_) {
    isNeedToDisableCollider_ = false;
    EnableCollider();
    for (const Ref<BodyCollider>& child : partBodyColliderChilds) {
      if (child) child->EnableCollider();
    }
  }
  if (!isDestructableBody) return;
  for (const auto& piece : std::vector(DestructableBodies)) {
    if (piece) piece->RestoreBody();
  }
}

// A part can break exactly while it is a weak point.
void BodyCollider::SetIsWeakState(bool isWeak) {
  // An unchanged part ends the walk, so its children are not visited.
  if (isWeakState_ == isWeak) return;
  isWeakState_ = isDestructableBody = isWeak;
  ShowMarks(isWeak);
  for (const Ref<BodyCollider>& child : partBodyColliderChilds) {
    if (child) child->SetIsWeakState(isWeak);
  }
}

void BodyCollider::SetIsGroggyWeakState(bool isWeak) {
  if (isGroggyWeakState_ == isWeak) return;
  isGroggyWeakState_ = isWeak;
  if (isWeakState_) ShowWeakPoint(true);
  for (const Ref<BodyCollider>& child : partBodyColliderChilds) {
    if (child) child->SetIsGroggyWeakState(isWeak);
  }
}

void BodyCollider::ShowHpGauge(bool show) {
  const Ref<HpGauges>& gauges = CurrentIngameSetting().HpGuageManager;
  if (!gauges) return;
  // Asking to show the gauge of a broken part removes it instead.
  show && !IsDestructionState() ? gauges->CreateHpGauge(this) : gauges->DestroyHpGauge(this);
}

void BodyCollider::ShowWeakPoint(bool show) {
  const Ref<WeakPointMarks>& marks = CurrentIngameSetting().WeakPointMarkManager;
  if (!marks) return;
  if (show && !IsDestructionState()) return marks->ShowWeakPointMark(this, isWeakState_, isGroggyWeakState_);
  marks->DestroyWeakPointMark(this);
}
