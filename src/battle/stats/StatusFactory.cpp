/*
 * Looks up table rows for players, companions and monsters and turns them into the starting
 * damage, resistance and hit points of a status manager. Each path finds its row before it writes
 * anything, so a failed lookup leaves the manager as it was. The finished damage record goes in
 * through the manager's Init, and for companions and monsters the elemental part follows
 * separately. Several companion numbers grow linearly with the level, while a monster's come from
 * one row, partly scaled by factors of another.
 */
#include "battle/stats/StatusFactory.h"

#include "battle/stats/ConstValues.h"
#include "engine/Log.h"
#include "engine/Math.h"
#include "tables/CompanionStatInfo.h"
#include "tables/MonsterStatusInfo.h"
#include "tables/MonsterTable.h"
#include "tables/PlayerStatInfoTable.h"

#include <cmath>
#include <fmt/core.h>

namespace Tolvane::Status {

using PlayerRow = TBL::PlayerStatInfoTable::Character;
using CompanionRow = TBL::CompanionStatInfo::Companion_Type_Base_Stat;
using MonsterRow = TBL::MonsterTable::Monster;
using MonsterStatusRow = TBL::MonsterStatusInfo::MonsterStatusInfo;

static float FloatOf(int value) { return static_cast<float>(value); }
// Index 0 is fire, so the elements must start at enum value 2 and follow the order of the tables'
// columns.
static DamageType ElementAt(std::size_t index) { return static_cast<DamageType>(index + 2); }

int StatusFactory::GetPlayerMaxHP(const BaseStatus& baseStatus) {
  return ToWhole<int>(FloatOf(baseStatus.life) * CurrentConstValues().PC_HP);
}

bool StatusFactory::SetPlayerStat(StatusManager& statusManager, int id, int level) {
  // The cast gives null for a manager that is not a player's, and the check below then refuses it
  // before anything changes.
  auto* player = dynamic_cast<PlayerStatusManager*>(&statusManager);
  const auto row =
      PlayerRow::FindIf([&](const PlayerRow& row) { return row.character_id == id && row.Level == level; });
  if (!player || !row) return false;
  const auto type = static_cast<DamageType>(row->Attack_Type);
  if (type != DamageType::Physical && type != DamageType::Magical) {
    LogError(fmt::format("PlayerStatInfoTable {}: Attack_Type {} is neither physical nor magical", row->id,
                         row->Attack_Type));
    return false;
  }

  const BaseStatus base{.strangth = row->Strength,
                        .endurance = row->Endurance,
                        .intelligence = row->Intelligence,
                        .life = row->Life,
                        .will = row->Will,
                        .spirit = row->Spirit};
  Damage damage = type == DamageType::Magical ? Damage::MagicalDamage() : Damage::PhysicalDamage();
  damage.Init(base, CurrentConstValues());
  // Attributes go in before Init, which derives the maximum mana from them and fills it up.
  player->SetBaseStatus(base);
  player->Init(damage, GetPlayerMaxHP(base), {});
  player->SetManaInfo(row->Mana_RegenAmount, row->Mana_RegenTick);
  return true;
}

// Of each element, from fire on: the defence at level 0, and what each level adds.
struct Growth {
  int CompanionRow::* base;
  float CompanionRow::* slope;
};
static constexpr Growth companionDefences[] = {
    {&CompanionRow::Base_Fire_Element_Defence, &CompanionRow::Fire_ElementDefence_Slope},
    {&CompanionRow::Base_Water_Element_Defence, &CompanionRow::Water_ElementDefence_Slope},
    {&CompanionRow::Base_Tree_Element_Defence, &CompanionRow::Tree_ElementDefence_Slope},
    {&CompanionRow::Base_Metal_Element_Defence, &CompanionRow::Metal_ElementDefence_Slope},
    {&CompanionRow::Base_Soil_Element_Defence, &CompanionRow::Soil_ElementDefence_Slope},
};

bool StatusFactory::SetCompanionStat(StatusManager& statusManager, int id, int level, float gradeRate) {
  const auto row = CompanionRow::Find(id);
  if (!row) {
    LogError(fmt::format("Cannot find Companion_Type_Base_Stat character_id {}", id));
    return false;
  }
  // Linear in the level: a base of 100 with slope 2.5 gives 125 at level 10.
  const auto grown = [&](int base, float slope) { return FloatOf(base) + FloatOf(level) * slope; };

  Damage damage;
  // Both defences and the hit points below share Base_Slope.
  damage.base = {.physicalDefence = std::floor(grown(row->Base_PhysicalDefense, row->Base_Slope)),
                 .magicalDefence = std::floor(grown(row->Base_MagicalDefense, row->Base_Slope)),
                 .criticality = row->CriticalAttackPossibility,
                 .criticalResist = FloatOf(row->CriticalResist)};
  damage.SetGradeRate(gradeRate);

  ElementalDamage elemental;
  // This also sets the companion's own element, unless the grown value is 0, since AddAttackData
  // ignores zero.
  elemental.AddAttackData(static_cast<DamageType>(row->Main_Element),
                          grown(row->Main_ElementAttack_Base, row->Main_ElementAttack_Slope));
  for (std::size_t i = 0; i < std::size(companionDefences); ++i) {
    const auto& [base, slope] = companionDefences[i];
    elemental.AddDefence(ElementAt(i), grown((*row).*base, (*row).*slope));
  }
  // The rate is a bonus on top of 1: 0.2 makes the elemental attack 1.2 times as strong.
  elemental.SetGradeRate(gradeRate);

  // These hit points are still without the grade; CompanionStatusManager::MaxHP applies it, and
  // ApplyItemStat fills up to that.
  statusManager.Init(damage, ToWhole<int>(std::floor(grown(row->Base_HP, row->Base_Slope))),
                     {.knockback = FloatOf(row->KnockBackResist), .stun = FloatOf(row->StunResist)});
  statusManager.SetElemantalDamage(std::move(elemental));
  return true;
}

int StatusFactory::SetMonsterStat(StatusManager& statusManager, int monsterID, int statID) {
  const auto status = MonsterStatusRow::Find(statID);
  if (!status) {
    LogError(fmt::format("Cannot find MonsterStatusInfo ID {}", statID));
    LogError(fmt::format("Cannot find MonsterStat MonsterID {}", monsterID));
    return -1;
  }

  std::optional<Damage> damage;
  ElementalDamage elemental;
  // Without a monster row the damage stays empty, so Init marks the character as dealing none. It
  // still gets hit points and resistances, and the status level is returned as usual.
  if (const auto monster = MonsterRow::Find(monsterID)) {
    damage.emplace();
    damage->base = {.attack = FloatOf(status->AttackPower),
                    .physicalDefence = FloatOf(status->PhysicalDefense) * monster->MonsterPhysicalDefense_Fluctuation,
                    .magicalDefence = FloatOf(status->MagicDefense) * monster->MonsterMagicDefense_Fluctuation,
                    .criticality = status->CriticalAttackPossibility,
                    .criticalResist = FloatOf(status->CriticalResist)};
    damage->weapon = {.min = 100, .max = 100};  // its blows don't spread
    elemental.AddAttackData(static_cast<DamageType>(monster->Element), FloatOf(status->ElementAttackPower));
    // Each factor scales the same table defence: 40 with a factor of 1.5 gives 60 against that
    // element.
    for (std::size_t i = 0; i < monster->ElementDefense.size(); ++i) {
      elemental.AddDefence(ElementAt(i), FloatOf(status->ElementDefansePower) * monster->ElementDefense[i]);
    }
  }
  statusManager.Init(damage, status->HP,
                     {.knockback = FloatOf(status->KnockBackResist), .stun = FloatOf(status->StunResist)});
  statusManager.SetElemantalDamage(std::move(elemental));
  return status->Level;
}

}  // namespace Tolvane::Status
