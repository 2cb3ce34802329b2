/*
 * Writes a skill's description with its numbers for one character and level. GetSkillInfoString
 * works out the powers and buffs, picks those that the description's row flags, and fills them
 * into the text by position. Powers rest on the attack point, which GetAttackPoint takes from the
 * character's status; it is asked for once and handed to both helpers. GetSkillPower and
 * GetBuffinfos give the same numbers without the text.
 */
#include "ui/SkillTexts.h"

#include "base/Numbers.h"
#include "battle/character/CharacterManager.h"
#include "battle/stats/StatusManager.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/AttackInfoTable.h"
#include "tables/BuffTable.h"
#include "tables/CharacterTable.h"
#include "tables/MessageTable.h"

namespace SkillMangementUtility {

using TBL::AttackInfoTable::AttackInfo;

static constexpr Member members[] = MEMBERS(SkillStat, _obj, _skillStatText);
constinit const Type SkillStat::type = StructType<SkillStat>(members);

// A null skill hides the object and leaves its text as it was.
void SkillStat::Show(const SkillInfo* skill, int characterid, int level) const {
  if (skill) SetText(_skillStatText, Function::GetSkillInfoString(*skill, characterid, level));
  SetActive(_obj, skill != nullptr);
}

// A value of the first level, and what each further level adds.
static float AtLevel(float first, float increase, int level) {
  // Levels count from 1: a first value of 2 with an increase of 0.5 is 3 at level 3.
  return first + increase * static_cast<float>(level - 1);
}

static std::vector<float> PowersOf(const SkillInfo& skill, float attackPoint, int level) {
  std::vector<float> powers;
  const auto charge = skill.isChargeSkill ? TBL::SkillInfoTable::ChargeSkill::Find(skill.ChargeSkill_ID) : nullptr;
  // The lists of increases, and those of the charge skill, are read with the same index, so they
  // must be at least as long as Ref_Attack_ID. An attack without a row is left out, and the next
  // one takes its place in the result.
  for (std::size_t i = 0; i < skill.Ref_Attack_ID.size(); ++i) {
    const auto attack = AttackInfo::Find(skill.Ref_Attack_ID[i]);
    if (!attack) continue;
    const float ratio = attack->attackPowerRatio, flat = static_cast<float>(attack->attackPower);
    const float base = attackPoint * ratio + flat;  // so ratio and flat count twice: that is how the game tells it
    // With an attack point of 100, a ratio of 2 and a flat 10, base is 210, and level 1 gives 210
    // * 2 + 10 = 430. Only the outer ratio and flat grow with the level.
    float power = base * AtLevel(ratio, skill.attackPowerRatio_increase[i], level) +
                  AtLevel(flat, skill.attackPower_increase[i], level);
    if (charge) power = power * charge->chargePowerRatio[i] + charge->chargePower[i];
    powers.push_back(power);
  }
  return powers;
}

// The order matters, since the description's flags count along it: the skill's own group first,
// then that of each attack, and within a group buffs before debuffs. A group that is named twice
// is added twice.
static std::vector<SkillListBuffInfo> BuffsOf(const SkillInfo& skill, float attackPoint, int level) {
  std::vector<SkillListBuffInfo> buffs;
  const auto add = [&](const auto& ids) {
    for (const int id : ids) {
      const auto buff = TBL::BuffTable::Buff_Table::Find(id);
      if (!buff) continue;
      // Here the ratio counts once, unlike in PowersOf: an attack point of 100, a ratio of 0.5 and
      // a power of 20 give 70 at level 1.
      buffs.push_back({buff->lifeTime, AtLevel(buff->DeltaValue, buff->DeltaValue_Skill_Lv_Increase, level),
                       attackPoint * AtLevel(buff->powerRatio, buff->powerRatio_Skill_Lv_Increase, level) +
                           AtLevel(buff->power, buff->power_Skill_Lv_Increase, level)});
    }
  };
  const auto addGroup = [&](int id) {
    const auto group = TBL::BuffTable::Buff_Group_Table::Find(id);
    if (group) add(group->buff_ID), add(group->deBuff_ID);
  };
  addGroup(skill.buffGroup_ID);
  for (const int id : skill.Ref_Attack_ID) {
    if (const auto attack = AttackInfo::Find(id)) addGroup(attack->buffGroup_ID);
  }
  return buffs;
}

// Puts a value into its places, which say by a letter how it is written: {0}, {f0} as a percentage, {a0} with decimals.
static void Fill(std::string& text, std::size_t place, float value) {
  constexpr std::pair<std::string_view, std::string_view> forms[] = {{"", "n0"}, {"f", "p1"}, {"a", "f2"}};
  for (const auto& [letter, format] : forms) {
    const std::string mark = fmt::format("{{{}{}}}", letter, place);
    // The first form found is the only one filled, at each spot where it occurs. The search goes
    // on behind the written value, so that is never searched itself.
    std::size_t at = text.find(mark);
    if (at == text.npos) continue;
    const std::string written = Numbers::Format(value, format);
    for (; at != text.npos; at = text.find(mark, at + written.size())) text.replace(at, mark.size(), written);
    return;
  }
}

// 0 for an unknown character, and as long as the player's data isn't there.
int Function::GetAttackPoint(int characterid) {
  constexpr auto kCompanion = static_cast<int>(GameSlice::eCharacterDivisionType::COMPANION);
  const auto row = TBL::CharacterTable::Character::Find(characterid);
  const auto& player = Global::DataManager()->GameDataTable();
  if (!row || !player) return 0;
  const auto status = [&] {
    // For anyone but a companion the id only decides this branch; the status is that of the
    // player's own character.
    if (row->Character_division != kCompanion) return CharacterManager::GetPlayerStatusManager(*player->m_t_character);
    const auto companion = DataExtension::Function::GetCompanionData(*player, characterid);
    // A companion that the player doesn't have still gets a status, made from its id, so its
    // skills can be described too.
    return companion ? CharacterManager::GetCompanionStatusManager(companion)
                     : CharacterManager::GetCompanionStatusManager(characterid, 1, 1);
  }();
  return status ? static_cast<int>(status->Damage().Attack()) : 0;
}

std::vector<float> Function::GetSkillPower(const SkillInfo& tbl_SkillInfo, int characterid, int level) {
  return PowersOf(tbl_SkillInfo, static_cast<float>(GetAttackPoint(characterid)), level);
}

std::vector<SkillListBuffInfo> Function::GetBuffinfos(const SkillInfo& tbl_SkillInfo, int characterid, int skilllevel) {
  return BuffsOf(tbl_SkillInfo, static_cast<float>(GetAttackPoint(characterid)), skilllevel);
}

std::string Function::GetSkillInfoString(const SkillInfo& tbl_SkillInfo, int characterid, int skilllevel) {
  const auto row = TBL::SkillInfoTable::SkillDescription::Find(tbl_SkillInfo.Skill_ID);
  if (!row) return {};
  const float attackPoint = static_cast<float>(GetAttackPoint(characterid));
  const std::vector<float> powers = PowersOf(tbl_SkillInfo, attackPoint, skilllevel);
  const std::vector<SkillListBuffInfo> buffs = BuffsOf(tbl_SkillInfo, attackPoint, skilllevel);

  std::vector<float> values;
  // Takes the values whose flag is 1: flags 1, 0, 1 with powers 430, 50, 70 add 430 and 70. Flags
  // beyond the last value are ignored.
  const auto add = [&values](const auto& flags, const auto& all, auto value) {
    for (std::size_t i = 0; i < std::min(flags.size(), all.size()); ++i) {
      if (flags[i] == 1) values.push_back(std::invoke(value, all[i]));
    }
  };
  // The order of these steps sets the place numbers: cost, powers, lifetimes, buff powers, delta
  // values. With a cost, one power and one lifetime, {1} is the power; without the cost it is {0}.
  if (row->EPCost == 1) {
    const bool isUltra = tbl_SkillInfo.SkillType == static_cast<int>(GameSlice::eSkillType::UltraSkill);
    values.push_back(static_cast<float>(isUltra ? tbl_SkillInfo.SPCost : tbl_SkillInfo.EPCost));
  }
  add(row->AttackPower, powers, std::identity());
  add(row->LifeTime, buffs, &SkillListBuffInfo::_lifetime);
  add(row->BuffPower, buffs, &SkillListBuffInfo::_buffPow);
  add(row->DeltaValue, buffs, &SkillListBuffInfo::_deltaValue);

  const auto described = TBL::MessageTable::SkillText::Find(row->Skill_Desc_ID);
  // Without a text the first ten values are written one after another. A place that gets no value
  // stays in the text as it is.
  std::string text = described ? described->Text : "{0}{1}{2}{3}{4}{5}{6}{7}{8}{9}";
  for (std::size_t i = 0; i < values.size(); ++i) Fill(text, i, values[i]);
  return text + "\n";
}

}  // namespace SkillMangementUtility
