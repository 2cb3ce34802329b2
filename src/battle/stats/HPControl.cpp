/*
 * Holds a character's hit points and sums their maximum from three parts, clamping results that
 * would leave their range.
 */
#include "battle/stats/HPControl.h"

#include "engine/Math.h"

#include <algorithm>
#include <cstdint>
#include <limits>

namespace Tolvane::Status {

static constexpr int kMost = std::numeric_limits<int>::max();

// The 0 keeps the upper bound from falling below the lower when negative bonuses outweigh the
// rest.
void HPControl::SetHP(int hp, int most) { hp_ = Clamp(hp, 0, std::max({MaxHP(), most, 0})); }

int HPControl::MaxHP() const {
  // Sums in 64 bits, as three int parts could overflow.
  const std::int64_t sum = std::int64_t{maxHP_} + ExtraMaxHP + BuffMaxHP;
  return static_cast<int>(Clamp<std::int64_t>(sum, std::numeric_limits<int>::min(), kMost));
}

void HPControl::Init(int maxHP) {
  maxHP_ = defaultMaxHP_ = maxHP;
  hp_ = MaxHP();
}

void HPControl::ResetMaxHP() { ExtraMaxHP = BuffMaxHP = maxHP_ = 0; }

void HPControl::SetMaxHPWithRate(float rate) {
  // A first maximum of 200 at rate 0.25 gives 150; the result is never below 2.
  maxHP_ = std::max(2, ToWhole<int>(static_cast<float>(defaultMaxHP_) * (1 - rate)));
}
void HPControl::SetHPWithRate(float rate) { SetHP(ToWhole<int>(std::max(1.0f, static_cast<float>(MaxHP()) * rate))); }

void HPControl::SetInfiniteHP() { hp_ = maxHP_ = kMost - ExtraMaxHP - BuffMaxHP; }

void HPControl::CloneMaxHP(HPControl& other) const {
  other.maxHP_ = maxHP_;
  other.ExtraMaxHP = ExtraMaxHP;
}

}  // namespace Tolvane::Status
