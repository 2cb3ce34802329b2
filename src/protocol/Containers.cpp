/*
 * Merges deltas into held containers by walking the member descriptions of their class, with
 * separate ways for record lists, single records and plain values. AffectedTables deep-copies the
 * changed rows and gives them to ListMerge, which finds their places by binary search and then
 * inserts and erases in one go. That search needs lists that are sorted by key and have no missing
 * rows. ArrangeContainer brings a decoded container into this state by sending its own rows
 * through the same merge.
 */
#include "protocol/Containers.h"

#include "protocol/Items.h"
#include "protocol/Skills.h"

#include <fmt/format.h>

#include <algorithm>
#include <cassert>

using InternalBase::eDirtyFlag;

namespace {

// The class of a container's records, as far as merging needs it.
struct RecordClass {
  // The type has to be a reference to a record, since its instance access is cast without a check.
  explicit RecordClass(const Type& reference)
      : access(static_cast<const Rpc::ReferenceType&>(*reference.instance)),
        info(*access.expected()),
        flag(FindMember(info.type, "eflag")) {}

  const Rpc::ReferenceType& access;
  const Rpc::ObjectClass& info;
  const Member* flag;  // records that are always sent whole have none

  // A record without a flag member counts as changed, so it is merged whenever it is present.
  eDirtyFlag Flag(const Rpc::Object& record) const {
    return flag ? *static_cast<const eDirtyFlag*>(flag->In(&record)) : eDirtyFlag::CHANGE;
  }
  void SetFlag(Rpc::Object& record, eDirtyFlag value) const {
    if (flag) *static_cast<eDirtyFlag*>(flag->In(&record)) = value;
  }
  Rpc::Object* Get(const void* reference) const {
    return static_cast<Rpc::Object*>(const_cast<void*>(access.get(reference)));
  }
};

// The references of a list.
class Rows {
 public:
  // The address and count are taken once, so a view is stale as soon as rows are inserted or
  // erased. Run makes a second one for that reason.
  Rows(const Type& list, const void* rows)
      : count_(list.list->count(rows)),
        stride_(list.element->size),
        first_(count_ ? static_cast<char*>(list.list->element(const_cast<void*>(rows), 0)) : nullptr) {}

  std::size_t size() const { return count_; }
  // Steps by the element size from the first element, which needs the list to lie in one block. An
  // empty list has a null start and no valid index.
  void* operator[](std::size_t index) const { return first_ + index * stride_; }

 private:
  std::size_t count_;
  std::size_t stride_;
  char* first_;
};

bool IsRecord(const Member& member) { return member.type->kind == Kind::Instance; }
bool IsRecordList(const Member& member) {
  return member.type->kind == Kind::List && member.type->element->kind == Kind::Instance;
}

// Widens signed keys of two or four bytes to 64 bits, so that one comparison does for all sizes.
std::int64_t Number(const Type& type, const void* value) {
  switch (type.size) {
    case 2:
      return *static_cast<const std::int16_t*>(value);
    case 4:
      return *static_cast<const std::int32_t*>(value);
    default:
      return *static_cast<const std::int64_t*>(value);
  }
}

// The first key member that differs decides, in the order of the class's key list: (1, 9) comes
// before (2, 0). Without key members all records are equal, which is why Run treats such lists
// apart.
std::strong_ordering CompareKeys(const Rpc::ObjectClass& info, const Rpc::Object& a, const Rpc::Object& b) {
  for (const std::uint8_t index : info.keys) {
    const Member& key = info.type.members[index];
    const void* const x = key.In(&a);
    const void* const y = key.In(&b);
    const auto order = key.type->kind == Kind::Text
                           ? *static_cast<const std::string*>(x) <=> *static_cast<const std::string*>(y)
                           : Number(*key.type, x) <=> Number(*key.type, y);
    if (order != 0) return order;
  }
  return std::strong_ordering::equal;
}

// An item whose skills didn't change is sent without them, and flagged so.
void KeepSkills(const Rpc::Object& held, Rpc::Object& change) {
  using Database::game::t_inventory;
  // Each class has one description, so comparing addresses tells the type and makes the cast below
  // valid.
  if (&change.Class() != &t_inventory::classInfo) return;
  auto& item = static_cast<t_inventory&>(change);
  // On the skill list DELETE means that it was left out, not that the item lost its skills.
  // Without this step, replacing the row would empty them.
  if (item.skill_list_eflag != eDirtyFlag::DELETE) return;
  CopyValue(TypeFor<decltype(item.skill_list)>::type, &static_cast<const t_inventory&>(held).skill_list,
            &item.skill_list);
  item.skill_list_eflag = eDirtyFlag::NONE;
}

using Changes = std::vector<std::shared_ptr<Rpc::Object>>;

// Merges changed rows, which become the list's own.
class ListMerge {
 public:
  // The changes are stored as rows without another copy, so the caller must pass records that
  // nobody else holds.
  ListMerge(const Type& list, void* held, Changes changes)
      : list_(list), held_(held), class_(*list.element), rows_(list, held), changes_(std::move(changes)) {}

