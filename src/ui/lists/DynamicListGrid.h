#pragma once
#include "base/Value.h"
#include "engine/widgets/LongList.h"

#include <span>
#include <string_view>

class DynamicListGrid;

// One entry of a long list. It is filled anew whenever another entry comes into view.
class DynamicListElement : public Component {
 public:
  int SeqNumber = -1;  // which entry it shows

  Ref<DynamicListGrid> ParentDynamicListGrid() const;
};

// A long list, or a grid of tiles: only the entries that can be seen have elements. Each list screen derives a class of
// it that keeps the data and fills an element with the entry of that index.
//
//   void MailList::Show(std::vector<Mail> mails) { mails_ = std::move(mails), SetContents(mails_.size()); }
//   void MailList::OnAddItem(const Ref<DynamicListElement>& element, int index) {
//     CastTo<MailListElement>(element)->Set(mails_[index]);
//   }
class DynamicListGrid : public LongList {
 public:
  void SetContents(int ContentsCount);  // keeps the place in the list
  void AddContents(int ContentsCount);  // behind those that are there
  void ClearGrid() { SetContents(0); }
  void ResetPosition() { ScrollTo(0); }
  void MoveToGrid(int seq);  // with this entry's row at the top

  // The chosen entry may leave the picture: then none of its toggles is on.
  void OnCreated() override;

  virtual void OnAddItem(const Ref<DynamicListElement>& element, int index) { fill(element, index); }

  // One entry may be the chosen one, -1 for none. Whichever element shows it is marked.
  void Choose(int index);
  int Chosen() const { return chosen_; }
  virtual void Mark(const Ref<DynamicListElement>& /*element*/, bool /*isChosen*/) {}

  // For a list without a class of its own: who fills its elements, and who hears of the one that was chosen and of what
  // else they have to say.
  Callback<const Ref<DynamicListElement>&, int> fill;
  Callback<int> select;
  Callback<std::string_view, std::span<const Value>> message;

 private:
  int chosen_ = -1;
};
