#include "ui/items/ItemToolTipWidget.h"

#include "tables/ItemTable.h"
#include "ui/items/MaterialElements.h"
#include "ui/rewards/RewardItemElement.h"

#include <algorithm>

namespace {

struct Slot {
  Ref<SceneObject> object;
  int itemId = 0;
};

Slot ReadSlot(const Value& slot) {
  if (const auto* const reward = slot.Get<Ref<RewardItemElement>>(); reward && *reward) {
    return {(*reward)->Host(), (*reward)->_itemid};
  }
  if (const auto* const material = slot.Get<Ref<MaterialDynamicListElement>>(); material && *material) {
    return {(*material)->Host(), (*material)->GetItemid()};
  }
  return {};
}

// Above the other one, or below it where there is no room, and never off the screen.
void PlaceBeside(const Ref<SceneObject>& object, const Ref<SceneObject>& other) {
  constexpr float kGap = 10, kMargin = 16;
  const Ref<Box> box = object ? object->Get<Box>() : nullptr, target = other ? other->Get<Box>() : nullptr;
  if (!box || !target) return;
  const Ref<Box> room = object->Parent()->Get<Box>();
  const glm::vec2 corner = target->ScreenPosition() - room->ScreenPosition(), size = box->Size();
  const float middle = corner.x + (target->Size().x - size.x) / 2;
  const float rightmost = std::max(kMargin, room->Size().x - size.x - kMargin);
  const float above = corner.y - size.y - kGap;
  box->look.at = {std::clamp(middle, kMargin, rightmost),
                  above >= kMargin ? above : corner.y + target->Size().y + kGap};
  box->Changed();
}

}  // namespace

ComponentParts ItemToolTipWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(ItemToolTipWidget, _descText, _tooltipObject);
  return {fields, {}};
}

void ItemToolTipWidget::InitializeWidget(const Value& slot) {
  const Slot given = ReadSlot(slot);
  const auto item = TBL::ItemTable::Item::Find(given.itemId);
  // Whoever opens it without a slot says with SetData what to show.
  if (!slot.IsEmpty() && !item) return OnRemoveSelf();
  if (item) SetData(given.object, fmt::format("{}\n{}", item->Name, item->Description));
  Widget::InitializeWidget(slot);
}

void ItemToolTipWidget::SetData(const Ref<SceneObject>& obj, std::string desc) {
  SetText(_descText, std::move(desc));
  PlaceBeside(_tooltipObject, obj);
}