  // Positions are gathered against the untouched list, then applied at once. With held keys 1, 3,
  // 5 and changes "add 2" and "delete 3", places_ is {1} and gone_ is {2}: inserting gives 1, 2,
  // 3, 5, and erasing index 2 leaves 1, 2, 5.
  void Run() {
    class_.info.keys.empty() ? ReplaceOldest() : MergeByKey();
    list_.list->insert(held_, places_);
    const Rows rows(list_, held_);
    // Each row added earlier pushes the later places back by one, hence the i.
    for (std::size_t i = 0; i < added_.size(); ++i) Put(rows[places_[i] + i], added_[i]);
    list_.list->erase(held_, gone_);
  }

 private:
  // The cost grows with the changes. Where rows come or go, those behind them move, but none is looked at.
  void MergeByKey() {
    const auto isLess = [&](const auto& a, const auto& b) { return CompareKeys(class_.info, *a, *b) < 0; };
    // The sort has to be stable: changes with the same key keep their order, and the last of them
    // wins below.
    if (!std::ranges::is_sorted(changes_, isLess)) std::ranges::stable_sort(changes_, isLess);
    assert(IsArranged());
    // As the changes are sorted, each search can start where the last one ended. The position
    // stays on a matched row, so a second change to it finds it again.
    std::size_t at = 0;
    for (std::size_t i = 0; i < changes_.size(); ++i) {
      Rpc::Object& change = *changes_[i];
      at = LowerBound(at, change);
      const bool isHeld = at < rows_.size() && CompareKeys(class_.info, *class_.Get(rows_[at]), change) == 0;
      // This comes before the test for a second change, so skills pass from the held row to the
      // first change and from there to the next.
      if (isHeld) KeepSkills(*class_.Get(rows_[at]), change);
      if (i + 1 < changes_.size() && CompareKeys(class_.info, change, *changes_[i + 1]) == 0) {
        KeepSkills(change, *changes_[i + 1]);  // of two changes to one row the later counts
      } else if (class_.Flag(change) == eDirtyFlag::DELETE) {
        // Deleting a row that isn't held does nothing.
        if (isHeld) Remove(at);
      } else if (isHeld) {
        Put(rows_[at], i);
      } else {
        Add(at, i);
      }
    }
  }

  // Rows without a key can't be told apart: each change takes the place of the oldest, or is the first of an empty
  // list.
  void ReplaceOldest() {
    // With rows A, B, C and changes X, Y, the first two rows go and the result is C, X, Y. With
    // five changes only the last three are added, and with an empty list only the last one.
    const std::size_t room = std::max<std::size_t>(rows_.size(), 1);
    // The removals are noted before any addition, so their indices need no shift.
    for (std::size_t i = 0; i < std::min(changes_.size(), rows_.size()); ++i) Remove(i);
    for (std::size_t i = changes_.size() - std::min(changes_.size(), room); i < changes_.size(); ++i) {
      // A change flagged as deleted still costs the oldest row its place, but adds nothing.
      if (class_.Flag(*changes_[i]) != eDirtyFlag::DELETE) Add(rows_.size(), i);
    }
  }

  // Equal neighbours fail as well, since a key may occur only once. It looks at every row, so it
  // is used only inside the assert.
  bool IsArranged() const {
    for (std::size_t i = 1; i < rows_.size(); ++i) {
      if (CompareKeys(class_.info, *class_.Get(rows_[i - 1]), *class_.Get(rows_[i])) >= 0) return false;
    }
    return true;
  }

