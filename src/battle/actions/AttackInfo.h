/*
 * Describes one attack as plain fields with defaults. AttackInfoHelper::Create fills them from the
 * tables and replaces many defaults even where a row is missing, so a value given here doesn't
 * tell what a loaded attack has. An Attack shares the finished object through a shared_ptr and
 * reads its triggers, times and flags while it runs.
 */
#pragma once
#include "battle/actions/CharacterBattle.h"
#include "battle/buffs/BuffInfo.h"
#include "battle/stats/Damage.h"

#include <memory>
#include <string>
#include <vector>

// The fixed underlying type lets the struct hold a value without knowing the members.
// Attack::GetAttackCollider takes 0 as a strike with the body and other values as an index into
// the weapons in use.
enum class WeaponType : std::int32_t;
enum class ActionAttrType : std::int32_t { None = 0, Physics = 1, Magic = 2, Poision = 3 };
enum class ActionPowerType : std::int32_t {
  AttackPowerBase = 0,
  TargetMaxHpBase = 11,
  ActantMaxHpBase = 12,
  ActantCurrentHpBase = 13,
  ActantLossHpBase = 14
};
// The column is cast straight to this type with no range check, so the numbers have to agree with
// the table data. The same goes for the two enumerations below.
enum class HitType : std::int32_t { SingleHit = 1, CycleHit = 2 };
enum class KnockBackDirectionType : std::int32_t {
  AttackColliderVelocity = 1,
  AttackColliderRadiation = 2,
  CharacterVelocity = 3,
  CharacterRadiation = 4
};
// Where shots start.
enum class RangeAttackBaseType : std::int32_t { AttackCollider = 1, TargetCharacter = 2, LevelCenter = 3 };

// What an attack is: plain data from its row and the rows that this one names. Seconds, metres, degrees.
struct AttackInfo {
  int TableIDX = 0;
  // Set by Create and again when an Attack is bound to its owner. It may be null, and then
  // validMaxDistance leaves out the buffs.
  Ref<Character> Owner;

  // What starts and ends it in the animator.
  TriggerData Trigger, ExtraTrigger, EndTrigger;
  // When this is set and the trigger has a hash, binding the attack clears the trigger's bool in
  // the animator.
  bool isAttackTrigger = true;
  float endTriggerTime = 0;
  bool isComboAttack = false, isComboFinalAttack = false;
  std::string comboCancelCheckAttackInfoName, comboTriggerName = "ComboAttack";
  // Has to match comboTriggerName; Create sets both from the trigger row.
  std::int32_t ComboTriggerNameHash = 0;
  bool useWallCollisionTrigger = false;
  std::string wallCollsionTriggerName;
  std::int32_t WallCollsionTriggerNameHash = 0;
  int hitCeremonyAniID = -1;

  // What strikes, when and how often.
  ::WeaponType weaponType{};
  std::string bareHandAttackColliderKeyName;
  bool startWithCooltime = false;
  // colliderActiveTime is the window in which the attack strikes, and a longer volley extends it.
  // Create leaves castingTime and lifeTime at 0.
  float coolTime = 0, castingTime = 0, lifeTime = 0, colliderActiveTime = 0.5f;
  HitType hitType = HitType::SingleHit;
  // Create sets this to 10; the 100 stays only in a definition made without it.
  int hitMaxCount = 100;
  float hitCycleTime = 1;
  float hitAttachTime = 0;  // the victim hangs on the weapon so long
  float validMinDistance = 0, attackDirAngle = 0;
  bool noTracing = false, useTrailEffect = true, isNeedWeaponMotion = false;
  // Its farthest reach, with what the owner's buffs add.
  float validMaxDistance() const;
  // Takes the distance without buffs. Reading it back through validMaxDistance can give another
  // number, so don't feed that result in here again, or the ratio would count twice.
  void SetValidMaxDistance(float distance) { validMaxDistance_ = distance; }

  // One test of the space ahead, in parts of the attacker's height.
  bool useSimpleHitCheck = false;
  // The timing ratio is a part of colliderActiveTime, not of the height: 0.5 of 0.5 s puts the
  // check 0.25 s after the start at normal animator speed.
  float simpleHitCheckDepthRatio = 2, simpleHitCheckWidthRatio = 2, simpleHitCheckHeightRatio = 1,
        simpleHitCheckTimingRatio = 0.5f;

