#pragma once
#include "player/EventPopups.h"
#include "ui/Widget.h"
#include "ui/icons/ItemIcon.h"
#include "ui/rewards/RewardItemCollection.h"

// One reward: its icon, how many, its name, and a badge for where it comes from.
class RewardItemElement : public Component {
 public:
  Ref<ItemIcon> Itemicon;
  Ref<Image> ItemImage;  // where there is no icon
  Ref<Text> ItemCounttext, ItemNametext;
  Ref<SceneObject> RewardEventImage, ClassRewardImage, MissionRewardImage, CampaignRankRewardImage, HotTimeRewardImage;
  Ref<Text> HotTimeRatiotext;
  int _itemid = 0;  // what the tooltip tells of

  virtual void Set(const RewardItemEntity* entity);  // null hides it
  void SetType(eRewardItemType type, float evnetRatio);
  void OnTooltip();
  static ComponentParts Parts();
};

// The same without its name, for narrow rows.
class RewardItemPicture : public RewardItemElement {};

// A row of rewards, with arrows where there are more than it can show. Where its element has an `enter`, they come one
// after another.
class RewardItemUIModule : public Component {
 public:
  Ref<RewardItemElement> _rewardItemElement;  // made as often as needed
  Ref<SceneObject> _arrows;
  int _activateArrowCount = 0;

  void SetInfo(const RewardItemCollection& rewards);
  const std::vector<Ref<RewardItemElement>>& Elements() const { return elements_; }
  static ComponentParts Parts();

 private:
  std::vector<Ref<RewardItemElement>> elements_;
};

// Whether a row of rewards scrolls is its layout's choice.
using RewardItemElementUIModule = RewardItemUIModule;

// Shows what was received, for three seconds. Then the next notice has its turn.
class RewardCompleteWidget : public Widget {
 public:
  Ref<Text> _notifyMessage;
  Ref<RewardItemUIModule> _rewardUIModule;

  void InitializeWidget(const Value& notificationEntity) override;
  void FinalizeWidget() override;
  static ComponentParts Parts();

 private:
  Task RemoveDelay();
};
