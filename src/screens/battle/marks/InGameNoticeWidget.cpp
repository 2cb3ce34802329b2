/*
 * Shows a message until its age, summed from the frames' times, reaches its lifetime, and then
 * destroys its own object.
 */
#include "screens/battle/marks/InGameNoticeWidget.h"

#include "engine/Time.h"

ComponentParts InGameNoticeWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(InGameNoticeWidget, _text, lifeTime);
  return {fields, {}};
}

// Of several at a time the newest is read: those before it make room.
void InGameNoticeWidget::Set(const std::string& msg) {
  if (msg.empty()) return OnFinish();
  if (const Ref<SceneObject> parent = Host()->Parent()) {
    // This notice lies below the same parent, so without the comparison of ids it would end itself
    // as well.
    for (const Ref<InGameNoticeWidget>& other : parent->GetAllBelow<InGameNoticeWidget>()) {
      if (other.Id() != Id()) other->OnFinish();
    }
  }
  SetText(msg);
  SetActive(Host(), true);
}

void InGameNoticeWidget::OnFinish() { Destroy(Host()); }

void InGameNoticeWidget::Update() {
  age_ += Time().delta;
  if (age_ >= lifeTime) OnFinish();
}
