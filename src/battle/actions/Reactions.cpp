/*
 * Moves a character that has been hit and keeps its stun and groggy state. A blow goes through
 * KnockBack, which decides whether it counts, turns force into speed and may send the result;
 * Throw then writes it into the movement and starts the motion. LocalKnockBack enters at Throw and
 * so skips those decisions. Carrying begins in HitAttach, is moved along by UpdateHitAttach and
 * ends in StopHitAttach, which hands the gathered speed back to KnockBack. The groggy loop is
 * prepared first, activated later and ended by UpdateGroggyLoop.
 */
#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/AttackCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "engine/physics/CharacterController.h"

#include <algorithm>

// What a blow does to its victim beside the damage: it pushes, throws, carries and stuns.

// ---- Thrown back

bool CharacterBattle::IsKnockBackState() const {
  // A character immune to the motion can still be pushed, since Throw sets the speed before it
  // tests that immunity, but it never counts as being in this state.
  return !isKnockBackMotionImmune && (Owner()->Is(MotionCount::KnockBack) || SquaredLength(KnockBackVelocity) > 0);
}

bool CharacterBattle::IsKnockBackImmune() const {
  return isKnockBackImmune || isUsingKnockBackImmuneSkill_ || Owner()->NewBuffManager->IsReactionImmune();
}

Vector3 CharacterBattle::GetKnockBackForce(const AttackCollider& attackCollider) const {
  const AttackInfo& info = *attackCollider.CurrentAttack()->Info;
  const Character& attacker = *attackCollider.OwnerCharacter();
  const auto& volume = attackCollider.Collider();
  const Vector3 place = Host()->Position(), fromAttacker = place - attacker.Host()->Position();
  const Vector3 fromVolume = place - (volume ? volume->WorldBounds().Center() : attackCollider.Host()->Position());
  const auto along = [](const Vector3& velocity, const Vector3& otherwise) {
    // Normalizing before flattening leaves the horizontal share of the direction as the length. A
    // velocity of (3, -1, 0) keeps 0.95 and is used; (1, -3, 0) keeps 0.32, is too steep to give a
    // heading, and the other direction is taken.
    const Vector3 direction = Flat(Normalize(velocity));
    return Length(direction) < 0.5f ? otherwise : direction;
  };
  Vector3 direction;
  switch (info.knockBackDirectionType) {
    case KnockBackDirectionType::AttackColliderRadiation:
      direction = fromVolume;
      break;
    case KnockBackDirectionType::CharacterRadiation:
      direction = fromAttacker;
      break;
    case KnockBackDirectionType::CharacterVelocity:
      direction = along(attacker.Movement->Velocity, fromAttacker);
      break;
    default:
      direction = along(attackCollider.Velocity(), fromVolume);
  }
  Vector3 force = FlatDirection(direction) * info.knockBackPower;
  // The lift replaces whatever height the direction had, so a victim standing above or below the
  // attacker rises just the same.
  force.y = info.knockBackUpPower;
  return force;
}

// Refusals come first and change nothing. A push without a motion is worked out by each client for
// itself; a throw by a known attacker is decided only where that attacker has authority.
void CharacterBattle::KnockBack(const Vector3& force, float powerTime, float damping, KnockBackMotionType motion,
                                float downTime, const Ref<Character>& attacker, bool sendToNetwork) {
  const Character& owner = *Owner();
  const bool isThrown = motion != KnockBackMotionType::None && !isKnockBackMotionImmune;
  if (isThrown && attacker && !attacker->HasAuthority()) return;  // its client will tell
  if (IsKnockBackImmune() || Movement()->IsFixture) return;
  if (attacker && owner.StatusManager->IsResistKnockback()) return;
  const bool isFirm = attacker && (attacker->IsPlayer() || attacker->IsBoss() || attacker->IsRaidBoss());
  // Players are not shoved about by the motionless pushes of other players and bosses; a throw
  // still moves them.
  if (motion == KnockBackMotionType::None && owner.IsPlayer() && isFirm) return;

  // A force of 12 on a mass of 2 gives a speed of 6 while the buff factor is 1. The lower bound
  // keeps a mass of 0 from dividing by zero.
  const Vector3 velocity = force * (owner.NewBuffManager->knockBackPower / std::max(0.001f, Movement()->mass));
  damping = std::max(10.f, damping);
  Throw(velocity, powerTime, damping, motion, downTime);
  const Ref<NetworkSceneCharacter> sender = isThrown && attacker && sendToNetwork ? attacker->Sender() : nullptr;
  if (!sender || !owner.NetworkSceneObject) return;
  // The speed goes out with mass and buffs already worked in, so the receiver must not scale it
  // again. downIdleTime_ is read after Throw, which may just have set it.
  sender->SendReaction(owner.NetworkSceneObject->NetworkSceneId(), static_cast<std::uint8_t>(motion), velocity,
                       powerTime, damping, downIdleTime_);
}

