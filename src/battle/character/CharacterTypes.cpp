/*
 * Binds each enum to a table of names and numbers, which must be changed together with the enum,
 * since nothing here derives one from the other.
 */
#include "battle/character/CharacterTypes.h"

// Count is left out, as it is a bound and not a team.
static constexpr Enumerator teams[] = {{"BlueTeam", 0}, {"RedTeam", 1}};
constinit const Type TypeFor<CharacterTeam>::type = EnumType<CharacterTeam>(teams);

static constexpr Enumerator classes[] = {{"Monster", 0}, {"Tanker", 1}, {"Melee", 2}, {"Range", 3}, {"Supporter", 4}};
constinit const Type TypeFor<CharacterClass>::type = EnumType<CharacterClass>(classes);

static constexpr Enumerator monsters[] = {{"Bit", 1}, {"Sub", 2}, {"Boss", 3}, {"Raid", 4}};
constinit const Type TypeFor<MonsterType>::type = EnumType<MonsterType>(monsters);

static constexpr Enumerator scales[] = {{"Default", 0}, {"BigMonster", 1}, {"SmallMonster", 2}};
constinit const Type TypeFor<HitEffectScale>::type = EnumType<HitEffectScale>(scales);
