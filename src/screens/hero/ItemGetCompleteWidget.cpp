/*
 * Tells the player how many of a tracked item he holds against the number he wanted, and offers a
 * way back to the screen that needs it. TargetOf turns the link state into a screen path with its
 * data, and the button closes this widget and opens that screen. A state without a screen gives an
 * empty path, which turns the button off.
 */
#include "screens/hero/ItemGetCompleteWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "player/DataExtension.h"
#include "player/HeldItems.h"
#include "player/NotificationManager.h"
#include "ui/ScreenLinks.h"
#include "ui/data/CharacterManagementDataType.h"
#include "ui/data/ItemReinforcementTargetInfo.h"

namespace {

struct Target {
  std::string path;  // empty for none
  Value data;
};

Target TargetOf(const TrackingItemData& tracked) {
  using enum AcquisitionLinkState;
  const auto tab = [](CharacterManagementType type) { return CharacterManagementDataType{type}; };
  switch (tracked.acquisitionLinkState) {
    case CharacterSkill:
      return {"CharacterManagementPage", tab(CharacterManagementType::skill)};
    case CharacterEquipment: {
      const auto item =
          DataExtension::Function::GetInventoryData(*Global::DataManager()->GameDataTable(), tracked.invenuid);
      // The item to be enchanted may be gone from the inventory by now; the inventory tab is
      // opened instead.
      if (!item) return {"CharacterManagementPage", tab(CharacterManagementType::inven)};
      return {"Widgets/ItemReinforcementWidget",
              ItemReinforcementTargetInfo(ItemReinforcementToggleType::enchant, *item)};
    }
    case Companion:
      return {"CompanionManagementPage1", {}};
    case Smithy:
      return {"SmithyPage", {}};
    default:
      return {};
  }
}

}  // namespace

ComponentParts ItemGetCompleteWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(ItemGetCompleteWidget, _itemIcon, _countText, _nameText, _buttonUIModule);
  return {fields, {}};
}

void ItemGetCompleteWidget::InitializeWidget(const Value& trackingItemData) {
  const auto* const tracked = trackingItemData.Get<TrackingItemData>();
  if (!tracked) return OnRemoveSelf();
  Set(*tracked);
  Widget::InitializeWidget(trackingItemData);
}

void ItemGetCompleteWidget::Set(const TrackingItemData& tracked) {
  const auto item = TBL::ItemTable::Item::Find(tracked.itemid);
  if (_itemIcon) _itemIcon->SetIconByTable(item.get());
  SetText(_nameText, item ? item->Name : "");
  // With 1250 held and 2000 wanted this reads 1,250/2,000, the first number in green.
  SetText(_countText, StringUtil::Format("<color=green>{0:n0}</color>/{1:n0}", HeldItems()[tracked.itemid],
                                         std::int64_t{tracked.targetcount}));
  const Target target = TargetOf(tracked);
  // Holds its own copy of the target, since the local one is gone by the time the button is
  // touched.
  const auto leave = [this, target] {
    OnRemoveSelf();
    if (!target.path.empty()) OpenScreen(target.path, target.data);
  };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(!target.path.empty(), {this, leave});
}

void ItemGetCompleteWidget::FinalizeWidget() {
  Widget::FinalizeWidget();
  Global::NotificationManager()->EventNotifyRefresh();
}

void ItemGetCompleteWidget::OnRemoveSelf() {
  // Tracking ends here and not in FinalizeWidget, which itself only asks for a refresh of the
  // notifications.
  Global::NotificationManager()->ClearTrackingItemEvent();
  Widget::OnRemoveSelf();
}