// Takes a finished speed and asks neither for immunity nor for mass, because whoever calls it has
// settled both.
void CharacterBattle::LocalKnockBack(const Vector3& velocity, float powerTime, float damping,
                                     KnockBackMotionType motion, float downTime) {
  Throw(velocity, powerTime, damping, motion, downTime);
}

// The lift joins the body's own speed, which gravity takes back; the push fades on the ground.
void CharacterBattle::Throw(const Vector3& velocity, float powerTime, float damping, KnockBackMotionType motion,
                            float downTime) {
  Movement()->Velocity.y = velocity.y;
  KnockBackVelocity = Flat(velocity);
  KnockBackPowerTimeRemain = powerTime;
  KnockBackDamping = damping;
  // Whoever is merely pushed keeps its actions and its charge; everything below belongs to a
  // visible throw.
  if (motion == KnockBackMotionType::None || isKnockBackMotionImmune) return;
  StopAllActions();
  EndCharge();
  // Indexed by the motion's number, so the order must follow the enum. RemoteActions::Reaction
  // refuses numbers beyond KnockDown, which stands last here.
  static constexpr const char* triggers[] = {"", "KnockBack", "FlyBack", "UpBack", "DownBack", "KnockDown"};
  // A plain KnockBack leaves the time of an earlier fall as it was.
  if (motion != KnockBackMotionType::KnockBack) downIdleTime_ = downTime;
  Animation()->SetLocalAnimatorBool(AnimatorHash::IsKnockBackState, false);
  Animation()->SetLocalAnimatorFloat(AnimatorHash::KnockBackSpeed, Length(KnockBackVelocity));
  Animation()->SetLocalAnimatorTrigger(NameHash(triggers[static_cast<std::size_t>(motion)]));
  Animation()->SetLocalAnimatorBool(NameHash("Hit"), false);
  Animation()->OnKnockbackMotionCallback();
}

// Loads the time that Throw stored. With 0 or less the end flag is set at once, and the character
// does not stay down.
void CharacterBattle::StartDownIdle() {
  downIdleRemainTime_ = downIdleTime_;
  Animation()->SetAnimatorBool(NameHash("DownIdleEnd"), downIdleRemainTime_ <= 0, false);
}

// ---- Carried

struct CharacterBattle::HitAttachment {
  float time;  // left
  // If this is gone when the carrying ends, the victim is let go without a throw.
  Ref<AttackCollider> weapon;
  // Shared, so that the attack's values can still be read at the end.
  std::shared_ptr<Attack> attack;
  Vector3 position;  // on what carries it
  Quaternion rotation;
};

