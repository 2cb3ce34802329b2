/*
 * Fills a skill's definition from table rows and answers questions about its charge levels. The
 * skill's own row is the root: its ids lead to the rows for triggers, charging, buffs, summoning,
 * guided projectiles and chains, and a row that is found fills its part of the record. The owner
 * has to be in the record before those parts are read, since the buffs and the summon level depend
 * on it. Charge effects are loaded in a coroutine and gathered in a shared list until they are
 * given back together.
 */
#include "battle/actions/SkillInfo.h"

#include "base/Entries.h"
#include "battle/actions/ActionHelpers.h"
#include "battle/animation/AnimatorHash.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterInfoHelper.h"
#include "core/Global.h"
#include "core/RecycleObject.h"
#include "core/ResourceManager.h"
#include "engine/Math.h"
#include "tables/MessageTable.h"
#include "tables/SkillInfoTable.h"

#include <algorithm>
#include <ranges>

using namespace TBL::SkillInfoTable;
using Definition = ::SkillInfo;
using Tolvane::NewBuff::BuffGroupHelper;
using Tolvane::NewBuff::BuffInfoHelper;

// ---- Charge levels

float ChargeSkillInfo::GetChargeTime(int index) const { return At(chargeTime, index); }
std::shared_ptr<EffectInfo> ChargeSkillInfo::GetChargeEffects(int index) const { return At(chargeEffects, index); }

// Searches from the back, so unused levels at the end are skipped: {1, 2.5, 0} gives 2.5. It takes
// the last positive time, not the largest, and so relies on the times ascending.
float ChargeSkillInfo::GetMaxChargeTime() const {
  for (const float time : chargeTime | std::views::reverse) {
    if (time > 0) return time;
  }
  return 0;
}

float ChargeSkillInfo::OfReachedLevel(const std::vector<float>& values) const {
  float reached = 0;
  for (std::size_t i = 0; i < std::min(chargeTime.size(), values.size()); ++i) {
    if (chargeTime[i] > 0 && chargeTime[i] <= chargedTime) reached = values[i];
  }
  return reached;
}

// Lives apart from the definition and is shared with the running coroutine, so the list is still
// there when a load ends after the definition has gone.
struct Definition::ChargeEffects {
  Task loading;
  std::vector<Ref<SceneObject>> objects;

  // The parameters are taken by value because the coroutine goes on after its caller has returned;
  // references would dangle once the load is awaited.
  static Task Show(std::shared_ptr<ChargeEffects> self, Ref<Character> owner, std::shared_ptr<EffectInfo> info) {
    const Ref<SceneObject> loaded = co_await Load<SceneObject>(info->effectResourcePath, owner);
    // Looked up after the load, as the owner may have gone in the meantime. The target is
    // therefore the one of this moment, not the one from when the level was reached.
    const Ref<Character> target = owner ? owner->TargetCharacter() : nullptr;
    if (!loaded || !target) co_return;
    // An effect based on the target is made by the target and directed at the owner; otherwise the
    // two swap roles.
    const Ref<Character>&maker = info->isTargetBased ? target : owner, &other = info->isTargetBased ? owner : target;
    const Ref<SceneObject> effect = maker->CreateEffectObject(loaded, *info, maker->GetEffectAnchor(*info, false),
                                                              other->GetEffectAnchor(*info, true));
    if (effect) self->objects.push_back(effect);
  }
};

void Definition::CreateChargeEffects(int index) {
  const auto effect = ChargeSkillInfo ? ChargeSkillInfo->GetChargeEffects(index) : nullptr;
  if (!effect || effect->effectResourcePath.empty()) return;
  if (!chargeEffects_) chargeEffects_ = std::make_shared<ChargeEffects>();
  // There is one loading slot for all levels. A new level takes it over from a load that still
  // runs, while effects already in the list stay.
  chargeEffects_->loading.Stop();
  chargeEffects_->loading = Global::StartCoroutine(ChargeEffects::Show(chargeEffects_, Owner, effect));
}