  // Gives the first row from the start position on whose key isn't less than the record's, or the
  // list's size if there is none.
  std::size_t LowerBound(std::size_t from, const Rpc::Object& record) const {
    std::size_t to = rows_.size();
    while (from < to) {
      const std::size_t middle = from + (to - from) / 2;
      if (CompareKeys(class_.info, *class_.Get(rows_[middle]), record) < 0) {
        from = middle + 1;
      } else {
        to = middle;
      }
    }
    return from;
  }

  void Put(void* place, std::size_t change) {
    class_.SetFlag(*changes_[change], eDirtyFlag::NONE);
    class_.access.set(place, changes_[change]);
  }
  void Add(std::size_t place, std::size_t change) {
    places_.emplace_back(place);
    added_.emplace_back(change);
  }
  void Remove(std::size_t place) { gone_.emplace_back(place + places_.size()); }  // where it is once rows were added

  const Type& list_;
  void* held_;
  RecordClass class_;
  Rows rows_;
  Changes changes_;
  std::vector<std::uint32_t> places_;  // in front of which rows are added
  std::vector<std::uint32_t> added_;   // the changes that they are
  std::vector<std::uint32_t> gone_;
};

void MergeRecord(const Type& reference, void* held, const void* delta) {
  const RecordClass records(reference);
  const Rpc::Object* const change = records.Get(delta);
  // A single record that is missing or unflagged in the delta leaves the held one as it is.
  if (!change || records.Flag(*change) == eDirtyFlag::NONE) return;
  if (!records.Get(held)) records.access.set(held, records.info.create());
  Rpc::Object& record = *records.Get(held);
  // The value is copied into the existing object, so pointers to a single record stay valid,
  // unlike those to rows.
  CopyValue(records.info.type, change, &record);
  FillGaps(record);
  // A deleted single record is not removed, since readers count on its being there. It falls back
  // to its defaults and keeps the key just copied.
  if (records.Flag(record) == eDirtyFlag::DELETE) InitWithoutKey(record);
  records.SetFlag(record, eDirtyFlag::NONE);
}

// Missing rows are skipped, so the result can be shorter than the list. The copies are deep
// because they end up in the held container.
Changes CopyRows(const Type& list, const void* from) {
  const Rows rows(list, from);
  Changes copies;
  if (rows.size() == 0) return copies;
  const RecordClass records(*list.element);
  copies.reserve(rows.size());
  for (std::size_t i = 0; i < rows.size(); ++i) {
    if (const Rpc::Object* row = records.Get(rows[i])) {
      copies.push_back(Rpc::DeepCopy(*row));
      FillGaps(*copies.back());
    }
  }
  return copies;
}

// Drops the rows that pass the test, and missing ones.
template <class Test>
void DropRows(const Type& list, void* held, const Test& test) {
  const RecordClass records(*list.element);
  const Rows rows(list, held);
  std::vector<std::uint32_t> gone;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const Rpc::Object* const row = records.Get(rows[i]);
    // The test sees only rows that are present. Indices are collected in rising order and erased
    // together, so none has to be corrected for earlier removals.
    if (!row || test(records, *row)) gone.emplace_back(i);
  }
  list.list->erase(held, gone);
}

}  // namespace

// Goes down through nested records. A missing single record stays null here; only list elements
// are created.
void FillGaps(Rpc::Object& record) {
  const auto fillIn = [](const Type& reference, const void* place) {
    const void* const inner = reference.instance->get(place);
    if (inner) FillGaps(*static_cast<Rpc::Object*>(const_cast<void*>(inner)));
    return inner != nullptr;
  };
  for (const Member& member : record.Class().type.members) {
    if (IsRecord(member)) fillIn(*member.type, member.In(&record));
    if (!IsRecordList(member)) continue;
    const auto& access = static_cast<const Rpc::ReferenceType&>(*member.type->element->instance);
    const Rows elements(*member.type, member.In(&record));
    for (std::size_t i = 0; i < elements.size(); ++i) {
      if (!fillIn(*member.type->element, elements[i])) access.set(elements[i], access.expected()->create());
    }
  }
}

void CompleteContainer(Rpc::Object& container) {
  for (const Member& member : container.Class().type.members) {
    void* const value = member.In(&container);
    if (IsRecordList(member)) {
      // The test never passes, so only missing rows are dropped.
      DropRows(*member.type, value, [](const RecordClass&, const Rpc::Object&) { return false; });
    } else if (IsRecord(member)) {
      const RecordClass records(*member.type);
      if (!records.Get(value)) records.access.set(value, records.info.create());
    }
  }
}