// Hangs the victim on a carrier for hitAttachTime. Outside a game there is no battle to ask, and
// that test is passed over.
void CharacterBattle::HitAttach(AttackCollider& attackCollider) {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  const std::shared_ptr<Attack> attack = attackCollider.CurrentAttack();
  if ((battle && !battle->IsInBattle()) || Movement()->IsFixture || !attack || attack->Info->hitAttachTime <= 0) return;
  const Ref<SceneObject> carrier =
      attackCollider.hitAttachTarget ? attackCollider.hitAttachTarget : attackCollider.Host()->Parent();
  // A carrier below the victim in the scene tree would close a loop of parents.
  if (!carrier || carrier->IsBelow(*Host())) return;
  StopAllActions();
  Host()->SetParent(carrier);
  // It hangs by its middle, turned like the carrier, as near to how it stood as that goes.
  const auto like = [](const Vector3& axis, const Vector3& own) { return Dot(axis, own) < 0 ? -axis : axis; };
  // The carrier's forward and up axes are each flipped when they point away from the victim's own:
  // a dot product of -0.8 becomes 0.8, so the body need not turn right round.
  const Quaternion turned =
      LookRotation(like(carrier->Forward(), Host()->Forward()), Host()->Rotation(), like(carrier->Up(), Host()->Up()));
  const Quaternion rotation = Inverse(carrier->Rotation()) * turned;
  const Ref<CharacterController> controller = Movement()->CharacterController();
  // Places the controller's middle on the carrier's origin. With a centre of (0, 1, 0) and no turn
  // the local position is (0, -1, 0).
  const Vector3 position = controller ? -(rotation * controller->center) : Vector3{};
  const float time = attack->Info->hitAttachTime;
  hitAttachment_ = std::make_shared<HitAttachment>(HitAttachment{time, &attackCollider, attack, position, rotation});
  // The controller stays off while UpdateHitAttach places the body; LetGo turns it on again.
  Movement()->EnableCharacterController(false);
  Owner()->StiffenEffect(time, 0);
  if (!attack->Owner) return;
  std::vector<Ref<Character>>& carried = attack->Owner->Battle->hitAttachedCharacters_;
  // The attacker's list lets ClearHitAttachedCharacters release its victims. A second hit by the
  // same attacker must not enter the victim twice.
  if (std::ranges::find(carried, Ref(Owner())) == carried.end()) carried.push_back(Owner());
}

void CharacterBattle::UpdateHitAttach(float delta) {
  // A time stop halts the countdown as well as the movement.
  if (!hitAttachment_ || Owner()->IsTimeStopState()) return;
  hitAttachment_->time -= delta;
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  if (hitAttachment_->time <= 0 || (battle && !battle->IsInBattle())) return StopHitAttach();
  SceneObject& host = *Host();
  // The share of the remaining way covered in this step: 0.2 at a delta of 0.02, and the whole of
  // it from 0.1 upwards.
  const float part = Clamp01(delta * 10);
  host.SetLocalPosition(Lerp(host.LocalPosition(), hitAttachment_->position, part));
  host.SetLocalRotation(Slerp(host.LocalRotation(), hitAttachment_->rotation, part));
  CharacterMovement& movement = *Movement();
  const Ref<CharacterRoot>& root = Animation()->CharacterRoot;
  if (root && root->motionRootTransform && movement.CharacterController()) {
    root->motionRootTransform->SetLocalPosition(movement.CharacterController()->center);
  }
  // Measures the speed of being carried, which StopHitAttach later throws with. Moving 0.2 in 0.02
  // seconds is a speed of 10; starting from rest, the smoothed value is 7 and then 9.1. A delta of
  // 0 would divide by zero.
  if (delta > 0) movement.Velocity = Lerp(movement.Velocity, (host.Position() - movement.PrevPosition) / delta, 0.7f);
}

// Ends the carrying, and gives the attack that did it.
std::shared_ptr<Attack> CharacterBattle::LetGo() {
  // Emptied before anything else, so a repeated call finds nothing and returns null.
  const auto attachment = std::exchange(hitAttachment_, nullptr);
  if (!attachment) return nullptr;
  const std::shared_ptr<Attack>& attack = attachment->attack;
  if (attack->Owner && attack->Owner->Battle) std::erase(attack->Owner->Battle->hitAttachedCharacters_, Ref(Owner()));
  Host()->SetParent(nullptr);
  // The carrier may have left the body tilted; only its heading is kept.
  Host()->SetRotation(LookRotation(FlatDirection(Host()->Forward()), {}));
  Movement()->RemainCharacterBoundCheckTime = 1;
  Movement()->EnableCharacterController(true);
  Owner()->RemainStiffenEffectTime = 0;
  Owner()->SetAnimatorSpeed(1);
  return attack;
}