// Loading stops before the list is emptied, so that no late effect is added behind it. The
// exchange leaves an empty list, so a second call gives nothing back twice, and the next charge
// can use the same state again.
void Definition::DestroyChargeEffects() {
  if (!chargeEffects_) return;
  chargeEffects_->loading.Stop();
  for (const Ref<SceneObject>& effect : std::exchange(chargeEffects_->objects, {})) GiveBack(effect);
}

// ---- From the rows

namespace {

// Ids of 0 or less mean that there is no such row, and are not looked up.
template <class Row>
typename Row::Handle Find(int id) {
  return id > 0 ? Row::Find(id) : nullptr;
}

// Most columns have the name and the meaning of the field that they fill.
#define TAKE(name) info.name = static_cast<decltype(info.name)>(row.name)

// Names and hashes are set together, so that the two stay in step; whoever changes a name later
// has to renew its hash as well.
void Apply(Definition& info, const Trigger& row) {
  TAKE(isSkillTrigger), TAKE(triggerName), TAKE(extraTriggerName), TAKE(castingEndTriggerName), TAKE(endTriggerName);
  TAKE(endTriggerTime);
  info.TriggerNameHash = TriggerData(row.triggerName).hash;
  info.ExtraTriggerNameHash = TriggerData(row.extraTriggerName).hash;
  info.CastingEndTriggerNameHash = TriggerData(row.castingEndTriggerName).hash;
  info.EndTriggerNameHash = TriggerData(row.endTriggerName).hash;
}

// The list of attack ids sets the number of entries, and a growth list that is too short counts as
// 0 for the rest. Ids {7, 8} with ratios {0.1} give 0.1 to attack 7 and 0 to attack 8.
void ApplyAttacks(Definition& info, const TBL::SkillInfoTable::SkillInfo& row) {
  const auto at = [](const auto& list, std::size_t i) { return i < list.size() ? list[i] : 0.f; };
  info.attackPowerInfo.clear();
  for (std::size_t i = 0; i < row.Ref_Attack_ID.size(); ++i) {
    info.attackPowerInfo.push_back(
        {row.Ref_Attack_ID[i], at(row.attackPowerRatio_increase, i), at(row.attackPower_increase, i)});
  }
}

void Apply(Definition& info, const TBL::SkillInfoTable::SkillInfo& row) {
  info.skill_Id = row.Skill_ID;
  info.desc = row.Desc;
  info.skillIcon = row.skillIconResourcePath;
  info.learn_CharLevel = row.Learn_CharLevel;
  info.skillType = static_cast<SkillType>(row.SkillType);
  info.skillConditionType = static_cast<ConditionType>(row.Condition_Type);
  info.conditioniParam = row.Condition_Type_Iparam;
  info.isOneTimeSkill = row.IsOneTimeSkill;
  info.aiUseSkillType = static_cast<AI::AIUseSkillType>(row.AIUseSkillType);
  TAKE(isToggleSkill), TAKE(isEnableOnStun), TAKE(isEnableOnFlying), TAKE(isKnockBackImmune), TAKE(activeOnUseSkill);
  TAKE(stopOnReleaseButton), TAKE(stopOnExtraTrigger), TAKE(skillTime), TAKE(dodgeTime), TAKE(castingTime);
  TAKE(blinkType), TAKE(blinkDelayTime), TAKE(validMinDistance), TAKE(validMaxDistance), TAKE(attackDirAngle);
  TAKE(noTracing), TAKE(coolTimeTimingType), TAKE(coolTime), TAKE(lifeTime), TAKE(timeStopTime);
  TAKE(costPayTimingType), TAKE(isChargeSkill), TAKE(isRotatingTarget), TAKE(aimToFocusedTarget);
  TAKE(isNeedWeaponMotion), TAKE(activateAttackOnSkillActivation), TAKE(buffColliderLauncherKeyName);
  TAKE(targetCheckTimingType), TAKE(allyTargetType), TAKE(allyTargetCount), TAKE(enemyTargetType);
  TAKE(enemyTargetCount), TAKE(provokeTime), TAKE(releaseStun), TAKE(hpRegenPctPerEpConvert);
  TAKE(aggroDecreaseRatio), TAKE(skillEndGroggyMinTime), TAKE(skillEndGroggyMaxTime);
  TAKE(skillEndGroggyReleaseDamageHpRatio), TAKE(useDebugLog), TAKE(messageTime), TAKE(messageBlinkCycle);
  info.maxUltraSkillCount = row.MaxUltraSkillCount;
  info.spCost = row.SPCost;
  info.epCost = row.EPCost;
  info.hpCost = row.HPCost;
  // Replaces the defaults of the record, 10 and 22, as these speeds are not taken from the row.
  info.jumpForwardSpeed = info.jumpUpSpeed = 0;
  info.isBuffColliderLaunchSkill = !row.buffColliderLauncherKeyName.empty();
  info.hitCeremonyAniID = row.HitCeremonyAniID;
  info.cameraActionAnchorType = static_cast<EffectAnchorType>(row.CameraActionAnchorType);
  info.cameraActionTime = row.CameraActionTime;
  info.cutsceneMessageSequenceId = row.cutsceneMessageSequenceID;
  if (const auto message = Find<TBL::MessageTable::Message>(row.messageID)) info.message = message->Text;
  ApplyAttacks(info, row);
}

void Apply(Definition& info, const ChargeSkill& row) {
  // A new object rather than a refilled one: chargedTime starts at 0 again, and whoever still
  // holds the former object keeps its levels.
  info.ChargeSkillInfo = std::make_shared<ChargeSkillInfo>();
  info.ChargeSkillInfo->chargeSkill_Id = row.chargeID;
  info.ChargeSkillInfo->chargeTime.assign(row.chargeTime.begin(), row.chargeTime.end());
  info.ChargeSkillInfo->chargePowerRatio.assign(row.chargePowerRatio.begin(), row.chargePowerRatio.end());
  info.ChargeSkillInfo->chargePower.assign(row.chargePower.begin(), row.chargePower.end());
  info.ChargeSkillInfo->chargeEffects = CharacterInfoHelper::MakeEffectInfos(row.chargeEffects);
}

void Apply(Definition& info, const Summon& row) {
  TAKE(summonCharacterId), TAKE(summonOneTimeCount), TAKE(summonMaxCount), TAKE(summonPositionType), TAKE(summonRadius);
  // Relative to the owner's level at the time of filling, and at least 1: level 5 with a delta of
  // -8 would be -3 and becomes 1. A later change of the owner's level has no effect until the
  // record is filled again.
  info.summonCharacterLevel = std::max(1, info.Owner->Level + row.summonCharacterLevelDelta);
}

void Apply(Definition& info, const GuidedProjectile& row) {
  TAKE(guidedProjectileLauncherKeyName), TAKE(guidedProjectileMaxDistance), TAKE(guidedProjectileMaxAngle);
  TAKE(guidedProjectileLaunchCycleCount), TAKE(guidedProjectileLaunchCycleTime), TAKE(guidedProjectileLauncherMaxCount);
  TAKE(guidedProjectileAllyTargetType), TAKE(guidedProjectileAllyTargetCount), TAKE(guidedProjectileEnemyTargetType);
  TAKE(guidedProjectileEnemyTargetCount), TAKE(buffTargetCountForGuidedProjectileLauncherOvercountDestroy);
  // Emptied before the group is looked up, so a skill without a group ends up with no projectile
  // buffs. Ids for allies and enemies then share one list, those for allies first.
  info.guidedProjectileBuffs.clear();
  info.guidedProjectileBuffIds.clear();
  const auto group =
      row.guidedProjectileBuffGroup_ID > 0 ? BuffGroupHelper::Create(row.guidedProjectileBuffGroup_ID) : nullptr;
  if (!group) return;
  for (const auto& ids : {group->AllyBuffList, group->EnemyBuffList}) {
    BuffInfoHelper::CreateBuffInfos(info.Owner, ids, info.guidedProjectileBuffs);
    info.guidedProjectileBuffIds.insert(info.guidedProjectileBuffIds.end(), ids.begin(), ids.end());
  }
}

void Apply(Definition& info, const ChainSkill& row) {
  TAKE(useBodyColliderChain), TAKE(chainLinkMaxCount), TAKE(chainLinkMaxDistance), TAKE(chainLinkDelayTime);
  TAKE(chainSkillEffectDecreaseRatio), TAKE(chainEffectLifeTime), TAKE(useSameTarget);
  info.chainForkCount = std::max(0, static_cast<int>(row.chainForkCount));
  // Passes the single id as a list of one. If no effect comes of it, the field keeps what it had;
  // otherwise it gets its own copy.
  const auto take = [](EffectInfo& effect, int id) {
    const auto made = CharacterInfoHelper::MakeEffectInfos({&id, 1});
    if (!made.empty()) effect = *made[0];
  };
  take(info.chainStartEffectInfo, row.chainStartEffectId);
  take(info.chainCharacterEffectInfo, row.chainCharacterEffectId);
  take(info.chainMonsterEffectInfo, row.chainMonsterEffectId);
}
#undef TAKE

// A part of the definition that has a row of its own. Whether there is one.
template <class Row>
bool ApplyRow(Definition& info, int id) {
  // Without a row the fields stay as they are: defaults in a new record, earlier values in one
  // that is filled again.
  const auto row = Find<Row>(id);
  if (row) Apply(info, *row);
  return row != nullptr;
}

void ApplyBuffs(Definition& info, int groupId) {
  info.buffGroupID = groupId;
  if (groupId <= 0) return;
  info.BuffGroupInfo = BuffGroupHelper::Create(groupId);
  if (!info.BuffGroupInfo) return;
  // Both lists are emptied first, so that filling a record again does not add to the buffs it
  // already has.
  info.buffInfosForAlly.clear();
  info.buffInfosForEnemy.clear();
  BuffInfoHelper::CreateBuffInfos(info.Owner, info.BuffGroupInfo->AllyBuffList, info.buffInfosForAlly);
  BuffInfoHelper::CreateBuffInfos(info.Owner, info.BuffGroupInfo->EnemyBuffList, info.buffInfosForEnemy);
}

}  // namespace

