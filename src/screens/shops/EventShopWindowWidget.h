#pragma once
#include "ui/Widget.h"
#include "ui/controls/PriceTag.h"
#include "ui/rewards/RewardItemElement.h"

enum class eEventShopType { None = 0, Level = 1, Quest = 2, Character = 3, Item = 4 };

// What "Widgets/EventShopWindowWidget" is opened with: a row of the shop for that kind of event.
struct EventShopItemEntity {
  eEventShopType EventType = eEventShopType::None;
  int EventID = 0;
};

// Things that an event offers together for one price. Nothing opens it yet.
class EventShopWindowWidget : public Widget {
 public:
  Ref<RewardItemElementUIModule> _rewardItemElementUIModule;
  Ref<Text> titleText;
  Ref<PriceTag> priceText;

  void InitializeWidget(const Value& eventShopItemEntity) override;
  using Widget::InitializeWidget;
  void OnClickBuyEvent();
  static ComponentParts Parts();

 private:
  EventShopItemEntity offer_;
  int paidWith_ = 0, price_ = 0;
};
