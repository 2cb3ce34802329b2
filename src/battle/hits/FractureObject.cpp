/*
 * Breaks a thing of the level when a striker or a thrown character collides with it, then lets off
 * a skill, an attack or both in the breaker's name. A collision is judged first by its striker and
 * then by the speed of the body that ran into it, and both ways end in Fracture. That switches
 * model, effect, animator and collider over and starts a countdown, which Update runs down to stop
 * the animator. Reset sets those four back to the unbroken state; Initialize has to come before
 * it, as it creates the model.
 */
#include "battle/hits/FractureObject.h"

#include "battle/actions/ActionHelpers.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/RecycleManager.h"
#include "core/ResourceManager.h"
#include "engine/Time.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Layers.h"

ComponentParts FractureObject::Parts() {
  static constexpr Member fields[] =
      MEMBERS(FractureObject, useDebugLog, fractureAnimationTimeLimit, useFractureRotation, keepCollider,
              fractureEffect, hitEffectResourceObject, useFractureSkill, fractureSkill, useFractureAttack,
              fractureAttack, fractureAttackCollider, modelResourcePath);
  return {.fields = fields};
}

void FractureObject::OnStarted() {
  Initialize();
  Reset();
}

void FractureObject::Initialize() {
  Host()->SetLayer(LayerNumber("Fracture"));
  MakeSolid(Host()->Get<Collider>());
  const Ref<Rigidbody> body = Host()->GetOrAdd<Rigidbody>();
  body->isKinematic = false;
  Freeze(*body);
  if (hitEffectResourceObject) Global::RecycleManager()->Preload(hitEffectResourceObject);
  // A model that already exists is kept, so a repeated call doesn't put a second copy on top of
  // it.
  if (modelResourcePath.empty() || model_) return;
  const auto model = Global::ResourceManager()->LoadAsset<SceneObject>(modelResourcePath, false);
  if (model) model_ = Instantiate(model, Host());
}

void FractureObject::Reset() {
  hasFractured_ = false;
  SetActive(model_, true);
  SetActive(fractureEffect, false);
  SetEnabled(Host()->Get<Animator>(), false);
  SetEnabled(Host()->Get<Collider>(), true);
}

void FractureObject::Update() {
  // The skill was made here and belongs to none of the breaker's actions in this code, so it gets
  // its time from this object.
  if (skill_ && skill_->Owner) skill_->Update(Time().delta);
  if (remainFractureAnimationTime_ <= 0) return;
  remainFractureAnimationTime_ -= Time().delta;
  // This is reached only in the frame in which the time runs out. With a limit of 0 the return
  // above comes first and the animator is left running.
  if (remainFractureAnimationTime_ <= 0) SetEnabled(Host()->Get<Animator>(), false);
}

void FractureObject::LetOff(const Ref<Character>& breaker) {
  if (!breaker) return;
  if (const auto info = useFractureSkill ? SkillInfoHelper::Create(breaker, fractureSkill) : nullptr) {
    skill_ = std::make_shared<Skill>();
    skill_->ApplyActionTask(breaker, info);
    skill_->ActivateSkill(false, 0);
  }
  auto info = useFractureAttack && fractureAttackCollider ? AttackInfoHelper::Create(breaker, fractureAttack) : nullptr;
  if (!info) return;
  const auto attack = std::make_shared<Attack>();
  attack->Info = std::move(info);
  attack->ApplyActionTask(breaker);
  // Owner and attack must be in place before the explosion, because the collider's ProcessHit
  // drops hits on bodies when either is missing.
  fractureAttackCollider->SetOwnerCharacter(breaker);
  fractureAttackCollider->Initialize();
  fractureAttackCollider->SetCurrentAttack(attack);
  fractureAttackCollider->Explosion(true);
}

void FractureObject::Fracture(const HitInfo* hitInfo, const Ref<Character>& breaker) {
  hasFractured_ = true;
  SetActive(model_, keepCollider);
  remainFractureAnimationTime_ = fractureAnimationTimeLimit;
  SetActive(fractureEffect, true);
  SetEnabled(Host()->Get<Animator>(), true);
  if (!keepCollider) SetEnabled(Host()->Get<Collider>(), false);
  if (hitInfo) {
    GetPooled(hitEffectResourceObject, hitInfo->hitPoint, LookRotation(-hitInfo->hitNormal, {}));
    if (useFractureRotation) Host()->SetRotation(LookRotation(FlatDirection(hitInfo->hitNormal), Host()->Rotation()));
  }
  LetOff(breaker);
}

void FractureObject::OnCollisionEnter(const Contact& contact) {
  if (!contact.other) return;
  const SceneObject& other = *contact.other->Host();
  if (useDebugLog) {
    Global::LogManager()->AddLog(
        LOG_TYPE::CHARACTER, fmt::format("FractureObject[ {} ].OnCollisionEnter( {} )", Host()->Name(), other.Name()));
  }
  const auto canBreak = [](const Ref<AttackCollider>& striker) {
    return striker && striker->OwnerCharacter() && striker->OwnerCharacter()->Battle->isEnableFractureAction;
  };
  Ref<AttackCollider> striker = other.Get<AttackCollider>();
  if (!canBreak(striker)) {
    // A part of a larger weapon has no attack of its own and leads to the collider that has.
    const auto part = other.Get<AttackColliderChildPart>();
    striker = part ? part->BaseAttackCollider : nullptr;
  }
  HitInfo hit{contact.point, contact.normal};
  if (canBreak(striker)) {
    if (SquaredLength(striker->Velocity()) > 0) hit.hitNormal = Normalize(striker->Velocity());
    return Fracture(&hit, striker->OwnerCharacter());
  }
  // Squared, it is a speed of about 3.16: a knock-back of (3, 0, 1) gives exactly 10 and breaks
  // nothing, (3, 0, 2) gives 13 and does.
  static constexpr float kBreakingSpeedSquared = 10;
  const auto body = other.Get<BodyCollider>();
  if (body && body->OwnerCharacter &&
      SquaredLength(body->OwnerCharacter->Battle->KnockBackVelocity) > kBreakingSpeedSquared)
    Fracture(&hit, body->OwnerCharacter);
}
