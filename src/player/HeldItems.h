#pragma once
#include "tables/KnownRows.h"

#include <cstdint>
#include <unordered_map>

// Gold and cash are items too, which the player's own record counts.
enum MoneyItem { kGold = kGoldItem, kCash = kCashItem };

// How many the player who is signed in has of each item, over all stacks: counted once for many questions.
class HeldItems {
 public:
  HeldItems();

  std::int64_t operator[](int itemId) const;
  bool CanPay(int itemId, std::int64_t cost) const { return (*this)[itemId] >= cost; }
  // All items of this type: any gem, or any material for skills.
  std::int64_t CountOfType(int itemType) const;
  bool HasType(int itemType) const { return CountOfType(itemType) > 0; }

 private:
  std::unordered_map<int, std::int64_t> counts_;
};
