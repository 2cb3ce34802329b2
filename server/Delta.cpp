/*
 * Builds the difference between two states of a player's tables by walking the members that their
 * type describes. ChangesBetween compares lists row by row through ChangedRows and single records
 * as a whole, and copies other values whether or not they differ. Rows and records go into the
 * result as deep copies marked by Flagged, so neither state is touched.
 */
#include "server/Delta.h"

#include "protocol/Containers.h"

using InternalBase::eDirtyFlag;

namespace {

using Records = std::vector<std::shared_ptr<Rpc::Object>>;

const Rpc::Object* RecordAt(const Type& reference, const void* place) {
  return static_cast<const Rpc::Object*>(reference.instance->get(place));
}
void SetRecord(const Type& reference, void* place, const std::shared_ptr<Rpc::Object>& record) {
  static_cast<const Rpc::ReferenceType&>(*reference.instance).set(place, record);
}

// The pointers belong to the list and hold only as long as it does.
std::vector<const Rpc::Object*> RowsOf(const Type& list, const void* rows) {
  std::vector<const Rpc::Object*> records;
  for (std::size_t i = 0; i < list.list->count(rows); ++i) {
    records.push_back(RecordAt(*list.element, list.list->element(const_cast<void*>(rows), i)));
  }
  return records;
}

// Whether both hold the same, down to the records inside.
bool IsSame(const Type& type, const void* a, const void* b) {
  const auto isSame = [&](const Member& member) { return IsSame(*member.type, member.In(a), member.In(b)); };
  if (type.kind == Kind::Instance) {
    const Rpc::Object* const x = RecordAt(type, a);
    const Rpc::Object* const y = RecordAt(type, b);
    // Two missing records are the same, and one missing record differs from any that is there.
    return x && y ? IsSame(x->Class().type, x, y) : x == y;
  }
  if (type.kind == Kind::Struct) return std::ranges::all_of(type.members, isSame);
  if (type.kind != Kind::List) return AreEqual(type, a, b);
  const std::size_t count = type.list->count(a);
  // Equal counts keep the index valid for both lists, which are then compared place by place.
  if (type.list->count(b) != count) return false;
  for (std::size_t i = 0; i < count; ++i) {
    if (!IsSame(*type.element, type.list->element(const_cast<void*>(a), i),
                type.list->element(const_cast<void*>(b), i))) {
      return false;
    }
  }
  return true;
}

std::shared_ptr<Rpc::Object> Flagged(const Rpc::Object& record, eDirtyFlag flag) {
  const std::shared_ptr<Rpc::Object> copy = Rpc::DeepCopy(record);
  // A record whose type has no such member is copied without a mark.
  if (const Member* member = FindMember(record.Class().type, "eflag")) {
    *static_cast<eDirtyFlag*>(member->In(copy.get())) = flag;
  }
  return copy;
}

// Rows are in the order of their keys in both lists.
Records ChangedRows(const std::vector<const Rpc::Object*>& before, const std::vector<const Rpc::Object*>& after) {
  // Walks both lists once, with `old` at the first earlier row not yet dealt with. From keys 1, 2,
  // 3 to 1, 3, 4: row 1 is unchanged and adds nothing, row 3 is found behind 2, which is therefore
  // deleted, and row 4 is new. The result is 2 as DELETE and 4 as CHANGE.
  Records changes;
  auto old = before.begin();
  const auto remove = [&](auto end) {
    for (; old != end; ++old) changes.push_back(Flagged(**old, eDirtyFlag::DELETE));
  };
  for (const Rpc::Object* row : after) {
    const auto found = std::find_if(old, before.end(), [row](const auto* other) { return IsEqualKey(*other, *row); });
    if (found == before.end()) {
      changes.push_back(Flagged(*row, eDirtyFlag::CHANGE));
      // `old` stays where it is, because the rows from there on may still match later ones.
      continue;
    }
    // In sorted lists, the rows passed over can't come up again, so they are gone. Afterwards
    // `old` stands at the row with the same key, ready for the comparison.
    remove(found);
    if (!IsSame(row->Class().type, *old, row)) changes.push_back(Flagged(*row, eDirtyFlag::CHANGE));
    ++old;
  }
  remove(before.end());
  return changes;
}

}  // namespace

std::shared_ptr<Database::game::GameTables> ChangesBetween(const Database::game::GameTables& before,
                                                           const Database::game::GameTables& after) {
  auto changes = std::make_shared<Database::game::GameTables>();
  // All three objects are of one class, so a member finds its place in each of them.
  for (const Member& member : before.Class().type.members) {
    const Type& type = *member.type;
    void* const change = member.In(changes.get());
    if (type.kind == Kind::List) {
      const Records rows = ChangedRows(RowsOf(type, member.In(&before)), RowsOf(type, member.In(&after)));
      // The list needs its places before records can be set in them. Without changes it is empty.
      type.list->resize(change, rows.size());
      for (std::size_t i = 0; i < rows.size(); ++i) SetRecord(*type.element, type.list->element(change, i), rows[i]);
    } else if (type.kind != Kind::Instance) {
      CopyValue(type, member.In(&after), change);
    } else if (!IsSame(type, member.In(&before), member.In(&after))) {
      SetRecord(type, change, Flagged(*RecordAt(type, member.In(&after)), eDirtyFlag::CHANGE));
    }
  }
  return changes;
}
