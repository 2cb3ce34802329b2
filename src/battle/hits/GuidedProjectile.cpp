/*
 * Fires homing projectiles that bring a skill's buffs to chosen characters. StartLaunch either
 * places a pooled launcher that fires in its stead, or sets up the cycles that Update works off.
 * Each volley takes targets from the skill's scored lists and gives a pooled projectile from each
 * fire point its target, owner, skill and steering. The projectile then flies by itself; arrival,
 * lapse of time or touching an opponent leads to ProcessHit, which gives the buffs and returns it
 * to its pool. A launcher needs OwnerCharacter and CurrentSkill before StartLaunch, which
 * otherwise does nothing.
 */
#include "battle/hits/GuidedProjectile.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/Bodies.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/FirePoint.h"
#include "battle/level/LevelSetting.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/RecycleObject.h"
#include "engine/Time.h"

static constexpr Member steeringMembers[] = MEMBERS(ProjectileSteering, rotatingPower, movingSpeed, flyingTime);
constinit const Type ProjectileSteering::type = StructType<ProjectileSteering>(steeringMembers);

// ---- The projectile

ComponentParts GuidedProjectile::Parts() {
  static constexpr Member fields[] = MEMBERS(GuidedProjectile, isImmediateArrival, hitEffectResourcePath, trailEffect);
  return {.fields = fields};
}

void GuidedProjectile::OnStarted() {
  if (const auto pooled = Host()->Get<RecycleObject>()) pooled->OnDestroyCallback.Add({this, &GuidedProjectile::Rest});
  if (trailEffect) trailEffect->SetIsActive(true);
  // Without level settings the height stays at the lowest float, and the clamp in Update then has
  // no effect.
  if (const auto level = Global::GameManager()->GetData<LevelSetting>()) groundHeight_ = level->groundEffectHeight;
  Global::StartCoroutine(LoadPooled(*this, hitEffectObject_, hitEffectResourcePath));
}

void GuidedProjectile::Rest() {
  // The next flight of this pooled instance must not begin with the time of the last one, or it
  // would count as almost arrived.
  elapsedTime_ = 0;
  if (trailEffect) trailEffect->SetIsActive(false);
}

void GuidedProjectile::Update() {
  if (!targetCharacter) return ReturnPooled(Host());
  const float delta = Time().delta;
  elapsedTime_ += delta;
  const Ref<SceneObject>& aim = targetCharacter->Battle->transformForAim;
  const Vector3 goal = (aim ? aim : targetCharacter->Host())->Position(), way = goal - Host()->Position();
  // A flyingTime of 0 or less ends the flight here, so the division by it further down doesn't
  // take place.
  const bool flies = steering.flyingTime > elapsedTime_ && Length(way) > targetCharacter->Boundary();
  if (!flies || isImmediateArrival) return ProcessHit({Host()->Position(), Host()->Forward()});
  // The pull towards the goal grows with the time that has gone by.
  const float part = Clamp01(elapsedTime_ / steering.flyingTime);
  // With a flyingTime of 3, part is 0.5 after 1.5 seconds: even a rotatingPower of 0 then turns it
  // half of the way to its goal in this frame, and it moves to the midpoint between its step ahead
  // and the goal.
  const float turn = Clamp01(Lerp(steering.rotatingPower * steering.movingSpeed * delta, 1, part));
  Host()->SetRotation(Slerp(Host()->Rotation(), FromTo({0, 0, 1}, way), turn));
  Vector3 next = Lerp(Host()->Position() + Host()->Forward() * (steering.movingSpeed * delta), goal, part);
  next.y = std::max(next.y, groundHeight_);
  Host()->SetPosition(next);
}

// Whoever stands in its way stops it; the buffs still go to its target.
void GuidedProjectile::OnCollisionEnter(const Contact& contact) {
  const auto body = contact.other ? contact.other->Host()->Get<BodyCollider>() : nullptr;
  if (!body || !body->OwnerCharacter || !CurrentSkill || !CurrentSkill->Owner) return;
  // Members of the own team don't stop it, not even an ally who is the target; for him the
  // distance or the time in Update decides.
  if (body->OwnerCharacter->characterTeam != CurrentSkill->Owner->characterTeam)
    ProcessHit({contact.point, Host()->Forward()});
}

