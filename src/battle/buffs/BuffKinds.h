#pragma once
#include "battle/buffs/Buff.h"

namespace Tolvane::NewBuff {

// A number of the carrier that is changed by all buffs together: `neutral`, and what each of them adds.
struct BuffNumber {
  float neutral;
  float& (*of)(BuffManager& manager);
};

// A state of the carrier's battle module.
using BuffFlag = void (*)(CharacterBattle& battle, bool on);

// Who can't have the buff: who is dead; who lives; nobody.
enum class RefusedTo : std::uint8_t { Dead, Living, Nobody };
// What the carrier may refuse, and its buff then has acted.
enum class Refusal : std::uint8_t { None = 0, Damage = 1, Debuff = 2, Reaction = 4 };
constexpr Refusal operator|(Refusal a, Refusal b) { return Refusal(std::uint8_t(a) | std::uint8_t(b)); }
constexpr bool operator&(Refusal a, Refusal b) { return std::uint8_t(a) & std::uint8_t(b); }
// Into which running buff one of another record is merged.
enum class MergesWith : std::uint8_t { None, SameType, SameTrigger };

template <class T>
std::unique_ptr<Buff> Make() {
  return std::make_unique<T>();
}

struct BuffKind {
  BuffType type;

  RefusedTo refusedTo = RefusedTo::Dead;
  bool (*isRefused)(const BuffManager& manager, const BuffInfo& info) = nullptr;
  MergesWith merges = MergesWith::None;

  // What it changes while it runs. Its amount is found at its start; with `stacks` it grows with each merged buff.
  float (*amount)(const Buff& buff) = nullptr;
  const BuffNumber* number = nullptr;
  bool stacks = false;
  BuffFlag flag = nullptr;
  int BuffManager::* counts[2] = {};

  // When it has acted, and how it changes the damage of a hit that its carrier deals or takes.
  Refusal actsOn = Refusal::None;
  float (*changeHit)(Buff& buff, float damage, const Hit& hit) = nullptr;

  std::unique_ptr<Buff> (*make)() = &Make<Buff>;
};

// None for a type that doesn't exist.
const BuffKind* FindBuffKind(BuffType type);
std::span<const BuffNumber* const> AllBuffNumbers();

}  // namespace Tolvane::NewBuff
