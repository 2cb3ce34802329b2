/*
 * Connects the long list's recycled elements with entries and keeps the mark on the chosen one.
 * The choice is kept as an index, not as an element, so it outlives scrolling and refilling.
 */
#include "ui/lists/DynamicListGrid.h"

#include "engine/widgets/Toggle.h"

Ref<DynamicListGrid> DynamicListElement::ParentDynamicListGrid() const { return Host()->GetAbove<DynamicListGrid>(); }

void DynamicListGrid::SetContents(int ContentsCount) {
  LongList::SetContents(ContentsCount, [this](const Ref<SceneObject>& object, int index) {
    const Ref<DynamicListElement> element = object->Get<DynamicListElement>();
    if (!element) return;
    // The number comes first, so that OnAddItem() can already use it; the mark comes last, over
    // the fresh contents.
    element->SeqNumber = index;
    OnAddItem(element, index);
    Mark(element, element->SeqNumber == chosen_);
  });
  ScrollTo(Scrolled());  // a shorter list may end above that place
}

void DynamicListGrid::AddContents(int ContentsCount) {
  if (ContentsCount > 0) Extend(Count() + ContentsCount);
}

void DynamicListGrid::OnCreated() {
  LongList::OnCreated();
  if (const Ref<ToggleGroup> group = Host()->Get<ToggleGroup>()) group->allowSwitchOff = true;
}

void DynamicListGrid::Choose(int index) {
  // Stored for entries out of view, which SetContents()' callback marks when they appear.
  chosen_ = index;
  for (const auto& element : Host()->GetAllBelow<DynamicListElement>()) Mark(element, element->SeqNumber == index);
}

void DynamicListGrid::MoveToGrid(int seq) { ScrollTo(PlaceOf(seq)); }
