/*
 * Chooses whom the character fights, which body part it aims at, and how that part lies from it.
 * FindTarget picks the character, SetTargetCharacter hands it to Owner and starts the search for a
 * body, and SetTargetDistance measures the way to it. The results are stored in Owner's Battle,
 * where the small getters read them and where they go stale unless UpdateTargetInfo is called
 * again. That method measures at each call unless the character is blind, but searches for a body
 * only at intervals.
 */
#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerControlInfo.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "tables/Lookups.h"

// Whom the character fights, at which part of the body it aims, and how far away that is.

namespace AI {

// Nearness is divided by distance: at 1 it adds 5 points, at 5 only 1, as much as lying straight
// ahead can add.
static constexpr float kDistanceWeight = 5, kAngleWeight = 1;  // of a body that may be aimed at

Ref<Character> AIController::TargetCharacter() const { return Owner ? Owner->TargetCharacter() : nullptr; }
void AIController::SetTargetCharacter(const Ref<Character>& target) {
  // An unchanged target ends here, so setting it again starts no new search for a body or a path.
  if (!Owner || target == Owner->TargetCharacter()) return;
  Owner->SetTargetCharacter(target);
  // Clearing the target stops here, since there is nothing to aim at or walk to.
  if (!Owner->TargetCharacter()) return;
  UpdateTargetCollider();
  ForceSetNavigationTarget();
}
void AIController::SetCameraTargetCharacter(const Ref<Character>& target) {
  if (Owner) Owner->SetCameraTargetCharacter(target);
}

Ref<BodyCollider> AIController::TargetBodyCollider() const {
  return HasFighter() ? Owner->Battle->TargetBodyCollider : nullptr;
}
Vector3 AIController::TargetDirection() const { return HasFighter() ? Owner->Battle->TargetDirection : Vector3(); }
float AIController::TargetDistance() const {
  // Without a fighter the distance is the largest float, so that nothing seems within reach.
  return HasFighter() ? Owner->Battle->TargetDistance : std::numeric_limits<float>::max();
}
float AIController::TargetAngle() const { return HasFighter() ? Owner->Battle->TargetAngle : 0; }
float AIController::TargetRadius() const { return HasFighter() ? Owner->Battle->TargetRadius : 1; }

bool AIController::FindTarget(bool ignoreCurrent) {
  const IngameManager* battle = Level::IngameManager();
  if (!Global::IsInGame() || Global::IsGameOver || !battle || !Owner || !hateList_ || !skillDiceTable_) return false;
  Ref<Character> current = TargetCharacter();
  // A skill for friends may have been at work, and an enemy may have left the battle.
  if (current && (current->characterTeam == Owner->characterTeam || !battle->CheckCharacterInList(current))) {
    // Letting go of the target also makes the search below count as a first one, which looks
    // everywhere.
    SetTargetCharacter(nullptr);
    current = nullptr;
  }
  if (!ignoreCurrent && current && current->IsAbleTargetting()) {
    const float keeps = UIExtension::Table::GlobalWeight::Function::GetValue("USE_SAME_TARGET_CHANCE", 0.3f);
    // With the fallback of 0.3, a draw of 0.2 keeps the target and a draw of 0.7 searches again. A
    // kept target is not measured anew here.
    if (SharedRandom().Between(0.0f, 1.0f) <= keeps) return true;
  }
  Ref<Character> found;
  if (currentPattern_) {
    // The first search looks everywhere.
    const AIEnemyTargetArea area = current ? currentPattern_->EnemyTargetArea : AIEnemyTargetArea::All;
    const auto enemies = hateList_->BuildEnemyList(true, currentPattern_->InvEnemyTargetSortingRule,
                                                   currentPattern_->EnemyTargetSortingRule, area);
    found = skillDiceTable_->SelectTarget(enemies, currentPattern_->TargetWeights, false);
  } else {
    // Without a pattern the living enemy with the most threat wins. Strangers to the hate list
    // count as 0, so somebody is found even when nobody has earned any, and the first one wins a
    // tie.
    for (const Ref<Character>& other : battle->AllCharacters()) {
      if (!other || other->characterTeam == Owner->characterTeam || other->IsDead()) continue;
      if (!found || GetThreateOfTarget(other) > GetThreateOfTarget(found)) found = other;
    }
  }
  if (found && found->IsDead()) found = nullptr;  // the last one, when nobody else is left
  // Called with null as well, so a failed search also drops the old target.
  SetTargetCharacter(found);
  if (!found) return false;
  // Needed even after a change of target, because SetTargetCharacter does nothing when the search
  // finds the same one again.
  UpdateTargetInfo(nullptr, false);
  return true;
}

void AIController::UpdateTargetInfo(const Ref<PlayerControlInfo>& playerControlInfo, bool checkNavigationTarget) {
  if (!TargetCharacter()) return;
  if (HasFighter() && !Owner->Battle->IsBlindState) {
    // Time goes on counting while a skill runs, so an overdue search happens at the first update
    // after it.
    sinceBodySearch_ += Time().delta;
    // The aimed part is not searched for anew during a skill, which keeps the aim from jumping to
    // another part halfway.
    if (!IsSkillExecuting() && sinceBodySearch_ > targetBodyColliderFindCycleTime) {
      sinceBodySearch_ = 0;
      // A player's control settings bring their own search limits in place of the controller's.
      if (playerControlInfo) {
        const PlayerControlInfo& info = *playerControlInfo;
        FindTargetBodyCollider(info.recognizeMaxDistance, info.recognizeAngle, info.recognizeDistanceIgnoreAngle,
                               info.recognizeMinHeight, info.recognizeMaxHeight);
      } else {
        UpdateTargetCollider();
      }
    }
    // Done between searches too, because both characters keep moving while the chosen part stays
    // the same.
    SetTargetDistance();
  }
  if (checkNavigationTarget) SetNavigationTarget();
}

void AIController::UpdateTargetCollider() {
  FindTargetBodyCollider(recognizeMaxDistance, recognizeAngle, recognizeDistanceIgnoreAngle, recognizeMinHeight,
                         recognizeMaxHeight);
  SetTargetDistance();
}

// The nearest part straight ahead wins, unless the pattern likes another one better.
void AIController::FindTargetBodyCollider(float maxDistance, float maxAngle, float distanceIgnoreAngle, float minHeight,
                                          float maxHeight) {
  const Ref<Character> target = TargetCharacter();
  // Returning here, or when there are no bodies, leaves the earlier choice in place. Only a
  // finished search replaces it.
  if (!target || !HasFighter() || target->Battle->IsDeathState) return;
  const auto bodies = target->Battle->TargetEnableBodyColliders();
  if (bodies.empty()) return;

  const SceneObject& self = *Host();
  const SceneObject& other = *target->Host();
  // The angle spans the whole cone, so half of it is turned into radians: 120 degrees becomes 60
  // to each side, a cosine of 0.5.
  const float height = self.Position().y, cosine = std::cos(maxAngle * 0.5f * 0.017453292f);
  const Vector3 middle = MiddleOf(*Owner), toMe = FlatDirection(self.Position() - other.Position());
  const bool isMonster = Owner->IsMonster();
  const bool isRanged =
      Owner->characterClass == CharacterClass::Range || Owner->characterClass == CharacterClass::Supporter;
  const bool isMelee =
      Owner->characterClass == CharacterClass::Tanker || Owner->characterClass == CharacterClass::Melee;
  const auto isAhead = [&other](const Vector3& way) { return Dot(way, other.Forward()) > 0; };
  const auto isRight = [&other](const Vector3& way) { return Dot(way, other.Right()) > 0; };

  Ref<BodyCollider> chosen;
  float best = std::numeric_limits<float>::lowest();
  for (const Ref<BodyCollider>& body : bodies) {
    if (!body || !body->Collider() || !body->Collider()->IsActiveAndEnabled()) continue;
    // Monsters may aim at parts open to either kind of attack, other characters only at parts open
    // to the kind their class uses.
    if (!((isMonster || isMelee) && body->isEnableMeleeTargeting) &&
        !((isMonster || isRanged) && body->isEnableRangeTargeting)) {
      continue;
    }
    const Vector3 center = body->Collider()->WorldBounds().Center(), way = center - middle;
    // The lower bound keeps the divisions below from dividing by zero when the centres meet.
    const float distance = std::max(Length(way), 0.001f);
    const float ahead = Dot(way / distance, self.Forward());
    // Closer than distanceIgnoreAngle, the direction does not matter and even a part behind the
    // character may be chosen.
    if (distance >= maxDistance || (distance >= distanceIgnoreAngle && ahead <= cosine)) continue;
    // Straight ahead at distance 2 a part scores 1 + 2.5 = 3.5, at distance 5 only 1 + 1 = 2. For
    // ranged classes a higher part gains a trifle, enough to settle near ties.
    float score = (isRanged ? 0.001f * way.y : 0) + ahead * kAngleWeight + kDistanceWeight / distance;
    const float bottom = center.y - body->BoundRadius();
    // A part outside the height band is put far back, not thrown out, so it can still be chosen
    // when nothing better is there.
    if (bottom < height + minHeight || bottom > height + maxHeight) score -= 10;
    const Vector3 fromTarget = FlatDirection(center - other.Position());
    // Half a point each for lying on the same half of the target as this character, front or back
    // here and left or right next.
    if (isAhead(fromTarget) == isAhead(toMe)) score += 0.5f;
    if (isRight(fromTarget) == isRight(toMe)) score += 0.5f;
    if (currentPattern_) {
      const auto& weights = currentPattern_->TargetBodyLocationTypeWeights;
      const auto location = static_cast<std::size_t>(body->LocationType());
      // Pattern weights count in hundredths, so 50 adds 0.5. A location beyond the list adds
      // nothing.
      if (location < weights.size()) score += weights[location] * 0.01f;
      score += currentPattern_->TargetBodyOverlapCountWeight * 0.01f * static_cast<float>(body->TargetOverlapCount());
    }
    // An equal score keeps the earlier body. As best starts at the lowest float, a negative score
    // can still win.
    if (score <= best) continue;
    best = score;
    chosen = body;
  }
  // Null when no body passed, which makes SetTargetDistance fall back to the target's centre and
  // boundary.
  Owner->Battle->SetTargetBodyCollider(chosen);
}

void AIController::SetTargetDistance() {
  const Ref<Character> target = TargetCharacter();
  if (!target || !HasFighter() || !target->Battle) return;
  CharacterBattle& battle = *Owner->Battle;
  const Ref<BodyCollider>& body = battle.TargetBodyCollider;
  const bool hasBody = body && body->Collider();
  const Vector3 center =
      hasBody ? body->Collider()->WorldBounds().Center() : target->Battle->CenterTransform()->Position();
  battle.TargetRadius = hasBody ? target->ScaleFactor() * body->BoundRadius() : target->Boundary();
  const Vector3 way = Flat(center - battle.CenterTransform()->Position());
  // The gap between the two outlines, with height left out: centres 5 apart with radii 1 and 0.5
  // give 3.5. It turns negative when they overlap.
  battle.TargetDistance = Length(way) - (Owner->Boundary() + battle.TargetRadius);
  battle.TargetDirection = Normalize(way);
  const SceneObject& self = *Host();
  // Centres right above each other give no flat direction, and the angle is then 0.
  const float angle = SquaredLength(battle.TargetDirection) > 0 ? Angle(self.Forward(), battle.TargetDirection) : 0;
  // Positive to the right and negative to the left, so whoever wants only the size must take the
  // absolute value.
  battle.TargetAngle = Dot(self.Right(), battle.TargetDirection) > 0 ? angle : -angle;
}

bool AIController::IsTargetCharacterForward() const {
  const Ref<Character> target = TargetCharacter();
  // Exactly to the side still counts as forward, as the product is then 0.
  return target && Dot(Owner->Host()->Forward(), target->Host()->Position() - Owner->Host()->Position()) >= 0;
}

bool AIController::CheckTargetReferencesAreAllTheSame() const {
  const Ref<Character> target = TargetCharacter();
  const Ref<BodyCollider> body = TargetBodyCollider();
  // The lock keeps the agent alive while its owner is looked up below.
  const auto agent = navigationAgent_ ? navigationAgent_->TargetAgent.lock() : nullptr;
  if (!target || !body || !agent || !agent->OwnerTM) return false;
  const Ref<AIController> other = agent->OwnerTM->Get<AIController>();
  // Compares the camera's target, the owner of the aimed body and the target of the AI on the
  // navigation agent with the character's own target. If one is missing, the answer is false.
  return Owner->CameraTargetCharacter() == target && body->OwnerCharacter == target && other &&
         other->TargetCharacter() == target;
}

Ref<Character> AIController::GetCurrentAttackTarget() const {
  // SkillTarget may outlast the skill, so it is given out only while an item is chosen. After
  // OnSkillEnd the answer is null.
  return skillDiceTable_ && skillDiceTable_->SkillDiceItem ? skillDiceTable_->SkillTarget : nullptr;
}

}  // namespace AI
