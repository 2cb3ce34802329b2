/*
 * Builds the runtime description of the anchor enum from a table of names and numbers.
 */
#include "battle/appearance/EffectInfo.h"

// The compiler doesn't compare these numbers with those of the enum, so an anchor added or
// renumbered there must change here too. They have gaps, such as from 7 to 21, so they can't serve
// as indices.
static constexpr Enumerator anchors[] = {{"ROOT", 0},
                                         {"HEAD", 1},
                                         {"LEFT_HAND", 2},
                                         {"RIGHT_HAND", 3},
                                         {"LEFT_FOOT", 4},
                                         {"RIGHT_FOOT", 5},
                                         {"ROOT_BONE", 6},
                                         {"CHEST", 7},
                                         {"LEFT_HAND_WEAPON", 21},
                                         {"RIGHT_HAND_WEAPON", 22},
                                         {"LEFT_HAND_SHIELD", 23},
                                         {"RIGHT_HAND_SHIELD", 24},
                                         {"WEAK_BODY_COLLIDERS", 31},
                                         {"VERTICAL_UPWARD_FROM_COUNTER_ANCHOR", 41},
                                         {"VERTICAL_GROUND", 42}};
// constinit makes this ready before any static initialiser runs, whatever their order.
constinit const Type TypeFor<EffectAnchorType>::type = EnumType<EffectAnchorType>(anchors);
