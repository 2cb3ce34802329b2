#pragma once
#include "base/DateTime.h"
#include "base/List.h"
#include "base/Random.h"
#include "protocol/ResultCodes.h"

// Looking up and changing the rows of a player's state.

// What a server answers to what its rules don't allow.
struct Refusal {
  GameSlice::eErrorCode code;
};

template <class Row>
using RowList = List<std::shared_ptr<Row>>;

// Null where there is none.
template <class Row, class Key>
Row* Find(const RowList<Row>& rows, Key Row::* key, std::type_identity_t<Key> value) {
  const auto found = std::ranges::find_if(rows, [&](const auto& row) { return (*row).*key == value; });
  return found == rows.end() ? nullptr : found->get();
}

// Refuses where there is none. Screens show nothing for FAILURE, so name a code that MessageTable has a text for.
template <class Row, class Key>
Row& Get(const RowList<Row>& rows, Key Row::* key, std::type_identity_t<Key> value, GameSlice::eErrorCode missing) {
  Row* const row = Find(rows, key, value);
  if (!row) throw Refusal{missing};
  return *row;
}

template <class Row, class Key>
Row& Add(RowList<Row>& rows, Key Row::* key, std::type_identity_t<Key> value) {
  Row& row = *rows.Items().emplace_back(std::make_shared<Row>());
  row.*key = value;
  return row;
}

template <class Row, class Key>
Row& FindOrAdd(RowList<Row>& rows, Key Row::* key, std::type_identity_t<Key> value) {
  Row* const row = Find(rows, key, value);
  return row ? *row : Add(rows, key, value);
}

template <class Row, class Key>
void Remove(RowList<Row>& rows, Key Row::* key, std::type_identity_t<Key> value) {
  std::erase_if(rows.Items(), [&](const auto& row) { return (*row).*key == value; });
}

// One that no row has.
template <class Row, class Key>
Key NextKey(const RowList<Row>& rows, Key Row::* key) {
  Key last = 0;
  for (const auto& row : rows) last = std::max(last, (*row).*key);
  return last + 1;
}

// One of them, the more often the higher its ratio; null where none can be drawn.
template <class Row>
const Row* Draw(Random& random, const std::vector<const Row*>& rows, std::int32_t Row::* ratio) {
  std::int32_t all = 0;
  for (const Row* row : rows) all += row->*ratio;
  std::int32_t drawn = random.Between(0, all);
  for (const Row* row : rows) {
    drawn -= row->*ratio;
    if (drawn < 0) return row;
  }
  return nullptr;
}

// For a loop whose body may change the list.
template <class Row>
std::vector<std::shared_ptr<Row>> Copy(const RowList<Row>& rows) {
  return {rows.begin(), rows.end()};
}
