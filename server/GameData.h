#pragma once
#include "base/Bytes.h"
#include "tables/TableRow.h"

#include <fmt/format.h>
#include <map>
#include <ranges>

// What the server knows of the game: the rows of its tables. They are its own, since a client in the same process reads
// the tables anew whenever it likes.
class GameData {
 public:
  // From the tables' texts (content/tables). Throws with the name of a file that can't be used.
  explicit GameData(const std::string& folder);

  // Null where there is no such row.
  template <class Row>
  const Row* Find(std::int64_t key) const {
    return static_cast<const Row*>(tables_.at(&Row::data).Find(key));
  }
  // For a row that the player's state names. Throws DataError where the tables have lost it.
  template <class Row>
  const Row& Get(std::int64_t key) const {
    const Row* const row = Find<Row>(key);
    if (!row) throw DataError(fmt::format("The game's tables have no {} {}.", TypeFor<Row>::type.name, key));
    return *row;
  }
  int Weight(std::string_view tag) const;  // a tuning value, without its fraction; 0 where there is none
  // By ascending key.
  template <class Row>
  auto All() const {
    return std::views::transform(tables_.at(&Row::data).rows,
                                 [](const void* row) -> const Row& { return *static_cast<const Row*>(row); });
  }

 private:
  std::map<const TableData*, TableData> tables_;  // by the place of the client's
};
