#pragma once
#include "tables/TableRow.h"

#include <algorithm>
#include <span>

// The rows that have a value in a column other than the key, by ascending key:
//   for (const auto* row : TableIndex<&TBL::ItemTable::ItemEnchant::Item_ID>::Find(itemId)) ...
// They are sorted at the first question after each reading of the table, and good until the next reading.
template <auto column>
struct TableIndex;
template <class Row, class Value, Value Row::* column>
struct TableIndex<column> {
  static std::span<const Row* const> Find(Value value) {
    static std::shared_ptr<const void> memory;
    static std::vector<const Row*> sorted;
    const auto valueOf = [](const Row* row) -> const Value& { return row->*column; };
    if (memory != Row::data.memory) {
      memory = Row::data.memory;
      sorted.clear();
      for (const Row& row : Row::Rows()) sorted.push_back(&row);
      std::ranges::stable_sort(sorted, {}, valueOf);
    }
    return std::ranges::equal_range(sorted, value, {}, valueOf);
  }
};
