/*
 * Fills the combat constants from table rows, by lists that pair a field with a row id. Init loads
 * the common list and then the values against monsters; the two factor methods overwrite the same
 * four fields, so the last call decides which fight the formulas are set for.
 */
#include "battle/stats/ConstValues.h"

#include "core/GameManager.h"
#include "core/Global.h"
#include "tables/GlobalWeightTable.h"

#include <fmt/core.h>
#include <span>
#include <stdexcept>

namespace Tolvane::Status {
namespace {

// A member pointer, so one loop can fill any field of any ConstValues.
struct Source {
  float ConstValues::* value;
  int id;
};

// A constant without an entry in these lists would silently keep its default from the struct.
constexpr Source always[] = {
    {&ConstValues::PC_HP, 10026},
    {&ConstValues::PHYSICAL_ATTACK, 10022},
    {&ConstValues::PHYSICAL_DEFENCE, 10023},
    {&ConstValues::MAGICAL_ATTACK, 10024},
    {&ConstValues::MAGICAL_DEFENCE, 10025},
    {&ConstValues::MANA_MAX_VALUE, 10027},
    {&ConstValues::CRI_REDUCTION_EXP, 10034},
    {&ConstValues::CRI_FACTOR, 10035},
    {&ConstValues::CRI_TRANSFACTOR, 10036},
    {&ConstValues::CRI_ATTACK_DAMAGE_INCREASE_RATIO, 10037},
    {&ConstValues::EL_PENALTY, 10038},
    {&ConstValues::EL_ADVANTAGE, 10039},
    {&ConstValues::RANGE, 10004},
    {&ConstValues::BP_ATTACK_POWER_FACTOR, 9001},
    {&ConstValues::BP_DEFENCE_FACTOR, 9002},
    {&ConstValues::BP_HP_FACTOR, 9003},
    {&ConstValues::BP_MANA_FACTOR, 9004},
    {&ConstValues::BP_CRITICAL_FACTOR, 9005},
    {&ConstValues::BP_RESIST_FACTOR, 9006},
    {&ConstValues::BP_SKILL_FACTOR, 9007},
    {&ConstValues::BP_USKILL_FACTOR, 9008},
};
constexpr Source againstMonsters[] = {
    {&ConstValues::ATTACK_REDUCTION_EXP, 10030},
    {&ConstValues::ATTACK_FACTOR, 10031},
    {&ConstValues::ELEMENTAL_REDUCTION_EXP, 10032},
    {&ConstValues::ELEMENTAL_FACTOR, 10033},
};
// Must name the same fields as againstMonsters, or one would keep its value from the battle
// before.
constexpr Source againstPlayers[] = {
    {&ConstValues::ATTACK_REDUCTION_EXP, 10040},
    {&ConstValues::ATTACK_FACTOR, 10041},
    {&ConstValues::ELEMENTAL_REDUCTION_EXP, 10042},
    {&ConstValues::ELEMENTAL_FACTOR, 10043},
};

void Load(ConstValues& constants, std::span<const Source> sources) {
  for (const auto& [value, id] : sources) {
    const auto row = TBL::GlobalWeightTable::GlobalWeightTable::Find(id);
    // Rows before the missing one are already written when this throws, so the constants are then
    // partly new.
    if (!row) throw std::runtime_error(fmt::format("GlobalWeightTable has no row {}, which combat needs", id));
    constants.*value = row->value;
  }
}

}  // namespace

void ConstValues::Init() {
  Load(*this, always);
  // Leaves the monster values in place, so a battle against players needs InitFactorDataForPVP
  // after it.
  InitFactorData();
}
void ConstValues::InitFactorData() { Load(*this, againstMonsters); }
void ConstValues::InitFactorDataForPVP() { Load(*this, againstPlayers); }

// The game manager must already hold its ConstValues. The reference is to the shared object, so a
// change reaches everyone who reads it.
ConstValues& CurrentConstValues() { return *Global::GameManager()->GetData<ConstValues>(); }

}  // namespace Tolvane::Status
