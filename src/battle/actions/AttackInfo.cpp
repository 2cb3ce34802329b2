/*
 * Builds an attack's definition from its main row and the rows that this one names by id. Create
 * makes the object, and ApplyRow finds a part's row, lets the matching Apply copy it and reports
 * whether there was one. Create uses that answer as a flag or to fill in neutral values. Last come
 * the buffs and the preloading of the bullet.
 */
#include "battle/actions/AttackInfo.h"

#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "core/ResourceManager.h"
#include "tables/AttackInfoTable.h"

using namespace TBL::AttackInfoTable;
using Definition = ::AttackInfo;

// Worked out at each call, so a changed buff ratio counts at once: 10 m at a ratio of 1.2 gives
// 12. Without an owner the plain distance counts.
float Definition::validMaxDistance() const {
  return Owner ? validMaxDistance_ * Owner->NewBuffManager->GetRangeAttackDistanceRatio() : validMaxDistance_;
}

namespace {

template <class Row>
typename Row::Handle Find(int id) {
  // An id of 0 or less means that the main row names no such part, so the table isn't asked.
  return id > 0 ? Row::Find(id) : nullptr;
}

// Most columns have the name and the meaning of the field that they fill.
#define TAKE(name) info.name = static_cast<decltype(info.name)>(row.name)

void Apply(Definition& info, const Trigger& row) {
  TAKE(isAttackTrigger), TAKE(endTriggerTime), TAKE(isComboAttack), TAKE(isComboFinalAttack);
  TAKE(comboCancelCheckAttackInfoName), TAKE(comboTriggerName);
  info.Trigger = TriggerData(row.triggerName);
  info.ExtraTrigger = TriggerData(row.extraTriggerName);
  info.EndTrigger = TriggerData(row.endTriggerName);
  // Name and hash come from the same column and have to change together.
  info.ComboTriggerNameHash = TriggerData(row.comboTriggerName).hash;
}

// The row type is spelled out because the using directive makes a bare AttackInfo ambiguous with
// the global struct. That is also why the struct goes by Definition here.
void Apply(Definition& info, const TBL::AttackInfoTable::AttackInfo& row) {
  TAKE(weaponType), TAKE(bareHandAttackColliderKeyName), TAKE(attackPowerRatio), TAKE(attackPowerRatioRandomRatio);
  TAKE(attackPowerRandomRatio), TAKE(targetArmorApplyRatio), TAKE(baseAggro), TAKE(damageAggroRatio);
  TAKE(validMinDistance), TAKE(attackDirAngle), TAKE(noTracing), TAKE(startWithCooltime), TAKE(coolTime);
  TAKE(colliderActiveTime), TAKE(hitType), TAKE(hitAttachTime), TAKE(wallCollsionTriggerName), TAKE(useTrailEffect);
  TAKE(isNeedWeaponMotion), TAKE(explosionOnActivate), TAKE(explosionRadius), TAKE(explosionDamageRatio);
  TAKE(explosionDamageAttenuation), TAKE(useDebugLog);
  info.DamageType = static_cast<Tolvane::Status::DamageType>(row.Attack_Type);
  // A negative power in the row counts as 0, as does a negative groggyPower further down.
  info.AttackPower = std::max(0, row.attackPower);
  // Replaces the struct's defaults of 0.1 and 0.2, so an attack made from a row has no critical
  // values of its own.
  info.criticalAttackPossibility = info.criticalAttackDamageIncreaseRatio = 0;
  info.epRegenRatePerHit = row.EPRegenRatePerHit;
  info.spRegenRatePerHit = row.SPRegenRatePerHit;
  info.SetValidMaxDistance(row.validMaxDistance);
  // A fixed limit that no column sets; it replaces the default of 100.
  info.hitMaxCount = 10;
  // The name alone decides: an empty column switches the wall trigger off.
  info.useWallCollisionTrigger = !row.wallCollsionTriggerName.empty();
  info.WallCollsionTriggerNameHash = TriggerData(row.wallCollsionTriggerName).hash;
  // The radius is the switch. A row with 0 makes no explosion attack, whatever its other explosion
  // columns say.
  info.isExplosionAttack = row.explosionRadius > 0;
  info.hitCeremonyAniID = row.HitCeremonyAniID;
  info.attackJumpSpeed = 0;
}

void Apply(Definition& info, const SimpleHitCheck& row) {
  TAKE(simpleHitCheckDepthRatio), TAKE(simpleHitCheckWidthRatio), TAKE(simpleHitCheckHeightRatio);
  TAKE(simpleHitCheckTimingRatio);
}

void Apply(Definition& info, const HitSFX& row) {
  TAKE(selfHitStiffenTime), TAKE(hitStiffenTime), TAKE(hitShakePower), TAKE(stiffenAniSpeedRatio);
}

void Apply(Definition& info, const RangeAttack& row) {
  TAKE(isRangeAttackAutoAiming), TAKE(rangeAttackAutoAimGuessDistance), TAKE(rangeAttackAutoAimGuessRandomRadius);
  TAKE(useMainFirePoint), TAKE(mainFirePointIndex), TAKE(useSubFirePoint), TAKE(subFirePointIndex);
  TAKE(isRangeAttackLandMine), TAKE(isGuidedRangeAttack), TAKE(guidedRangeAttackDelayTime_Min);
  TAKE(guidedRangeAttackDelayTime_Max), TAKE(guidedRangeAttackLaunchTime), TAKE(guidedRangeAttackGuidePower);
  TAKE(guidedRangeAttackMovingSpeed), TAKE(projectileSpeed), TAKE(projectileLifeTime), TAKE(noticeTime);
  TAKE(updateAttackTargetsOnShot), TAKE(rangeAttackBaseType), TAKE(rangeAttackRandomPositionRadius);
  TAKE(rangeAttackHeight), TAKE(rangeAttackAngleRange), TAKE(rangeAttackParabola), TAKE(rangeAttackAvoidBelowShot);
  TAKE(rangeAttackAngleCheck), TAKE(rangeAttackCycleCount), TAKE(rangeAttackMultiTargetCount);
  TAKE(rangeAttackMultiBodyCount), TAKE(rangeAttackCycleTime), TAKE(useRaycastRangeAttack);
  TAKE(raycastRangeAttackRadius), TAKE(rangeAttackPenalty), TAKE(ricochetRadius), TAKE(ricochetCount);
  TAKE(bulletResourcePath);
  // The column is spelled differently from the field, so TAKE can't copy it.
  info.hitSummonTriggerName = row.HitSummonTriggername;
}

void Apply(Definition& info, const Dash& row) { TAKE(isTargetDash), TAKE(dashSpeed), TAKE(dashTime); }

void Apply(Definition& info, const Groggy& row) {
  TAKE(groggyTime), TAKE(groggyReleaseDamageRatio), TAKE(groggyTrigger), TAKE(groggyLevel);
  info.GroggyPower = std::max(0, row.groggyPower);
}

void Apply(Definition& info, const Reaction& row) {
  TAKE(knockBackPower), TAKE(knockBackUpPower), TAKE(knockBackPowerTime), TAKE(knockBackDamping);
  TAKE(downIdleMinTime), TAKE(downIdleMaxTime), TAKE(knockBackMotionType), TAKE(knockBackDirectionType);
  TAKE(useHitMotion), TAKE(useBossHitMotion);
}
#undef TAKE

// A part of the definition that has a row of its own. Whether there is one.
template <class Row>
bool ApplyRow(Definition& info, int id) {
  const auto row = Find<Row>(id);
  if (row) Apply(info, *row);
  return row != nullptr;
}

}  // namespace