void GuidedProjectile::ProcessHit(const HitInfo& hitInfo) {
  // Buffs are given only where the owner has authority and are sent on from there; the hit effect
  // and the return to the pool happen regardless.
  if (CurrentSkill && targetCharacter && owner && owner->HasAuthority()) {
    std::vector<int> given;
    for (const auto& buff : CurrentSkill->Info->guidedProjectileBuffs) {
      // The buff objects come from the skill's info and not from this projectile, so skill and
      // caster are written anew right before each use.
      buff->Skill = CurrentSkill;
      buff->caster = owner;
      if (targetCharacter->NewBuffManager->AddBuff(buff) != Tolvane::NewBuff::Result::Fail)
        given.push_back(buff->buffID);
    }
    // The others build them from their ids, not from the skill.
    if (!given.empty() && owner->NetworkSceneObject && targetCharacter->NetworkSceneObject) {
      if (const auto network = owner->NetworkSceneObject->NetworkSceneCharacter())
        network->SendApplySkillEffect(-1, targetCharacter->NetworkSceneObject->NetworkSceneId(), given);
    }
  }
  GetPooled(hitEffectObject_, hitInfo.hitPoint, LookRotation(-hitInfo.hitNormal, {}));
  ReturnPooled(Host());
}

// ---- The launcher

ComponentParts GuidedProjectileLauncher::Parts() {
  static constexpr Member fields[] = MEMBERS(GuidedProjectileLauncher, keyName, launcherResourcePath,
                                             IndicateResourceObject, fadeOutTime, fadeOutEffect, firePoints, steering);
  return {.fields = fields};
}

void GuidedProjectileLauncher::OnStarted() {
  if (!Global::IsInGame()) return;
  recycleObject_ = Host()->Get<RecycleObject>();
  if (recycleObject_) {
    recycleObject_->OnDestroyCallback.Add({this, &GuidedProjectileLauncher::Forget});
    recycleObject_->IsPauseState = true;
  }
  // Initialize can also be called from outside, and a second run would empty the list of placed
  // launchers.
  if (!hasInitialized_) Initialize();
}

void GuidedProjectileLauncher::Forget() {
  // In the pool it would otherwise keep the shared skill alive. StartLaunch refuses to work until
  // both are set again.
  OwnerCharacter = nullptr;
  CurrentSkill = nullptr;
}

void GuidedProjectileLauncher::Initialize() {
  hasInitialized_ = true;
  for (const Ref<FirePoint>& point : firePoints) {
    if (point) point->LoadBulletResource();
  }
  launchers_.clear();
  SetActive(fadeOutEffect, false);
  Global::StartCoroutine(LoadPooled(*this, launcherResourceObject_, launcherResourcePath));
}

void GuidedProjectileLauncher::StartLaunch() {
  if (!CurrentSkill || !OwnerCharacter) return;
  const SkillInfo& info = *CurrentSkill->Info;
  // The loaded template decides, not the path: as long as it isn't there, this launcher fires
  // itself.
  if (launcherResourceObject_) {
    PlaceLauncher();
  } else {
    remainLaunchCount_ = info.guidedProjectileLaunchCycleCount;
    // The first volley waits for a whole cycle too: 3 cycles of 0.5 seconds fire at about 0.5, 1
    // and 1.5 seconds.
    remainLaunchCycleTime_ = info.guidedProjectileLaunchCycleTime;
    CurrentSkill->CollectSkillTargetsByGuidedBuff();
  }
  if (!IndicateResourceObject) return;
  SetActive(IndicateResourceObject, true);
  const float range = info.guidedProjectileMaxDistance;
  IndicateResourceObject->SetLocalScale({range, range, range});
}

