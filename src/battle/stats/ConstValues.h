#pragma once

namespace Tolvane::Status {

// The constants of the combat formulas. The data tables have them, under fixed ids; some differ by whom one fights.
struct ConstValues {
  float PC_HP = 1, MANA_MAX_VALUE = 1;  // of one point of life, of spirit
  float PHYSICAL_ATTACK = 1, PHYSICAL_DEFENCE = 1, MAGICAL_ATTACK = 1, MAGICAL_DEFENCE = 1;
  float ATTACK_REDUCTION_EXP = 1, ATTACK_FACTOR = 1;
  float CRI_REDUCTION_EXP = 1, CRI_FACTOR = 1, CRI_TRANSFACTOR = 1, CRI_ATTACK_DAMAGE_INCREASE_RATIO = 1;
  float ELEMENTAL_REDUCTION_EXP = 0.5f, ELEMENTAL_FACTOR = 0.04f;
  float EL_PENALTY = 1, EL_ADVANTAGE = 1;
  float RANGE = 1;  // no formula uses it
  // What one point of combat power costs.
  float BP_ATTACK_POWER_FACTOR = 5, BP_DEFENCE_FACTOR = 2, BP_HP_FACTOR = 15, BP_MANA_FACTOR = 12,
        BP_CRITICAL_FACTOR = 1, BP_RESIST_FACTOR = 1, BP_SKILL_FACTOR = 1, BP_USKILL_FACTOR = 0.5f;

  // Whenever the data tables have been read. A missing row throws, naming its id.
  void Init();
  // At the start of every battle: against monsters, or against players.
  void InitFactorData();
  void InitFactorDataForPVP();
};

// Those that all characters share.
ConstValues& CurrentConstValues();

}  // namespace Tolvane::Status