  // What it does.
  Tolvane::Status::DamageType DamageType = Tolvane::Status::DamageType::Physical;
  ActionAttrType actionAttrType = ActionAttrType::Physics;
  // Create sets neither this nor actionAttrType, so both keep their defaults there.
  ActionPowerType attackPowerType = ActionPowerType::AttackPowerBase;
  float attackPowerRatio = 1, attackPowerRatioRandomRatio = 0.1f;
  // Not below 0 when it comes from a row.
  int AttackPower = 10;
  float attackPowerRandomRatio = 0.1f, criticalAttackPossibility = 0.1f, criticalAttackDamageIncreaseRatio = 0.2f;
  bool isIgnoreTargetDefense = false;
  float targetArmorApplyRatio = 1;
  float epRegenRatePerHit = 0, spRegenRatePerHit = 0;
  float baseAggro = 1, damageAggroRatio = 0;
  // Made from the id lists below for the owner given to Create, so a changed list doesn't change
  // them by itself.
  Tolvane::NewBuff::BuffInfos BuffForAllyInfos, BuffForEnemyInfos;
  std::vector<int> BuffForAllyList, BuffForEnemyList;

  // How it feels.
  float hitShakePower = 1, stiffenAniSpeedRatio = 0.02f, selfHitStiffenTime = 0.1f, hitStiffenTime = 0.1f;
  int GroggyPower = 0;
  float groggyTime = 0, groggyReleaseDamageRatio = 0.05f;
  std::string groggyTrigger = "Groggy";
  int groggyLevel = 0;
  float knockBackPower = 0, knockBackUpPower = 5, knockBackPowerTime = 0, knockBackDamping = 100;
  float downIdleMinTime = 1, downIdleMaxTime = 2;
  KnockBackMotionType knockBackMotionType = KnockBackMotionType::KnockBack;
  KnockBackDirectionType knockBackDirectionType = KnockBackDirectionType::AttackColliderVelocity;
  bool useHitMotion = true, useBossHitMotion = false;

  // How its owner moves.
  bool isJumpAttack = false, isMoveToTargetAttack = false, isStopMovingAttack = false;
  float attackJumpSpeed = 10;
  // isDashAttack says whether a dash row was found; the values below matter only with it.
  bool isDashAttack = false, isTargetDash = true;
  float dashSpeed = 100, dashTime = 0.3f;
  EffectAnchorType cameraActionAnchorType = EffectAnchorType::HEAD;
  float cameraActionTime = 0;

  // Its shots.
  bool isRangeAttack = false, isRangeAttackAutoAiming = true;
  float rangeAttackAutoAimGuessDistance = 0, rangeAttackAutoAimGuessRandomRadius = 0;
  bool useMainFirePoint = false, useSubFirePoint = false;
  int mainFirePointIndex = -1, subFirePointIndex = -1;
  bool isRangeAttackLandMine = false, isGuidedRangeAttack = false;
  float guidedRangeAttackDelayTime_Min = 0.1f, guidedRangeAttackDelayTime_Max = 0.1f;
  float guidedRangeAttackLaunchTime = 0.1f, guidedRangeAttackGuidePower = 1, guidedRangeAttackMovingSpeed = 30;
  float projectileSpeed = 50, projectileLifeTime = 3, noticeTime = 0;
  bool updateAttackTargetsOnShot = false;
  RangeAttackBaseType rangeAttackBaseType = RangeAttackBaseType::AttackCollider;
  float rangeAttackRandomPositionRadius = 0, rangeAttackHeight = 0, rangeAttackAngleRange = 0;
  bool rangeAttackParabola = false, rangeAttackAvoidBelowShot = false, rangeAttackAngleCheck = true;
  int rangeAttackCycleCount = 1, rangeAttackMultiTargetCount = 0, rangeAttackMultiBodyCount = 0;
  // Times rangeAttackCycleCount, this is how long a volley lasts: 4 cycles of 0.3 s take 1.2 s.
  float rangeAttackCycleTime = 0.3f;
  bool useRaycastRangeAttack = false, rangeAttackPenalty = true;
  float raycastRangeAttackRadius = 0.01f;
  std::string hitSummonTriggerName;
  float ricochetRadius = 0;
  int ricochetCount = 0;
  std::string bulletResourcePath;

  // Its explosion.
  bool isExplosionAttack = false, explosionOnActivate = false, explosionDamageAttenuation = true;
  float explosionRadius = 1, explosionDamageRatio = 1;

  // Without it Attack::Log returns before it formats anything.
  bool useDebugLog = false;

 private:
  // Private so that readers go through validMaxDistance and get the buffs' share.
  float validMaxDistance_ = 0;
};

namespace AttackInfoHelper {
// None where there is no such row.
std::shared_ptr<AttackInfo> Create(const Ref<Character>& owner, int tableIDX);
}  // namespace AttackInfoHelper
