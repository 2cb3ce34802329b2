/*
 * Switches the weak and groggy weak states of a character's bodies, and picks what the crosshair
 * and guided shots aim at. Weak points chosen by type name run through Weaken, which sets the
 * state on the whole body list in one pass, so a new choice also undoes the former one. The parts
 * in partBodyColliders are switched directly, by SetIsWeakPointState and OnGroggyMotion. Both ways
 * use the same two setters on the bodies, so a later call overrides an earlier one.
 */
#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/ai/BattlePhase.h"
#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameSetting.h"

#include <algorithm>

// Bodies that take more from a blow for a while.

static void LockOn(const std::vector<Ref<BodyCollider>>& bodies) {
  const Ref<Crosshair>& crosshair = CurrentIngameSetting().Crosshair;
  if (crosshair && !bodies.empty()) crosshair->SetLockonBodyCollider(bodies.front());
}

// Switches all bodies of the character; those of this type are weak from now on.
static std::vector<Ref<BodyCollider>> Weaken(const std::vector<Ref<BodyCollider>>& bodies, std::string_view typeName,
                                             void (BodyCollider::*set)(bool)) {
  std::vector<Ref<BodyCollider>> weak;
  for (const Ref<BodyCollider>& body : bodies) {
    if (!body) continue;
    // An empty type name makes no body weak, not even one whose own type name is empty; the two
    // Disable methods rely on this.
    const bool isWeak = !typeName.empty() && body->bodyTypeName == typeName;
    (body.Get()->*set)(isWeak);
    if (isWeak) weak.push_back(body);
  }
  return weak;
}

static std::string_view DrawOne(const std::vector<std::string>& names) {
  return names.empty() ? std::string_view() : names[SharedRandom().Between(std::size_t{0}, names.size())];
}

void CharacterBattle::SetWeakPoints(std::string_view bodyTypeName) {
  markedWeakPoints_ = Weaken(bodyColliderInfos, bodyTypeName, &BodyCollider::SetIsWeakState);
  // Each matching body is weak by now, but only those that show a mark are kept and can take the
  // crosshair's lock.
  std::erase_if(markedWeakPoints_, [](const Ref<BodyCollider>& body) { return !body->showWeakPointMark; });
  LockOn(markedWeakPoints_);
}
void CharacterBattle::RandomWeakPoints() {
  const auto phase = Owner()->AiController ? Owner()->AiController->CurrentBattlePhase : nullptr;
  // A phase that names no weak points leaves the present ones as they are, rather than clearing
  // them.
  if (phase && !phase->weakPointBodyTypeNames.empty()) SetWeakPoints(DrawOne(phase->weakPointBodyTypeNames));
}
void CharacterBattle::DisableWeakPoints() { Weaken(bodyColliderInfos, {}, &BodyCollider::SetIsWeakState); }

void CharacterBattle::SetGroggyWeakPoints(std::string_view bodyTypeName) {
  LockOn(Weaken(bodyColliderInfos, bodyTypeName, &BodyCollider::SetIsGroggyWeakState));
}
void CharacterBattle::RandomGroggyWeakPoints() {
  if (!groggyWeakPointBodyTypeNames.empty()) SetGroggyWeakPoints(DrawOne(groggyWeakPointBodyTypeNames));
}
void CharacterBattle::DisableGroggyWeakPoints() { Weaken(bodyColliderInfos, {}, &BodyCollider::SetIsGroggyWeakState); }

void CharacterBattle::SetIsWeakPointState(bool isWeak) {
  // The exchange stores the new state and gives back the old one, so a call that changes nothing
  // leaves the parts untouched.
  if (std::exchange(isWeakPointState_, isWeak) == isWeak) return;
  for (const Ref<BodyCollider>& part : partBodyColliders) {
    if (part) part->SetIsWeakState(isWeak);
  }
}

// While it staggers, all its breakable parts are weak.
void CharacterBattle::OnGroggyMotion(bool isOn) {
  if (!isOn) return DisableGroggyWeakPoints();
  for (const Ref<BodyCollider>& part : partBodyColliders) {
    if (part) part->SetIsGroggyWeakState(true);
  }
  LockOn(partBodyColliders);
}

// Draws at random on each call among the parts and their children, but only in the weak point
// state; otherwise it falls back to transformForAim, then to the host object.
Ref<SceneObject> CharacterBattle::GetGuidedRangeAttackTarget() const {
  std::vector<Ref<BodyCollider>> parts;
  for (const Ref<BodyCollider>& part : partBodyColliders) {
    if (!part || !isWeakPointState_) continue;
    parts.push_back(part);
    std::ranges::copy_if(part->partBodyColliderChilds, std::back_inserter(parts),
                         [](const auto& child) { return child != nullptr; });
  }
  if (!parts.empty()) return parts[SharedRandom().Between(std::size_t{0}, parts.size())]->WeakPointMarkAnchor();
  return transformForAim ? transformForAim : Host();
}
