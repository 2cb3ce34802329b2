/*
 * Shapes a character's motion by what stands in its way. OnAnimatorMove keeps the animation's step
 * for the late update and takes out what the body may not do. Controller hits are sorted by layer
 * and component, and leave velocities, timers and flags for later steps. Running into an enemy
 * during an attack sets IsRootMotionXZDisableStateByCollision, which holds back level root motion
 * until UpdateColliderHit finds the way free. UpdateLevelBound finally puts a body that has left
 * the level back inside.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/AnimatorHash.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "battle/movement/RepulsiveBodyCollider.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/physics/CharacterController.h"

// What a character does about whom and what it touches, and how it stays in the level.

// ---- Root motion

void CharacterMovement::OnAnimatorMove(Animator& animator) {
  if (!Global::IsInGame()) return animator.ApplyBuiltInRootMotion();
  if (!HasBody()) return;
  // rootMotion_ is spared the cuts below, because Heading still has to know where the animation
  // wanted to go after x and z are set to 0.
  rootMotion_ = deltaPositionByAnimator_ = animator.DeltaPosition();
  deltaRotationByAnimator_ = IsRootRotationDisableState ? Quaternion{} : animator.DeltaRotation();
  if (IsRootMotionYDisableState) deltaPositionByAnimator_.y = 0;
  // Asked after rootMotion_ is stored, since Heading reads it, and before EndDash, since the
  // answer depends on the dash and is needed once more below.
  const bool stopsAtTarget = StopsAtTarget();
  if (stopsAtTarget && IsDashState() && Owner()->HasAuthority()) {
    EndDash();
    Animation()->SetAnimatorBool(AnimatorHash::IsDashSkip, true, false);
  }
  if (stopsAtTarget || IsRootMotionXZDisableState || IsRootMotionXZDisableStateByCollision) {
    deltaPositionByAnimator_.x = deltaPositionByAnimator_.z = 0;
  }
}

Vector3 CharacterMovement::Heading() const {
  const Vector3 moved = Flat(rootMotion_);
  return moved == Vector3{} ? MovingDirection() : moved;
}

// In a match of players, who fights hand to hand doesn't run through his opponent.
bool CharacterMovement::StopsAtTarget() const {
  const Character& owner = *Owner();
  if (!CurrentIngameSetting().IsPvpMatchGame() || !owner.TargetCharacter() || !owner.IsPlayer() || !owner.IsMelee()) {
    return false;
  }
  // Plain running isn't held up, only a dash, an attack or a skill.
  if (!IsDashState() && !owner.Is(MotionCount::Attack) && !owner.Is(MotionCount::Skill)) return false;
  const Vector3 way = Flat(owner.TargetCharacter()->Host()->Position() - Host()->Position());
  // A squared distance of 8 is about 2.8 units: an opponent 2 ahead and 2 to the side still stops
  // him, one behind his heading doesn't.
  return SquaredLength(way) <= 8 && Angle(way, Heading()) <= 90;
}

// ---- Contacts

void CharacterMovement::OnControllerColliderHit(const ControllerHit& hit) {
  if (!hit.collider || !Global::IsInGame()) return;
  const Ref<SceneObject> object = hit.collider->Host();
  const int layer = object->Layer();
  if (layer == layers_.enemyBody) {
    IsCollidingEnemyBody = true;
    TouchEnemyBody(object->Get<BodyCollider>(), hit.normal);
  } else if (layer == Host()->Layer()) {
    // The character's own layer means a friend. A repulsive collider is looked for before the
    // remaining layers, so on a wall or a fracture it takes their place.
    TouchFriend(object->Get<Character>(), hit.normal);
  } else if (const auto repulsive = object->Get<RepulsiveBodyCollider>()) {
    // Unlike a short-circuiting "or", this calls RepulseCharacter even if the flag is already set,
    // and a later contact can't clear it.
    IsCollidingEnemyBody |= repulsive->RepulseCharacter(Owner());
  } else if (layer == layers_.fracture) {
    FractureAction(object);
    StartDeadEndWay(hit.normal);
  } else if (layer == layers_.wall) {
    WallAction();
    StartDeadEndWay(hit.normal);
  } else if (layer == layers_.characterBound) {
    StartDeadEndWay(hit.normal);
    // At the edge every push ends, or it would go on pressing the body against the bound.
    Battle()->KnockBackVelocity = collisionHitBackVelocity_ = {};
  }
  if (Owner() && Owner()->AiController) Owner()->AiController->OnControllerCollision(object);
}

void CharacterMovement::TouchEnemyBody(const Ref<BodyCollider>& body, const Vector3& normal) {
  const Ref<Character> enemy = body ? body->OwnerCharacter : nullptr;
  // The dead neither become a target nor push anybody back.
  if (!enemy || !enemy->Movement || enemy->Battle->IsDeathState) return;
  Character& owner = *Owner();
  owner.SetTargetCharacter(enemy);
  Battle()->SetTargetBodyCollider(body);
  if (IsDashState() && owner.HasAuthority()) Animation()->SetAnimatorBool(AnimatorHash::IsDashSkip, true, false);
  // The push grows with the enemy: power 3 at scale 2 gives a speed of 6 along a level normal.
  CollisionHitBack(FlatDirection(normal) * (enemy->Movement->collisionHitBackPower * enemy->ScaleFactor()));

  // From here on it is about being blocked, which befalls nobody who is a monster or neither
  // attacks nor uses a skill.
  if (owner.IsMonster() || (!owner.Is(MotionCount::Attack) && !owner.Is(MotionCount::Skill))) return;
  const Vector3 way = Flat(body->Host()->Position() - Host()->Position());
  ColliderHitBodyCollider = body;
  ColliderHitLength = Length(way);
  // Only a body nearly straight ahead stops the root motion; whoever grazes one at 45 degrees or
  // more slides past.
  if (Angle(way, Heading()) < 45) IsRootMotionXZDisableStateByCollision = true;
}

void CharacterMovement::TouchFriend(const Ref<Character>& other, const Vector3& normal) {
  if (!other || !other->Movement) return;
  CharacterMovement& theirs = *other->Movement;
  Vector3& push = Battle()->KnockBackVelocity;
  // Squared, so only a push faster than about 3.2 is handed on.
  if (SquaredLength(push) > 10) {  // he is thrown over too
    // A push of 4 with mass 2 gives a force of 4. A friend of mass 4 who is already flying gains
    // 1, and this one's push falls to 2, which is too slow to be handed on at the next contact.
    const Vector3 force = push * (mass * 0.5f);
    if (other->Is(MotionCount::KnockBack)) {
      // The lower limit keeps a mass of 0 from dividing by zero.
      other->Battle->KnockBackVelocity += force / std::max(0.001f, theirs.mass);
    } else {
      other->Battle->KnockBack(force, 0, 15, KnockBackMotionType::None, 0, nullptr, true);
    }
    push *= 0.5f;
  }
  // Nobody stands on somebody's head.
  if (normal.y <= 0.5f) return;
  // A unit normal with y above 0.5 lies within 60 degrees of straight up, so this character is the
  // upper one and is pushed sideways off the other.
  const Vector3 away = FlatDirection(Host()->Position() - other->Host()->Position());
  CollisionHitBack(away * (theirs.collisionHitBackPower * other->ScaleFactor()));
}

void CharacterMovement::StartDeadEndWay(const Vector3& normal) {
  // Each contact starts the time anew, and Update counts it down.
  DeadEndWayRemainTime = kDeadEndWayTime;
  DeadEndWayNormal = normal;
}

void CharacterMovement::CollisionHitBack(const Vector3& velocity) {
  if (IsFixture) return;
  collisionHitBackDampingAcceleration_ = 0;
  // Replaces the former push instead of adding to it, so contacts in frame after frame don't pile
  // up.
  collisionHitBackVelocity_ = velocity;
}

void CharacterMovement::FractureAction(const Ref<SceneObject>& object) {
  CharacterBattle& battle = *Battle();
  // While one object is remembered, further contacts are ignored, so touching it for many frames
  // sets the trigger once at most.
  if (battle.DetectedFractureObject) return;
  battle.DetectedFractureObject = object;
  battle.FractureDetectRemainTime = battle.FractureDetectSustainTime;
  const TriggerData& trigger = battle.FractureActionTrigger;
  if (trigger.hash != 0 && battle.IsEnableAttack()) Animation()->SetAnimatorTrigger(trigger.hash, true);
}

void CharacterMovement::WallAction() {
  const TriggerData& trigger = Battle()->WallActionTrigger;
  const bool isActing = Owner()->Is(MotionCount::Skill) || Owner()->Is(MotionCount::Attack);
  // Nothing is remembered here: the trigger is set at each contact during an attack or a skill. A
  // hash of 0 means there is none.
  if (isActing && trigger.hash != 0) Animation()->SetAnimatorTrigger(trigger.hash, true);
}

void CharacterMovement::ResetColliderHit() {
  IsRootMotionXZDisableStateByCollision = false;
  ColliderHitBodyCollider = nullptr;
  ColliderHitLength = 0;
}

// The body in the way no longer is, once it is another one, is left behind, or lies behind.
void CharacterMovement::UpdateColliderHit() {
  if (Battle()->TargetBodyCollider != ColliderHitBodyCollider) return ResetColliderHit();
  if (!ColliderHitBodyCollider) return;
  const Vector3 way = Flat(ColliderHitBodyCollider->Host()->Position() - Host()->Position());
  const bool isBehind = Animation()->BaseAnimator && Angle(way, Heading()) > 90;
  // A body first touched at a distance of 1.5 counts as left behind beyond 3.5. Without a base
  // animator only the distance decides.
  if (Length(way) > ColliderHitLength + 2 || isBehind) ResetColliderHit();
}

// ---- The level

void CharacterMovement::UpdateLevelBound(float delta) {
  const Ref<LevelSetting> level = Global::GameManager()->GetData<LevelSetting>();
  if (!level || Owner()->IsReleasedCharacter || !Owner()->IsCheckingGroundBound) return;
  const Vector3 position = Host()->Position();
  Vector3 corrected = position;
  if (RemainCharacterBoundCheckTime > 0) {
    RemainCharacterBoundCheckTime = std::max(0.0f, RemainCharacterBoundCheckTime - delta);
    // The margin is a tenth more than the radius, 0.55 for 0.5. The ground's check follows, so it
    // has the last word on the place.
    level->CheckCharacterBound(corrected, Radius() * 1.1f);
  }
  const GroundBoundErrorType error = level->CheckGroundBound(corrected, Velocity);
  if (error != GroundBoundErrorType::None) {
    // Indexed by the error's value, so the names must keep the order of GroundBoundErrorType.
    static constexpr const char* names[] = {"None", "BelowMinHeight", "UpperMaxHeight", "OuterBoundRadius"};
    const auto text = [](const Vector3& at) { return fmt::format("({:.1f}, {:.1f}, {:.1f})", at.x, at.y, at.z); };
    Global::LogManager()->AddLog(
        LOG_TYPE::CHARACTER,
        fmt::format("Character[ {} ]'s GroundBoundError({}), Position{} -> Corrected Position{}", Host()->Name(),
                    names[static_cast<int>(error)], text(position), text(corrected)));
    // Whoever fell through the ground is put back on it, and the time of that fall mustn't count
    // as flying.
    if (error == GroundBoundErrorType::BelowMinHeight) flyingTime_ = 0;
  }
  if (corrected == position) return;
  // Squared again: at scale 1 only a correction of more than 10 units resets the trails.
  if (SquaredLength(corrected - position) > 100 * Owner()->ScaleFactor()) Part()->ResetTrailMufflers();
  Host()->SetPosition(corrected);
}