// Thrown with the speed at which it was carried.
void CharacterBattle::StopHitAttach() {
  // Must be read before LetGo, which empties hitAttachment_.
  const bool isThrown = hitAttachment_ && hitAttachment_->weapon;
  const std::shared_ptr<Attack> attack = LetGo();
  if (!attack || !isThrown) return;
  const AttackInfo& info = *attack->Info;
  const Vector3 speed = Movement()->Velocity;
  // Multiplied by the mass because KnockBack divides by it. A speed of 6, a power of 4 and a mass
  // of 2 make a force of 20 and, with a buff factor of 1, a speed of 10 again.
  Vector3 force = Normalize(speed) * ((Length(speed) + info.knockBackPower) * Movement()->mass);
  force.y += info.knockBackUpPower;
  // With no attacker named, KnockBack's tests of authority and resistance do not apply; immunity
  // and a fixed body still refuse the throw.
  KnockBack(force, info.knockBackPowerTime, info.knockBackDamping, info.knockBackMotionType,
            SharedRandom().Between(info.downIdleMinTime, info.downIdleMaxTime), nullptr, true);
}

void CharacterBattle::ClearHitAttachedCharacters() {
  // The list is taken out before the loop, because LetGo erases from the member list while this
  // one is being walked.
  for (const Ref<Character>& carried : std::exchange(hitAttachedCharacters_, {})) {
    if (carried && carried->Battle) carried->Battle->StopHitAttach();
  }
}

// ---- Stunned, staggering

void CharacterBattle::SetIsUsingBloodEffect(bool isUsing) {
  if (std::exchange(isUsingBloodEffect_, isUsing) != isUsing) Owner()->Part->SetBloodEffectEffect(isUsing);
}

void CharacterBattle::SetIsStunState(bool isStunned) {
  if (std::exchange(isStunState_, isStunned) == isStunned) return;
  SetActive(stunEffect, isStunned);
  // The effect shows on every copy, but only the side with authority drives the animator from
  // here.
  if (Owner()->HasAuthority()) {
    if (isStunned) Animation()->SetAnimatorTrigger(NameHash("Stun"), true);
    Animation()->SetAnimatorBool(NameHash("IsStunState"), isStunned, false);
  }
  if (isStunned) StopAllActions();
}

// No blow makes a character groggy; only its own skills do.
bool CharacterBattle::Groggy(float, float, const std::string&, int) { return false; }

static float HealthRatio(const CharacterBattle& battle) {
  return static_cast<float>(battle.HealthPoint()) / static_cast<float>(std::max(1, battle.MaxHealthPoint()));
}

// The limit is taken from the health at this moment, not at activation: at a ratio of 0.8 and a
// release of 0.25 the loop breaks below 0.55, and damage taken in between counts towards it.
void CharacterBattle::SetSkillEndGroggyInfo(float sustainTime, float releaseDamageHpRatio) {
  skillEndGroggyLoopTime_ = sustainTime;
  skillEndGroggyReleaseHpRatio_ = HealthRatio(*this) - releaseDamageHpRatio;
}

void CharacterBattle::ActivateSkillEndGroggy() {
  groggyLoopRemainTime_ = skillEndGroggyLoopTime_;
  groggyReleaseHpRatio_ = skillEndGroggyReleaseHpRatio_;
  Animation()->SetAnimatorBool(NameHash("IsGroggyLoopState"), IsGroggyLoopState(), false);
}

// It ends with its time or with the health that it costs. Each one makes the next one rarer.
void CharacterBattle::UpdateGroggyLoop(float delta) {
  if (groggyLoopRemainTime_ <= 0) return;
  groggyLoopRemainTime_ -= delta;
  // Health exactly at the limit still keeps the loop going.
  if (groggyLoopRemainTime_ > 0 && HealthRatio(*this) >= groggyReleaseHpRatio_) return;
  groggyLoopRemainTime_ = 0;
  Animation()->SetAnimatorBool(NameHash("IsGroggyLoopState"), false, false);
  ++groggyEndCount_;
  // Grows from the original maximum and so in even steps: with 100 and a ratio of 0.5 it is 150
  // after the first end and 200 after the second.
  const float growth = groggyMaxHealthIncreaseRatio * static_cast<float>(groggyEndCount_) + 1;
  SetMaxGroggyHealthPoint(ToWhole<int>(static_cast<float>(originalMaxGroggyHealthPoint_) * growth));
  SetGroggyHealthPoint(maxGroggyHealthPoint_);
}
