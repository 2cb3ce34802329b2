#include "ui/lists/ScrollList.h"

void BaseScrollItem::Select() {
  if (selected) return selected(SeqNumber);
  if (const Ref<DynamicListGrid> list = ParentDynamicListGrid()) list->select(SeqNumber);
}
