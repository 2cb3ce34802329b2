/*
 * Keeps one weak point mark for each body collider and refreshes them all late in the frame. At
 * its start it enters itself in the current ingame setting, where the battle finds it as
 * WeakPointMarks.
 */
#include "screens/battle/marks/WeakPointMarkManagerWidget.h"

#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameSetting.h"

ComponentParts WeakPointMarkManagerWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(WeakPointMarkManagerWidget, weakPointMarkWidgetObject);
  return {fields, {}};
}

void WeakPointMarkManagerWidget::OnStarted() { CurrentIngameSetting().WeakPointMarkManager = {this, this}; }

void WeakPointMarkManagerWidget::ShowWeakPointMark(const Ref<BodyCollider>& body, bool isWeakState,
                                                   bool isGroggyWeakPointState) {
  if (!body) return;
  Ref<WeakPointMarkWidget> mark = marks_.Find(body.Id());
  // A body with both states off gets no new mark, but a mark it already has is still told, so that
  // it hides.
  if (!mark && (isWeakState || isGroggyWeakPointState)) {
    mark = marks_.Make(weakPointMarkWidgetObject, Host(), body, "Weak Point Mark");
    if (mark) mark->TargetBodyCollider = body;
  }
  if (mark) mark->SetStates(isWeakState, isGroggyWeakPointState);
}

void WeakPointMarkManagerWidget::LateUpdate() {
  for (const auto& [body, mark] : marks_) {
    if (mark) mark->Refresh();
  }
}
