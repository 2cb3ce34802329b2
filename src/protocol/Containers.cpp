#include "protocol/Containers.h"

#include "protocol/Items.h"
#include "protocol/Skills.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>

using InternalBase::eDirtyFlag;

namespace {

void* At(Rpc::Object& object, const Member& member) { return reinterpret_cast<char*>(&object) + member.offset; }
const void* At(const Rpc::Object& object, const Member& member) {
  return reinterpret_cast<const char*>(&object) + member.offset;
}

// The class of a container's records, as far as merging needs it.
struct RecordClass {
  explicit RecordClass(const Type& reference)
      : access(static_cast<const Rpc::ReferenceType&>(*reference.instance)),
        info(*access.expected()),
        flag(FindMember(info.type, "eflag")) {}

  const Rpc::ReferenceType& access;
  const Rpc::ObjectClass& info;
  const Member* flag;  // records that are always sent whole have none

  eDirtyFlag Flag(const Rpc::Object& record) const {
    return flag ? *static_cast<const eDirtyFlag*>(At(record, *flag)) : eDirtyFlag::CHANGE;
  }
  void SetFlag(Rpc::Object& record, eDirtyFlag value) const {
    if (flag) *static_cast<eDirtyFlag*>(At(record, *flag)) = value;
  }
  Rpc::Object* Get(const void* reference) const {
    return static_cast<Rpc::Object*>(const_cast<void*>(access.get(reference)));
  }
};

// The references of a list.
class Rows {
 public:
  Rows(const Type& list, const void* rows)
      : count_(list.list->count(rows)),
        stride_(list.element->size),
        first_(count_ ? static_cast<char*>(list.list->element(const_cast<void*>(rows), 0)) : nullptr) {}

  std::size_t size() const { return count_; }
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

std::strong_ordering CompareKeys(const Rpc::ObjectClass& info, const Rpc::Object& a, const Rpc::Object& b) {
  for (const std::uint8_t index : info.keys) {
    const Member& key = info.type.members[index];
    const void* const x = At(a, key);
    const void* const y = At(b, key);
    const auto order = key.type->kind == Kind::Text
                           ? *static_cast<const std::string*>(x) <=> *static_cast<const std::string*>(y)
                           : Number(*key.type, x) <=> Number(*key.type, y);
    if (order != 0) return order;
  }
  return std::strong_ordering::equal;
}

// A message may leave out an element of a list inside a record. Readers get an empty one, and the others keep their
// places.
void FillGaps(Rpc::Object& record) {
  for (const Member& member : record.Class().type.members) {
    if (!IsRecordList(member)) continue;
    const auto& access = static_cast<const Rpc::ReferenceType&>(*member.type->element->instance);
    const Rows elements(*member.type, At(record, member));
    for (std::size_t i = 0; i < elements.size(); ++i) {
      if (const void* element = access.get(elements[i])) {
        FillGaps(*static_cast<Rpc::Object*>(const_cast<void*>(element)));
      } else {
        access.set(elements[i], access.expected()->create());
      }
    }
  }
}

void CopyFrom(Rpc::Object& record, const Rpc::Object& source) {
  CopyValue(source.Class().type, &source, &record);
  FillGaps(record);
}

// An item whose skills didn't change is sent without them, and flagged so.
void KeepSkills(const Rpc::Object& held, Rpc::Object& change) {
  using Database::game::t_inventory;
  if (&change.Class() != &t_inventory::classInfo) return;
  auto& item = static_cast<t_inventory&>(change);
  if (item.skill_list_eflag != eDirtyFlag::DELETE) return;
  CopyValue(TypeFor<decltype(item.skill_list)>::type, &static_cast<const t_inventory&>(held).skill_list,
            &item.skill_list);
  item.skill_list_eflag = eDirtyFlag::NONE;
}

using Changes = std::vector<std::shared_ptr<Rpc::Object>>;

// Merges changed rows, which it may keep, into a list.
class ListMerge {
 public:
  ListMerge(const Type& list, void* held, Changes changes)
      : type_(list), held_(held), class_(*list.element), rows_(list, held), changes_(std::move(changes)) {}

