#include "ui/lists/ScrollList.h"

void BaseScrollItem::Select() {
  if (const Ref<DynamicListGrid> list = ParentDynamicListGrid()) list->select(SeqNumber);
}
