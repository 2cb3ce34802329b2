#pragma once
#include "tables/CompanionGrowthTable.h"

#include <span>

// What "Widgets/ComposeCompanionItemWidget" is opened with: the item that was touched among those that a companion's
// promotion asks for.
class ComposeCompanionItemData {
 public:
  using CompanionGrowth = TBL::CompanionGrowthTable::CompanionGrowth;

  ComposeCompanionItemData(CompanionGrowth::Handle tbl_CompanionGrowth, int companion_id, int equip_idx,
                           int targetItemid)
      : growth_(std::move(tbl_CompanionGrowth)),
        companionId_(companion_id),
        equipIndex_(equip_idx),
        targetItemId_(targetItemid) {}

  const CompanionGrowth::Handle& GetCompanionGrowthData() const { return growth_; }
  std::span<const int> GetitemList() const { return growth_->PromotionItem_ID; }  // in the order of their slots
  int GetCompanionID() const { return companionId_; }
  int GetEquipIdx() const { return equipIndex_; }
  int GettargetItemid() const { return targetItemId_; }

 private:
  CompanionGrowth::Handle growth_;
  int companionId_;
  int equipIndex_;
  int targetItemId_;
};
