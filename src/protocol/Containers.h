#pragma once
#include "protocol/Changes.h"
#include "protocol/PlayerState.h"

#include <algorithm>
#include <string_view>
#include <vector>

// The server's state, as far as the client holds it, lies in containers: `Database::game::GameTables`, and smaller ones
// for the guild, shops, surveys and storage. A container has values of its own, single records, and lists of records.
// Servers answer with a delta: a container of the same class, in which only changed records are present, each flagged
// with what happened to it.
//
// A held container is kept arranged: no record is missing, none is flagged, lists with a key are in its order. One from
// `CreateContainer` is arranged, and merging keeps it so. One that is kept as it was decoded has to be arranged first.

// A message may leave out an element of a list inside a record. Readers get an empty one, and the others keep their
// places.
void FillGaps(Rpc::Object& record);

// Adds the single records that are missing, and takes out missing rows.
void CompleteContainer(Rpc::Object& container);

// A container without rows; its single records are there, with their defaults.
template <class Container>
std::shared_ptr<Container> CreateContainer() {
  auto container = std::make_shared<Container>();
  CompleteContainer(*container);
  return container;
}

// A snapshot, which shares nothing with the container.
template <class Container>
std::shared_ptr<Container> CopyTables(const Container& container) {
  auto copy = Rpc::DeepCopy(container);
  CompleteContainer(*copy);
  return copy;
}

// Merges a delta into an arranged container of the same class, and shares nothing with it. Single records change in
// place. A row of a list is replaced by a new one: whoever holds the old one looks it up again.
void AffectedTables(Rpc::Object& held, const Rpc::Object& delta);

// Drops rows that are flagged as deleted, resets such single records, sorts the lists and clears all flags.
void ArrangeContainer(Rpc::Object& container);

// Flags every record of the container, but not those inside other records.
void SetDirtyFlag(Rpc::Object& container, InternalBase::eDirtyFlag flag);

// The members that a delta changes, as change events name them.
std::vector<std::string_view> ChangedMembers(const Database::game::GameTables& delta);

// The row of an arranged list with this key, or null.
template <class Row, class Key>
std::shared_ptr<Row> FindRow(const List<std::shared_ptr<Row>>& rows, Key Row::* member, Key key) {
  const auto found =
      std::ranges::lower_bound(rows, key, {}, [member](const auto& row) -> const Key& { return (*row).*member; });
  return found != rows.end() && (**found).*member == key ? *found : nullptr;
}

// Whether two records of one class stand for the same thing. Those of a class without a key always do.
bool IsEqualKey(const Rpc::Object& a, const Rpc::Object& b);

// Gives a record its defaults, but for its key.
void InitWithoutKey(Rpc::Object& record);
