/*
 * Shows collected rewards on screen. The module asks for one element per entry of a collection and
 * hands each its entry, from which the element sets icon, count, name and badge. The widget for
 * received rewards fills such a module from a notification, closes itself after a delay, and tells
 * the notification manager when it is finalized.
 */
#include "ui/rewards/RewardItemElement.h"

#include "base/Numbers.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "player/NotificationManager.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

ComponentParts RewardItemElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(RewardItemElement, Itemicon, ItemImage, ItemCounttext, ItemNametext, RewardEventImage, ClassRewardImage,
              MissionRewardImage, CampaignRankRewardImage, HotTimeRewardImage, HotTimeRatiotext);
  static constexpr NamedOperation operations[] = {OPERATION(RewardItemElement, OnTooltip)};
  return {fields, operations};
}

void RewardItemElement::Set(const RewardItemEntity* entity) {
  // Runs before the null check, so that an element used before is hidden when it has no entry now,
  // and shown again when it has one.
  SetActive(Host(), entity != nullptr);
  if (!entity) return;
  const TBL::ItemTable::Item& item = *entity->item;
  _itemid = item.Item_ID;
  if (Itemicon) Itemicon->SetIconByTable(&item);
  UIExtension::ImageExtension::SetSprite(ItemImage, item.Icon_path);
  SetType(entity->RewardType, entity->EventRatio);
  SetText(ItemCounttext, Numbers::Format(entity->Quantity, "n0"));
  // A count of 1 is not shown, nor is 0, which stands for drops without a known amount.
  SetActive(ItemCounttext, entity->Quantity > 1);
  SetText(ItemNametext, item.Name);
}

// A ratio above 1 wins over the type: a ClassReward with ratio 1.5 shows the hot time image and
// not the class one, while with ratio 1 it is the other way round. Types without an image here
// show no badge.
void RewardItemElement::SetType(eRewardItemType type, float evnetRatio) {
  using enum eRewardItemType;
  const bool isHotTime = evnetRatio > 1;
  SetActive(RewardEventImage, false);
  SetActive(ClassRewardImage, !isHotTime && type == ClassReward);
  SetActive(MissionRewardImage, !isHotTime && type == companionMission);
  SetActive(CampaignRankRewardImage, !isHotTime && type == CampaignRank);
  SetActive(HotTimeRewardImage, isHotTime);
  SetText(HotTimeRatiotext, "x" + Numbers::Write(evnetRatio));
}

void RewardItemElement::OnTooltip() {
  // Hands over the element itself, whose _itemid was set by Set.
  Global::PageManager()->AddWidget("Widgets/ItemToolTipWidget", Ref<RewardItemElement>(this));
}

ComponentParts RewardItemUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(RewardItemUIModule, _rewardItemElement, _arrows, _activateArrowCount);
  return {fields, {}};
}

void RewardItemUIModule::SetInfo(const RewardItemCollection& rewards) {
  elements_ = Global::UIManager()->GetListElementArray(_rewardItemElement, rewards.Count());
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    elements_[i]->Set(&rewards.GetList()[i]);
    // Each element opens 0.15 seconds after the one before it: the first after 0.15, the third
    // after 0.45.
    elements_[i]->Host()->Get<Box>()->openedAt = Time().sinceStart + 0.15 * static_cast<double>(i + 1);
  }
  // Reaching the limit is enough: with _activateArrowCount at 5, five rewards already show the
  // arrows.
  SetActive(_arrows, rewards.Count() >= _activateArrowCount);
}

ComponentParts RewardCompleteWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(RewardCompleteWidget, _notifyMessage, _rewardUIModule);
  return {fields, {}};
}

void RewardCompleteWidget::InitializeWidget(const Value& notificationEntity) {
  Widget::InitializeWidget(notificationEntity);
  const auto* const entity = notificationEntity.Get<NotificationEntity>();
  if (!entity) return OnRemoveSelf();
  // The widget may be initialized again while it is still open. If the earlier countdown went on,
  // a second notice arriving after two seconds would vanish one second later.
  StopTasks(this);
  StartCustomCoroutine(RemoveDelay());
  if (!entity->NotifyMessage.empty()) SetText(_notifyMessage, entity->NotifyMessage);
  const bool hasRewards = entity->RewardCollection && entity->RewardCollection->Count() > 0;
  // A notice may consist of its message alone; the row is hidden then, so that it doesn't show the
  // rewards of an earlier one.
  SetActive(_rewardUIModule, hasRewards);
  if (hasRewards && _rewardUIModule) _rewardUIModule->SetInfo(*entity->RewardCollection);
}

Task RewardCompleteWidget::RemoveDelay() {
  co_await Seconds(3);
  OnRemoveSelf();
}

void RewardCompleteWidget::FinalizeWidget() {
  Widget::FinalizeWidget();
  // Done on finalizing rather than after the delay, so it also happens when the widget is closed
  // in another way.
  Global::NotificationManager()->EventNotifyRefresh();
}
