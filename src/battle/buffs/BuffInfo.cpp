/*
 * Turns rows of the buff tables into the records that running buffs work from. Create finds a row,
 * makes a new record for its owner and has ApplyBuffInfo copy the row into it, with trigger names
 * turned into hashes and message ids into texts. The caster and the skill stay empty here, so
 * whoever gives the buff has to fill them in. Groups only sort ids into two lists and make no
 * records.
 */
#include "battle/buffs/BuffInfo.h"

#include "battle/character/CharacterInfoHelper.h"
#include "engine/animation/AnimationClip.h"
#include "tables/BuffTable.h"
#include "tables/MessageTable.h"

namespace Tolvane::NewBuff {

using TBL::BuffTable::Buff_Table;

// An empty cell and the text "0" both give 0, a hash that FindOverlap doesn't accept as a common
// trigger.
static std::int32_t TriggerHash(const std::string& name) { return name.empty() || name == "0" ? 0 : NameHash(name); }

// An id of 0 or less isn't looked up, and one without a row gives an empty text too, so a missing
// message doesn't keep the buff from being made.
static std::string MessageText(int id) {
  const auto row = id > 0 ? TBL::MessageTable::Message::Find(id) : nullptr;
  return row ? row->Text : std::string();
}

static void ApplyBuffInfo(const Buff_Table& row, BuffInfo& info) {
  info.buffID = row.Buff_ID;
  info.buffName = row.buffName;
  info.buffIcon = row.buffIconResourcePath;
  info.buffType = static_cast<BuffType>(row.BuffType);
  info.isDebuff = row.isDebuff;
  info.lifeTime = row.lifeTime;
  info.maxStackCount = row.maxStackCount;
  info.maxInvokeCount = row.maxInvokeCount;
  info.tickCycleTime = row.tickCycleTime;
  info.powerRatio = row.powerRatio;
  info.power = row.power;
  info.deltaValue = row.DeltaValue;
  info.skill_PowerRatio_Lv_Increase = row.powerRatio_Skill_Lv_Increase;
  info.skill_Power_Lv_Increase = row.power_Skill_Lv_Increase;
  info.skill_DeltaValue_Lv_Increase = row.DeltaValue_Skill_Lv_Increase;
  info.isAddtion = row.isAddtion;
  info.fParams = {row.fParam01, row.fParam02, row.fParam03, row.fParam04};
  info.iParams = {row.iParam01, row.iParam02, row.iParam03, row.iParam04};
  info.applyCharType = static_cast<BuffApplyCharType>(row.applyCharType);
  info.applyCharStatus = static_cast<BuffApplyCharStatus>(row.applyCharStatus);
  info.applyAttackType = static_cast<BuffApplyAttackType>(row.applyAttackType);
  info.CustomMotionTriggerHash = TriggerHash(row.MotionTrigger);
  info.EndTriggerOnDestroyHash = TriggerHash(row.endTriggerOnDestroy);
  info.deactiveSkillOnDestroy = row.deactiveSkillOnDestroy;
  info.buffStartEffects = CharacterInfoHelper::MakeEffectInfos(row.buffStartEffects);
  info.buffSustainEffects = CharacterInfoHelper::MakeEffectInfos(row.buffSustainEffects);
  info.buffBreakEffects = CharacterInfoHelper::MakeEffectInfos(row.buffBreakEffects);
  info.buffAniEventEffects = CharacterInfoHelper::MakeEffectInfos(row.buffAniEventEffects);
  info.buffCycleEffects = CharacterInfoHelper::MakeEffectInfos(row.buffCycleActionEffects);
  info.buffHitEffects = CharacterInfoHelper::MakeEffectInfos(row.buffHitEffects);
  info.startMessage = MessageText(row.startMessageID);
  info.runMessage = MessageText(row.runMessageID);
  info.startMessageTime = row.startMessageTime;
  info.runMessageTime = row.runMessageTime;
  info.startText = MessageText(row.startTextID);
  info.runText = MessageText(row.runTextID);
}

// Two calls with the same id make two records. Running buffs are matched by record first, so a
// buff that is to be prolonged whatever its type has to be given again with the same record.
std::shared_ptr<BuffInfo> BuffInfoHelper::Create(const Ref<Character>& owner, int tableIDX) {
  const auto row = Buff_Table::Find(tableIDX);
  if (!row) return nullptr;
  auto info = std::make_shared<BuffInfo>();
  info->Owner = owner;
  ApplyBuffInfo(*row, *info);
  return info;
}

void BuffInfoHelper::CreateBuffInfos(const Ref<Character>& owner, const std::vector<int>& tableIDXs,
                                     BuffInfos& buffInfos) {
  for (const int id : tableIDXs) {
    // Ids without a row are skipped, and the rest go behind what the list already holds, so places
    // in the two lists needn't match.
    if (auto info = Create(owner, id)) buffInfos.push_back(std::move(info));
  }
}

std::shared_ptr<BuffGroupInfo> BuffGroupHelper::Create(int tableIDX) {
  const auto row = TBL::BuffTable::Buff_Group_Table::Find(tableIDX);
  if (!row) return nullptr;
  auto group = std::make_shared<BuffGroupInfo>();
  group->TableIDX = tableIDX;
  // Cells of 0 or less are unused: 12, 0, 7 leave 12 and 7, in that order.
  const auto isBuff = [](int id) { return id > 0; };
  std::ranges::copy_if(row->buff_ID, std::back_inserter(group->AllyBuffList), isBuff);
  std::ranges::copy_if(row->deBuff_ID, std::back_inserter(group->EnemyBuffList), isBuff);
  return group;
}

}  // namespace Tolvane::NewBuff
