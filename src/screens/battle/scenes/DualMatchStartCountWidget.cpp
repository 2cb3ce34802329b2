/*
 * Shows a picture a second for three seconds, then closes the widget. The count holds its own
 * reference and checks it after each wait, since the widget may be gone by then.
 */
#include "screens/battle/scenes/DualMatchStartCountWidget.h"

#include "core/Global.h"

ComponentParts DualMatchStartCountWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(DualMatchStartCountWidget, NumObjects);
  return {fields, {}};
}

void DualMatchStartCountWidget::InitializeWidget() {
  Widget::InitializeWidget();
  Global::StartCoroutine(Count(this));  // goes on while the widget is hidden
}

Task DualMatchStartCountWidget::Count(Ref<DualMatchStartCountWidget> self) {
  // NumObjects[2] shows first, then [1], then [0].
  for (int count = 2; count >= 0; --count) {
    for (int i = 0; self && i < std::ssize(self->NumObjects); ++i) {
      SetActive(self->NumObjects[static_cast<std::size_t>(i)], i == count);
    }
    co_await Seconds(1);
  }
  if (self) self->OnRemoveSelf();
}