  // The cost grows with the changes alone, and where rows come or go with the number of those behind them, which move.
  void ByKey() {
    const auto isLess = [&](const auto& a, const auto& b) { return CompareKeys(class_.info, *a, *b) < 0; };
    if (!std::ranges::is_sorted(changes_, isLess)) std::ranges::stable_sort(changes_, isLess);
    std::size_t at = 0;
    for (std::size_t i = 0; i < changes_.size(); ++i) {
      Rpc::Object& change = *changes_[i];
      at = LowerBound(at, change);
      const bool isHeld = at < rows_.size() && CompareKeys(class_.info, *class_.Get(rows_[at]), change) == 0;
      if (isHeld) KeepSkills(*class_.Get(rows_[at]), change);
      if (i + 1 < changes_.size() && CompareKeys(class_.info, change, *changes_[i + 1]) == 0) {
        KeepSkills(change, *changes_[i + 1]);  // of two changes to one row the later counts
        continue;
      }
      const bool isDeleted = class_.Flag(change) == eDirtyFlag::DELETE;
      if (isHeld && !isDeleted) {
        Put(rows_[at], i);
      } else if (isHeld || !isDeleted) {
        KeepUpTo(at);
        isHeld ? ++next_ : places_.emplace_back(rows_.size() + i);
      }
    }
    if (isRearranged_) Rearrange();
  }

  // Rows without a key can't be told apart: each change takes the place of the oldest, or is the first of an empty
  // list.
  void ByAge() {
    const std::size_t room = std::max<std::size_t>(rows_.size(), 1);
    KeepUpTo(0);
    next_ = std::min(changes_.size(), rows_.size());
    KeepUpTo(rows_.size());
    for (std::size_t i = changes_.size() - std::min(changes_.size(), room); i < changes_.size(); ++i) {
      if (class_.Flag(*changes_[i]) != eDirtyFlag::DELETE) places_.emplace_back(rows_.size() + i);
    }
    Rearrange();
  }

 private:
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
    class_.access.set(place, std::move(changes_[change]));
  }

  // The first row that comes or goes decides from where on the others move.
  void KeepUpTo(std::size_t end) {
    if (!isRearranged_) first_ = next_ = end;
    isRearranged_ = true;
    while (next_ < end) places_.emplace_back(next_++);
  }

  void Rearrange() {
    KeepUpTo(rows_.size());
    type_.list->rearrange(held_, first_, places_);
    const Rows rows(type_, held_);
    for (std::size_t i = 0; i < places_.size(); ++i) {
      if (places_[i] >= rows_.size()) Put(rows[first_ + i], places_[i] - rows_.size());
    }
  }

  const Type& type_;
  void* held_;
  RecordClass class_;
  Rows rows_;
  Changes changes_;
  bool isRearranged_ = false;
  std::size_t first_ = 0;
  std::size_t next_ = 0;  // the first row that has no place yet
  std::vector<std::uint32_t> places_;
};

void MergeRecord(const Type& reference, void* held, const void* delta) {
  const RecordClass records(reference);
  const Rpc::Object* const change = records.Get(delta);
  if (!change || records.Flag(*change) == eDirtyFlag::NONE) return;
  if (!records.Get(held)) records.access.set(held, records.info.create());
  Rpc::Object& record = *records.Get(held);
  CopyFrom(record, *change);
  if (records.Flag(record) == eDirtyFlag::DELETE) InitWithoutKey(record);
  records.SetFlag(record, eDirtyFlag::NONE);
}

void MergeList(const Type& list, void* held, const void* delta) {
  const RecordClass records(*list.element);
  const Rows rows(list, delta);
  Changes changes;
  changes.reserve(rows.size());
  for (std::size_t i = 0; i < rows.size(); ++i) {
    if (const Rpc::Object* row = records.Get(rows[i])) {
      changes.push_back(records.info.create());
      CopyFrom(*changes.back(), *row);
    }
  }
  if (changes.empty()) return;
  ListMerge merge(list, held, std::move(changes));
  records.info.keys.empty() ? merge.ByAge() : merge.ByKey();
}

// Drops the rows that fail the test, and missing ones.
template <class Test>
void KeepRows(const Type& list, void* held, const Test& test) {
  const RecordClass records(*list.element);
  const Rows rows(list, held);
  std::vector<std::uint32_t> places;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    Rpc::Object* const row = records.Get(rows[i]);
    if (row && test(records, *row)) places.emplace_back(i);
  }
  if (places.size() < rows.size()) list.list->rearrange(held, 0, places);
}

