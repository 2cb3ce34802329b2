/*
 * Shows stages in a list that asks for its entries one by one through OnAddItem. Set stores the
 * stages, the action and the party's power before it sets the contents, because OnAddItem reads
 * them for each entry. A pick travels from the entry to the list, which records the index and then
 * tells the owner.
 */
#include "screens/campaign/HuntingList.h"

#include "battle/stats/CombatPower.h"

ComponentParts HuntingListItemWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(HuntingListItemWidget, _item);
  return {fields, {}};
}

void HuntingListItemWidget::SetInfo(const Stage& stage, int partyPower, Callback<const Stage&> action) {
  if (_item) _item->Set(SeqNumber + 1, stage, partyPower, std::move(action));
}

void HuntingListItemWidget::OnClick() {
  if (_item) _item->OnSelect();
}

void HuntingListItemWidget::Mark(bool isPicked) {
  if (_item) _item->Mark(isPicked);
}

void HuntingList::Set(std::vector<Stage> stages, Callback<const Stage&> action, int focusingIndex, bool autoSelecting) {
  stages_ = std::move(stages);
  action_ = std::move(action);
  focusingIndex_ = focusingIndex;
  autoSelecting_ = autoSelecting;
  // Drops the choice made among the former stages, whose index could now belong to another stage.
  Choose(-1);
  partyPower_ = DataExtension::GetPartyCombatPower();
  ResetPosition();
  SetContents(static_cast<int>(stages_.size()));
  if (focusingIndex >= 0) MoveToGrid(focusingIndex);
}

void HuntingList::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  const auto item = CastTo<HuntingListItemWidget>(element);
  if (!item) return;
  const auto pick = [this, index](const Stage& stage) {
    Choose(index);
    action_(stage);
  };
  item->SetInfo(stages_[static_cast<std::size_t>(index)], partyPower_, {this, pick});
  // The index is compared first, so other entries leave the flag set. The focused entry clears it
  // when it is first filled, and scrolling away and back doesn't pick it again. The click needs
  // the action that SetInfo has just given the item.
  if (index == focusingIndex_ && std::exchange(autoSelecting_, false)) item->OnClick();
}

void HuntingList::Mark(const Ref<DynamicListElement>& element, bool isChosen) {
  if (const auto item = CastTo<HuntingListItemWidget>(element)) item->Mark(isChosen);
}
