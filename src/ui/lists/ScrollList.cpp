/*
 * Passes an element's choice to its own listener, or else to the list above, which also gets its
 * messages.
 */
#include "ui/lists/ScrollList.h"

void BaseScrollItem::Select() {
  if (selected) return selected(SeqNumber);
  if (const Ref<DynamicListGrid> list = ParentDynamicListGrid()) list->select(SeqNumber);
}

void BaseScrollItem::OnMessageCallback(std::string_view key, std::initializer_list<Value> args) {
  if (const Ref<DynamicListGrid> list = ParentDynamicListGrid()) list->message(key, {args.begin(), args.size()});
}