void AffectedTables(Rpc::Object& held, const Rpc::Object& delta) {
  // Member positions of one class are used on both objects, so any other class would be read at
  // the wrong places.
  if (&held.Class() != &delta.Class()) {
    throw std::invalid_argument(fmt::format("{} can't be merged into {}.", delta.rpc_id(), held.rpc_id()));
  }
  for (const Member& member : held.Class().type.members) {
    if (IsRecordList(member)) {
      Changes changes = CopyRows(*member.type, member.In(&delta));
      // An empty list in a delta means no change; it doesn't clear the held rows.
      if (!changes.empty()) ListMerge(*member.type, member.In(&held), std::move(changes)).Run();
    } else if (IsRecord(member)) {
      MergeRecord(*member.type, member.In(&held), member.In(&delta));
    } else {
      // Plain values have no flag, so the delta's value replaces the held one each time, even if
      // it is a default.
      CopyValue(*member.type, member.In(&delta), member.In(&held));
    }
  }
}

void ArrangeContainer(Rpc::Object& container) {
  // Has to come first: the flags of single records are read below without a null check.
  CompleteContainer(container);
  for (const Member& member : container.Class().type.members) {
    void* const value = member.In(&container);
    if (IsRecordList(member)) {
      const Type& list = *member.type;
      if (RecordClass(*list.element).info.keys.empty()) {
        DropRows(list, value, [](const RecordClass& records, const Rpc::Object& row) {
          return records.Flag(row) == eDirtyFlag::DELETE;
        });
      } else {  // as if they came one after another
        Changes rows = CopyRows(list, value);
        // The list must be empty before ListMerge looks at it. Rows with keys 3, 1 and then 3
        // flagged as deleted leave only 1, because the later change to 3 counts.
        list.list->resize(value, 0);
        ListMerge(list, value, std::move(rows)).Run();
      }
    } else if (IsRecord(member)) {
      const RecordClass records(*member.type);
      if (records.Flag(*records.Get(value)) == eDirtyFlag::DELETE) InitWithoutKey(*records.Get(value));
    }
  }
  // Merged rows are unflagged already; this clears the rows of lists without a key and the single
  // records.
  SetDirtyFlag(container, eDirtyFlag::NONE);
}

void SetDirtyFlag(Rpc::Object& container, eDirtyFlag flag) {
  for (const Member& member : container.Class().type.members) {
    void* const value = member.In(&container);
    if (IsRecordList(member)) {
      const RecordClass records(*member.type->element);
      const Rows rows(*member.type, value);
      for (std::size_t i = 0; i < rows.size(); ++i) {
        // Missing records are passed over, so this also works on a delta, where single records may
        // be absent.
        if (Rpc::Object* row = records.Get(rows[i])) records.SetFlag(*row, flag);
      }
    } else if (IsRecord(member)) {
      const RecordClass records(*member.type);
      if (Rpc::Object* record = records.Get(value)) records.SetFlag(*record, flag);
    }
  }
}

std::vector<std::string_view> ChangedMembers(const Database::game::GameTables& delta) {
  // Nobody is told of these two.
  static constexpr std::string_view quiet[] = {"m_t_companion_battle", "m_t_dictionary_dailydunjeon_List"};
  std::vector<std::string_view> names;
  for (const Member& member : delta.Class().type.members) {
    const void* const value = member.In(&delta);
    // Presence alone counts, whatever the flag says. Plain values are not reported, although
    // merging copies them.
    const bool isChanged = IsRecordList(member) ? member.type->list->count(value) > 0
                                                : IsRecord(member) && member.type->instance->get(value);
    if (isChanged && std::ranges::find(quiet, member.name) == std::end(quiet)) names.push_back(member.name);
  }
  return names;
}

bool IsEqualKey(const Rpc::Object& a, const Rpc::Object& b) {
  return &a.Class() == &b.Class() && CompareKeys(a.Class(), a, b) == 0;
}

// The key is saved into a fresh record, which is then copied back over the old one. The object
// itself stays, so references to it remain valid.
void InitWithoutKey(Rpc::Object& record) {
  const Rpc::ObjectClass& info = record.Class();
  const std::shared_ptr<Rpc::Object> fresh = info.create();
  for (const std::uint8_t index : info.keys) {
    const Member& key = info.type.members[index];
    CopyValue(*key.type, key.In(&record), key.In(fresh.get()));
  }
  CopyValue(info.type, fresh.get(), &record);
}
