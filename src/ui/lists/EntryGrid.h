#pragma once
#include "ui/lists/DynamicListGrid.h"

// A long list of entries of one type. The element shows them by a `Set` of its own:
//
//   class MailWindowGrid : public EntryGrid<MailListElement, MailRequests::Mail> {};
template <class Element, class Entry>
class EntryGrid : public DynamicListGrid {
 public:
  // Keeps the place in the list.
  template <class Entries>
  void Set(const Entries& entries) {
    entries_.assign(entries.begin(), entries.end());  // a copy: the player's state may change below it
    SetContents(static_cast<int>(entries_.size()));
  }
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override {
    if (const auto row = CastTo<Element>(element)) row->Set(entries_[static_cast<std::size_t>(index)]);
  }

 protected:
  std::vector<Entry> entries_;
};
