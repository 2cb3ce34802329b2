#pragma once
#include "base/DateTime.h"
#include "base/Members.h"

#include <array>
#include <cstdint>
#include <memory>
#include <ranges>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

struct TableFile;

// The rows of one table as the last reading left them.
struct TableData {
  std::shared_ptr<const void> memory;  // of the rows; whoever holds a row keeps it
  std::vector<const void*> rows;       // by ascending key
  std::vector<std::int64_t> keys;      // the same order; none where keys are texts

  const void* Find(std::int64_t key) const;
  const void* Find(std::string_view key) const;
};

// Base of all rows. Rows never change: reading the table again makes new ones, and one that is held stays as it was.
// A missing key is an ordinary answer, and a table that wasn't read has no rows.
template <class Row, class KeyType>
struct TableRow {
  using Key = KeyType;
  using Handle = std::shared_ptr<const Row>;

  static Handle Find(std::conditional_t<std::is_integral_v<Key>, std::int64_t, std::string_view> key) {
    return Hold(data.Find(key));
  }

  // The first row by ascending key that the test accepts.
  template <class Test>
  static Handle FindIf(const Test& test) {
    for (const void* row : data.rows) {
      if (test(*static_cast<const Row*>(row))) return Hold(row);
    }
    return nullptr;
  }

  // By ascending key.
  static std::vector<Handle> All() {
    std::vector<Handle> all;
    all.reserve(data.rows.size());
    for (const void* row : data.rows) all.push_back(Hold(row));
    return all;
  }

  // The same for a walk that ends before the table is read again.
  static auto Rows() {
    return data.rows |
           std::views::transform([](const void* row) -> const Row& { return *static_cast<const Row*>(row); });
  }

  static std::size_t Count() { return data.rows.size(); }

  static inline TableData data;

 private:
  static Handle Hold(const void* row) { return row ? Handle(data.memory, static_cast<const Row*>(row)) : nullptr; }
};
