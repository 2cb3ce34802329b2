#pragma once
#include "screens/campaign/CampaignListItem.h"
#include "ui/lists/DynamicListGrid.h"

// A stage of a hunting list: the same entry as in a chapter, in a list that makes only those that can be seen.
class HuntingListItemWidget : public DynamicListElement {
 public:
  using Stage = CampaignListItem::Stage;

  Ref<CampaignListItem> _item;

  void SetInfo(const Stage& stage, int partyPower, Callback<const Stage&> action);
  void OnClick();  // as the player does
  void Mark(bool isPicked);
  static ComponentParts Parts();
};

class HuntingList : public DynamicListGrid {
 public:
  using Stage = CampaignListItem::Stage;

  // Begins at the stage of that index, and picks it if it is asked to; -1 begins at the start.
  void Set(std::vector<Stage> stages, Callback<const Stage&> action, int focusingIndex = -1,
           bool autoSelecting = false);
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;
  void Mark(const Ref<DynamicListElement>& element, bool isChosen) override;
  void OnDisSelect() { Choose(-1); }

 private:
  std::vector<Stage> stages_;
  Callback<const Stage&> action_;
  int focusingIndex_ = -1, partyPower_ = 0;
  bool autoSelecting_ = false;  // once
};