void Sort(const Type& list, void* held) {
  const RecordClass records(*list.element);
  const Rows rows(list, held);
  std::vector<std::uint32_t> places(rows.size());
  std::iota(places.begin(), places.end(), 0);
  std::ranges::stable_sort(places, [&](std::uint32_t a, std::uint32_t b) {
    return CompareKeys(records.info, *records.Get(rows[a]), *records.Get(rows[b])) < 0;
  });
  list.list->rearrange(held, 0, places);
}

}  // namespace

void CompleteContainer(Rpc::Object& container) {
  for (const Member& member : container.Class().type.members) {
    void* const value = At(container, member);
    if (IsRecordList(member)) {
      KeepRows(*member.type, value, [](const RecordClass&, Rpc::Object& row) {
        FillGaps(row);
        return true;
      });
    } else if (IsRecord(member)) {
      const RecordClass records(*member.type);
      if (!records.Get(value)) records.access.set(value, records.info.create());
    }
  }
}

void AffectedTables(Rpc::Object& held, const Rpc::Object& delta) {
  if (&held.Class() != &delta.Class()) {
    throw std::invalid_argument(fmt::format("{} can't be merged into {}.", delta.rpc_id(), held.rpc_id()));
  }
  for (const Member& member : held.Class().type.members) {
    if (IsRecordList(member)) {
      if (member.type->list->count(At(delta, member)) > 0) MergeList(*member.type, At(held, member), At(delta, member));
    } else if (IsRecord(member)) {
      MergeRecord(*member.type, At(held, member), At(delta, member));
    } else {
      CopyValue(*member.type, At(delta, member), At(held, member));
    }
  }
}

void ArrangeContainer(Rpc::Object& container) {
  CompleteContainer(container);
  for (const Member& member : container.Class().type.members) {
    void* const value = At(container, member);
    if (IsRecordList(member)) {
      KeepRows(*member.type, value, [](const RecordClass& records, const Rpc::Object& row) {
        return records.Flag(row) != eDirtyFlag::DELETE;
      });
      Sort(*member.type, value);
    } else if (IsRecord(member)) {
      const RecordClass records(*member.type);
      if (records.Flag(*records.Get(value)) == eDirtyFlag::DELETE) InitWithoutKey(*records.Get(value));
    }
  }
  SetDirtyFlag(container, eDirtyFlag::NONE);
}

void SetDirtyFlag(Rpc::Object& container, eDirtyFlag flag) {
  for (const Member& member : container.Class().type.members) {
    void* const value = At(container, member);
    if (IsRecordList(member)) {
      const RecordClass records(*member.type->element);
      const Rows rows(*member.type, value);
      for (std::size_t i = 0; i < rows.size(); ++i) {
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
    const void* const value = At(delta, member);
    const bool isChanged = IsRecordList(member) ? member.type->list->count(value) > 0
                                                : IsRecord(member) && member.type->instance->get(value);
    if (isChanged && std::ranges::find(quiet, member.name) == std::end(quiet)) names.push_back(member.name);
  }
  return names;
}

bool IsEqualKey(const Rpc::Object& a, const Rpc::Object& b) {
  return &a.Class() == &b.Class() && CompareKeys(a.Class(), a, b) == 0;
}

void InitWithoutKey(Rpc::Object& record) {
  const Rpc::ObjectClass& info = record.Class();
  const std::shared_ptr<Rpc::Object> fresh = info.create();
  for (const std::uint8_t index : info.keys) {
    const Member& key = info.type.members[index];
    CopyValue(*key.type, At(record, key), At(*fresh, key));
  }
  CopyValue(info.type, fresh.get(), &record);
}