void GuidedProjectileLauncher::PlaceLauncher() {
  // Launchers that have gone are removed before the pool is asked, since it may hand out the same
  // instance again, which would then stand in the list twice.
  std::erase_if(launchers_, [](const auto& launcher) { return !launcher || !launcher->Host()->IsActiveInScene(); });
  const Ref<SceneObject> placed = GetPooled(launcherResourceObject_, Host()->Position(), Host()->Rotation());
  const auto launcher = placed ? placed->Get<GuidedProjectileLauncher>() : nullptr;
  if (!launcher) return;
  if (const auto pooled = placed->Get<RecycleObject>()) pooled->lifeTime = CurrentSkill->Info->lifeTime;
  launcher->OwnerCharacter = OwnerCharacter;
  launcher->CurrentSkill = CurrentSkill;
  launcher->steering = steering;
  launcher->StartLaunch();
  launchers_.push_back(launcher);
  // With a maximum of 2, the third launcher makes the list 3 long, and the oldest is sent away
  // without delay.
  if (std::ssize(launchers_) <= CurrentSkill->Info->guidedProjectileLauncherMaxCount) return;
  launchers_.front()->DestroyDelay(0);
  launchers_.erase(launchers_.begin());
}

void GuidedProjectileLauncher::Update() {
  if (remainLaunchCount_ > 0) {
    remainLaunchCycleTime_ -= Time().delta;
    if (remainLaunchCycleTime_ <= 0 && CurrentSkill) {
      Launch();
      remainLaunchCycleTime_ = CurrentSkill->Info->guidedProjectileLaunchCycleTime;
      --remainLaunchCount_;
    }
  }
  if (!recycleObject_) return;
  // With a lifeTime of 10 and a fadeOutTime of 2 the fade begins after an age of 8, or earlier
  // once the last cycle is fired. A launcher without a RecycleObject never gets here.
  if (remainLaunchCount_ < 1 || recycleObject_->Age > recycleObject_->lifeTime - fadeOutTime) DestroyDelay(fadeOutTime);
}

void GuidedProjectileLauncher::Launch() {
  const std::shared_ptr<Skill> skill = CurrentSkill;
  const bool reachesAllies = LaunchAt(skill->AllyTargetScoreMap, skill->Info->guidedProjectileAllyTargetCount);
  const bool reachesEnemies = LaunchAt(skill->EnemyTargetScoreMap, skill->Info->guidedProjectileEnemyTargetCount);
  // The new choice of targets serves the next cycle; this volley is already out.
  if (!reachesAllies || !reachesEnemies) skill->CollectSkillTargetsByGuidedBuff();
}

bool GuidedProjectileLauncher::LaunchAt(const std::vector<std::pair<Ref<Character>, float>>& targets, int count) {
  bool reachesAll = true;
  // The loop runs over a copy, so it stays valid even if the skill's list changes meanwhile.
  for (const auto& [target, score] : std::vector(targets)) {
    if (count <= 0) break;
    if (!target || target->IsDead()) continue;
    // A target out of range uses up a place as well: with a count of 2 and the first of three
    // living targets too far off, only the second is shot at.
    --count;
    const float distance = Distance(target->Host()->Position(), Host()->Position()) - target->Boundary();
    if (distance >= CurrentSkill->Info->guidedProjectileMaxDistance) {
      reachesAll = false;
      continue;
    }
    for (const Ref<FirePoint>& point : firePoints) LaunchFrom(point, target);
  }
  return reachesAll;
}

void GuidedProjectileLauncher::LaunchFrom(const Ref<FirePoint>& firePoint, const Ref<Character>& target) const {
  const Ref<SceneObject> instance = firePoint ? firePoint->GetBulletInstance() : nullptr;
  if (!instance) return;
  if (const auto projectile = instance->Get<GuidedProjectile>()) {
    // The target has to be set before the projectile's next Update, which sends one without a
    // target straight back to the pool.
    projectile->targetCharacter = target;
    projectile->owner = OwnerCharacter;
    projectile->CurrentSkill = CurrentSkill;
    projectile->steering = steering;
    if (projectile->trailEffect) projectile->trailEffect->SetIsActive(true);
  }
  firePoint->PlayFireEffect();
}

void GuidedProjectileLauncher::DestroyDelay(float delayTime) {
  // Update asks again in each frame of the fade. While one is running, further calls change
  // nothing, not even its delay.
  if (!fadingOut_.IsRunning()) fadingOut_ = Global::StartCoroutine(FadeOut(delayTime));
}

Task GuidedProjectileLauncher::FadeOut(float delayTime) {
  PlayEffect(fadeOutEffect);
  co_await Seconds(delayTime);
  SetActive(fadeOutEffect, false);
  SetActive(IndicateResourceObject, false);
  if (recycleObject_) recycleObject_->Destroy();
}
