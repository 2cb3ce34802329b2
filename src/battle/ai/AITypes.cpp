/*
 * Gives the values of two AI enums their names, so that FindEnumerator can turn text into them.
 * The match is exact: "Red" finds a colour, "red" finds none.
 */
#include "battle/ai/AITypes.h"

static constexpr Enumerator threatTypes[] = {{"All", 0}, {"Damage", 1}, {"Heal", 2}, {"Skill", 3}};
constinit const Type TypeFor<AI::AIThreatType>::type = EnumType<AI::AIThreatType>(threatTypes);

static constexpr Enumerator timeColors[] = {{"None", 0},   {"Default", 1}, {"Red", 2},   {"Orange", 3},
                                            {"Yellow", 4}, {"Green", 5},   {"Cyan", 6},  {"Purple", 7},
                                            {"Grey", 8},   {"Black", 9},   {"White", 10}};
constinit const Type TypeFor<AI::BattleTimeColor>::type = EnumType<AI::BattleTimeColor>(timeColors);