// Needs TableIDX to be set already. Without an owner or a row it returns before it has changed
// anything.
void SkillInfoHelper::ApplySkillInfo(const Ref<Character>& owner, Definition& info) {
  const auto row = TBL::SkillInfoTable::SkillInfo::Find(info.TableIDX);
  if (!owner || !row) return;
  // Has to come before the parts below: the summon level reads the owner's level, and the buffs
  // are made for this owner.
  info.Owner = owner;
  ApplyRow<Trigger>(info, row->Trigger_ID);
  Apply(info, *row);
  if (row->isChargeSkill) ApplyRow<ChargeSkill>(info, row->ChargeSkill_ID);
  ApplyBuffs(info, row->buffGroup_ID);
  // These flags tell whether the row was really found, so an id that leads nowhere does not turn
  // the skill into a summoning one.
  info.isSummonSkill = ApplyRow<Summon>(info, row->Summon_ID);
  info.isGuidedProjectileSkill = ApplyRow<GuidedProjectile>(info, row->GuidedProjectile_ID);
  info.isChainSkill = ApplyRow<ChainSkill>(info, row->ChainSkill_ID);
}

// Null for an unknown index. With a known index but no owner, the result is a record that holds
// its index and otherwise defaults.
std::shared_ptr<Definition> SkillInfoHelper::Create(const Ref<Character>& owner, int tableIDX) {
  if (!TBL::SkillInfoTable::SkillInfo::Find(tableIDX)) return nullptr;
  const auto info = std::make_shared<Definition>();
  info->TableIDX = tableIDX;
  ApplySkillInfo(owner, *info);
  return info;
}