// Only a missing main row gives null. Missing parts still give a usable definition, so a caller
// can't tell from the result which parts were found.
std::shared_ptr<Definition> AttackInfoHelper::Create(const Ref<Character>& owner, int tableIDX) {
  const auto row = TBL::AttackInfoTable::AttackInfo::Find(tableIDX);
  if (!row) return nullptr;
  const auto made = std::make_shared<Definition>();
  Definition& info = *made;
  info.TableIDX = tableIDX;
  info.Owner = owner;
  // The parts fill separate fields, so the order of these calls doesn't matter. A new column that
  // shares a field with another row would change that.
  ApplyRow<Trigger>(info, row->Trigger_ID);
  Apply(info, *row);
  // Having the row is itself the switch for this flag and the two below; no column says it. A
  // RangeAttack_ID that finds no row therefore makes an attack that isn't ranged.
  info.useSimpleHitCheck = ApplyRow<SimpleHitCheck>(info, row->SimpleHitCheck_ID);
  info.isRangeAttack = ApplyRow<RangeAttack>(info, row->RangeAttack_ID);
  info.isDashAttack = ApplyRow<Dash>(info, row->Dash_ID);
  // Without these rows an attack has no such effects.
  if (!ApplyRow<HitSFX>(info, row->HitSFX_ID)) {
    // Copies a default-made row over the struct's own defaults. Without this, values such as the
    // hitStiffenTime of 0.1 s would stay in force.
    Apply(info, HitSFX());
    // For a speed ratio, 1 is the value that changes nothing.
    info.stiffenAniSpeedRatio = 1;
  }
  if (!ApplyRow<Groggy>(info, row->Groggy_ID)) Apply(info, Groggy());
  if (!ApplyRow<Reaction>(info, row->Reaction_ID)) {
    Apply(info, Reaction());
    // The enumeration has no member for 0, so a named direction is set after the default row.
    info.knockBackDirectionType = KnockBackDirectionType::AttackColliderVelocity;
  }
  if (const auto buffs =
          row->buffGroup_ID > 0 ? Tolvane::NewBuff::BuffGroupHelper::Create(row->buffGroup_ID) : nullptr) {
    // The lists are copied first, because the calls below take them from the definition. A group
    // id of 0 or one that yields no group leaves the lists and infos empty.
    info.BuffForAllyList = buffs->AllyBuffList;
    info.BuffForEnemyList = buffs->EnemyBuffList;
    Tolvane::NewBuff::BuffInfoHelper::CreateBuffInfos(owner, info.BuffForAllyList, info.BuffForAllyInfos);
    Tolvane::NewBuff::BuffInfoHelper::CreateBuffInfos(owner, info.BuffForEnemyList, info.BuffForEnemyInfos);
  }
  // Loads the bullet while the definition is made, but only in a running game and for attacks with
  // a multi-body count above 0. Other attacks with a bullet path aren't preloaded here.
  if (Global::IsInGame() && !info.bulletResourcePath.empty() && info.rangeAttackMultiBodyCount > 0) {
    Global::RecycleManager()->Preload(
        Global::ResourceManager()->LoadAsset<SceneObject>(info.bulletResourcePath, false));
  }
  return made;
}
