/*
 * Says for a type of buff, in one row of a table, who may have it, into which buff it merges and
 * what it changes. The manager finds the row through FindBuffKind, asks its refusals before it
 * adds a buff, and has the row make the object. Numbers are reached through small functions, so
 * that Recount can set them to neutral and add up the buffs anew. What a row can't express lies in
 * the class or the hit function that it names.
 */
#include "battle/buffs/BuffKinds.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/buffs/OwnBuffs.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/stats/StatusManager.h"

#include <algorithm>

namespace Tolvane::NewBuff {
namespace {

// Needs a manager with an owner, which AddBuff and Recount check before they use the functions of
// a row.
Status::StatusManager& StatusOf(const BuffManager& manager) { return *manager.Owner()->StatusManager; }

// Numbers.
constexpr BuffNumber attack{0, [](BuffManager& m) -> float& { return StatusOf(m).BuffDamagData().attack; }};
constexpr BuffNumber defence{0, [](BuffManager& m) -> float& { return StatusOf(m).BuffDamagData().physicalDefence; }};
constexpr BuffNumber criticality{0, [](BuffManager& m) -> float& { return StatusOf(m).BuffDamagData().criticality; }};
constexpr BuffNumber moveSpeed{1, [](BuffManager& m) -> float& { return StatusOf(m).MoveSpeed; }};
constexpr BuffNumber attackSpeed{1, [](BuffManager& m) -> float& { return StatusOf(m).AttackSpeed; }};
// From here on the numbers are fields of the manager itself, not of the owner's status. Recount
// still leaves them alone while there is no owner.
constexpr BuffNumber knockBackPower{1, [](BuffManager& m) -> float& { return m.knockBackPower; }};
constexpr BuffNumber knockBackResist{0, [](BuffManager& m) -> float& { return m.knockBackResist; }};
// The sum may fall to 0 or below; GetRangeAttackDistanceRatio then answers 0.1.
constexpr BuffNumber attackDistance{1, [](BuffManager& m) -> float& { return m.rangeAttackDistanceRatio; }};
constexpr BuffNumber rootMotion{1, [](BuffManager& m) -> float& { return m.rootMotionScale; }};
// Recount sets only the numbers in this list back to neutral. One that a row uses but that isn't
// listed would grow with each recount.
constexpr const BuffNumber* numbers[] = {&attack,         &defence,         &criticality,    &moveSpeed, &attackSpeed,
                                         &knockBackPower, &knockBackResist, &attackDistance, &rootMotion};

// Flags.
void Stunned(CharacterBattle& battle, bool on) { battle.SetIsStunState(on); }
// A flag is just on or off and can't tell how many buffs want it, as the counts can. The rows with
// a flag all merge by type, so AddBuff doesn't put a second such buff beside the first.
void Weakened(CharacterBattle& battle, bool on) { battle.SetIsWeakPointState(on); }
void Raging(CharacterBattle& battle, bool on) { battle.IsBerserkState = on; }
void Blinded(CharacterBattle& battle, bool on) { battle.IsBlindState = on; }
void Silenced(CharacterBattle& battle, bool on) { battle.IsSilentState = on; }

// Amounts: the table's value, or that share of a number as the buff finds it.
float AmountOf(const BuffInfo& info, float whole) {
  // With a whole of 200 and a deltaValue of 0.1 the share is 20, before the skill's level is
  // worked in. The sign is turned last, so what the level brings points the same way as the rest.
  const float amount = WithSkillLevel(info, whole * info.deltaValue, info.skill_DeltaValue_Lv_Increase);
  return info.isAddtion ? amount : -amount;
}
// A whole of 1 makes the share deltaValue itself.
float Value(const Buff& buff) { return AmountOf(*buff.Info, 1); }
float OfAttack(const Buff& buff) { return AmountOf(*buff.Info, StatusOf(*buff.manager).Damage().Attack()); }
float OfDefence(const Buff& buff) { return AmountOf(*buff.Info, StatusOf(*buff.manager).Damage().PhysicalDefence()); }
float OfMaxHp(const Buff& buff) { return AmountOf(*buff.Info, static_cast<float>(StatusOf(*buff.manager).MaxHP())); }
// Whoever is fast enough isn't made faster, nor whoever stands nearly still slower.
float OfSpeed(const Buff& buff, float speed) {
  // The limits look at the speed before the buff, not after it: at 1.9 a deltaValue of 0.5 still
  // passes and adds 0.95, which makes 2.85. A refusal here only means an amount of 0; the buff
  // itself is added all the same.
  const bool isRefused = buff.Info->isAddtion ? speed >= 2 : speed < 0.1f;
  return isRefused ? 0 : AmountOf(*buff.Info, speed);
}
// The speed may already contain other buffs. At 1 a deltaValue of 0.5 gives 0.5; the next such
// buff, if it finds 1.5, gets 0.75. Recount adds up these stored amounts and doesn't work them out
// again.
float OfMoveSpeed(const Buff& buff) { return OfSpeed(buff, StatusOf(*buff.manager).MoveSpeed); }
float OfAttackSpeed(const Buff& buff) { return OfSpeed(buff, StatusOf(*buff.manager).AttackSpeed); }

// Refusals.
// The caster's own client rolls the dice, and tells the others of the stun.
bool ResistsStun(const BuffManager& manager, const BuffInfo& info) {
  // Without a caster only the resistance counts. Clients that are told of the stun take it through
  // LocalAddBuff, which asks no refusals.
  return (info.caster && !info.caster->HasAuthority()) || StatusOf(manager).IsResistStun();
}
// The row of TemporaryRevive raises the count behind this, so its carrier can't get a healing buff
// meanwhile.
bool BlocksHeal(const BuffManager& manager, const BuffInfo&) { return manager.IsBlockHeal(); }
bool IsNoRanger(const BuffManager& manager, const BuffInfo&) {
  return manager.Owner()->characterClass != CharacterClass::Range;
}
// Some weak points are only for the player to see.
bool IsForOthersEyes(const BuffManager&, const BuffInfo& info) {
  const IngameManager* battle = Level::IngameManager();
  // With an iParams[0] of 0 the weak point is for everybody. Otherwise the caster has to be the
  // battle's PlayerCharacter, so without a battle or a caster the buff is refused.
  return info.iParams[0] != 0 && !(battle && info.caster && battle->PlayerCharacter == info.caster);
}

using enum BuffType;
using enum MergesWith;

// By type. A buff does what its row says while it is there, and nothing of it stays. `make` names the class of those
// that do more than that.
constexpr BuffKind kinds[] = {
    {.type = AttackPowerVariationRatio, .amount = OfAttack, .number = &attack, .stacks = true},
    {.type = DefensivePowerVariationRatio, .amount = OfDefence, .number = &defence, .stacks = true},
    {.type = MovingSpeedVariationRatio, .amount = OfMoveSpeed, .number = &moveSpeed, .stacks = true},
    {.type = AttackSpeedVariationRatio, .amount = OfAttackSpeed, .number = &attackSpeed, .stacks = true},
    {.type = MaxHpVariation, .amount = Value, .stacks = true, .make = Make<MaxHpBuff>},
    {.type = MaxHpVariationRatio, .amount = OfMaxHp, .stacks = true, .make = Make<MaxHpBuff>},
    {.type = CriticalRatePlus, .amount = Value, .number = &criticality, .stacks = true},
    {.type = CriticalDamageIncreaseRatio},  // no damage record has such a number: it only shows its effects
    {.type = WeakPoint, .isRefused = IsForOthersEyes, .merges = SameType, .flag = Weakened, .changeHit = HitWeakPoint},
    {.type = Stun,
     .refusedTo = RefusedTo::Nobody,
     .isRefused = ResistsStun,
     .merges = SameType,
     .flag = Stunned,
     .make = Make<StunBuff>},
    {.type = Provoke, .amount = ThreatOf, .stacks = true, .make = Make<ProvokeBuff>},
    {.type = AggroVariation, .amount = ThreatOf, .stacks = true, .make = Make<AggroVariationBuff>},
    {.type = Berserk, .merges = SameType, .flag = Raging},
    {.type = ReactionImmune,
     .merges = SameType,
     .counts = {&BuffManager::reactionImmuneCount},
     .actsOn = Refusal::Reaction},
    {.type = DamageImmune, .merges = SameType, .counts = {&BuffManager::damageImmuneCount}, .actsOn = Refusal::Damage},
    {.type = DebuffImmune, .counts = {&BuffManager::debuffImmuneCount}, .actsOn = Refusal::Debuff},
    {.type = Immune, .counts = {&BuffManager::immuneCount}, .actsOn = Refusal::Damage | Refusal::Debuff},
    {.type = DamageAbsorption, .changeHit = AbsorbDamage},
    {.type = DamageReflect, .changeHit = ReflectDamage},
    {.type = KnockBackPower, .amount = Value, .number = &knockBackPower, .stacks = true},
    {.type = MorphCharacter,
     .merges = SameType,
     .amount = OfAttack,
     .number = &attack,
     .counts = {&BuffManager::reactionImmuneCount},
     .make = Make<MorphCharacterBuff>},
    {.type = UseLimitlessSkill, .merges = SameTrigger, .make = Make<UseLimitlessSkillBuff>},
    {.type = ReplaceSkill, .make = Make<ReplaceSkillBuff>},
    {.type = BuffType::Damage, .amount = TickOf, .make = Make<DamageBuff>},
    {.type = Heal, .isRefused = BlocksHeal, .amount = TickOf, .make = Make<HealBuff>},
    {.type = RangeAttackDistanceVariation_Ratio, .amount = Value, .number = &attackDistance, .stacks = true},
    {.type = RootMotionVariation_Ratio, .amount = Value, .number = &rootMotion, .stacks = true},
    {.type = Revive, .refusedTo = RefusedTo::Living, .make = Make<ReviveBuff>},
    {.type = Counter, .merges = SameType, .make = Make<CounterBuff>},
    {.type = TemporaryRevive,
     .refusedTo = RefusedTo::Living,
     .merges = SameType,
     .counts = {&BuffManager::immuneCount, &BuffManager::blockHealCount},
     .make = Make<TemporaryReviveBuff>},
    {.type = Cure, .make = Make<CureBuff>},
    {.type = AddBuff, .make = Make<AddingBuff>},
    {.type = Bloodsucking, .make = Make<BloodsuckingBuff>},
    {.type = Bind, .counts = {&BuffManager::bindCount}},
    {.type = VictimDamage, .changeHit = ChangeTakenDamage},
    {.type = TargetSupport, .merges = SameType, .make = Make<TargetSupportBuff>},
    {.type = KnockBackResist, .amount = Value, .number = &knockBackResist, .stacks = true},
    {.type = Injury, .make = Make<InjuryBuff>},
    {.type = Blind, .merges = SameType, .flag = Blinded},
    {.type = Silent, .merges = SameType, .flag = Silenced},
    {.type = SniperMode,
     .isRefused = IsNoRanger,
     .merges = SameType,
     .changeHit = HitWeakPoint,
     .make = Make<SniperModeBuff>},
    {.type = AttackerDamage, .changeHit = ChangeDealtDamage},
    {.type = AttackerDamageByHp, .changeHit = DamageByHealth},
    {.type = DamageAggroRatio, .merges = SameType, .amount = Value, .make = Make<DamageAggroRatioBuff>},
};

}  // namespace

// Rows have to follow the order of the enum, because FindBuffKind searches by halving; a new row
// in the wrong place stops the build instead of going unfound. Two rows of one type would pass,
// and the search would give the first.
static_assert(std::ranges::is_sorted(kinds, {}, &BuffKind::type));  // in which rows are searched

// The search stops at the first row whose type isn't smaller, so the type is compared once more: a
// type between two rows, or beyond the last, gives null. CanAddBuff and LocalAddBuff turn such
// buffs away. FindOverlap uses the answer unasked, which works because AddBuff calls CanAddBuff
// first.
const BuffKind* FindBuffKind(BuffType type) {
  const auto* found = std::ranges::lower_bound(kinds, type, {}, &BuffKind::type);
  return found != std::end(kinds) && found->type == type ? found : nullptr;
}

// Recount needs the whole list, not just the numbers of running buffs: the number of a buff that
// has just left must return to neutral too.
std::span<const BuffNumber* const> AllBuffNumbers() { return numbers; }

}  // namespace Tolvane::NewBuff
