/*
 * Shows what the next enchant level of an item gives and costs, and carries out the enchant. Set
 * looks the item up by uid_, draws the level and hands over to SetNext if there is a next step, or
 * to SetEnd if there is none. The button starts DelayEnchantItem, which turns the effects on,
 * waits and sends the request. Data changes don't redraw while that task runs. materials_ holds
 * the elements drawn last, so that ShowEffects can reach them.
 */
#include "screens/hero/ItemEnchantManagementWidget.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/ItemRequests.h"
#include "player/HeldItems.h"
#include "protocol/ItemTypes.h"
#include "protocol/PlayerState.h"
#include "screens/inventory/ItemLists.h"
#include "tables/Messages.h"
#include "tables/TableIndex.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"
#include "ui/items/ItemHead.h"

using Database::game::t_inventory;
using TBL::ItemTable::Item;
using TBL::ItemTable::ItemEnchant;
using UIExtension::TextExtension;
using UIExtension::Table::Item::Function;

ComponentParts ItemEnchantManagementWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(
      ItemEnchantManagementWidget, _large_itemicon, _small_itemicon, Itemname, _itemTitleBar, _needed,
      _materialItemElement, _materialDynamicList, _noMaterials, _buttonUIModule, _enchantCostObject,
      _maxLevelNoticeObject, _noEnchantInfoNoticeObject, _enchantCostImage, _enchantCostText, _itemAbilityTitleText,
      _itemAbilityValueText, _itemAbilityCompareAbilityState, _equipmentOptionStateElement, _enchantFxs);
  return {fields, {}};
}

void ItemEnchantManagementWidget::InitializeWidget(const Value& inventoryUid) {
  const auto* const uid = inventoryUid.Get<std::int64_t>();
  if (!uid) return OnRemoveSelf();
  uid_ = *uid;
  // DelayEnchantItem reads uid_ only when it sends. A task left from the item shown before would
  // otherwise go on and enchant the new one.
  StopTasks(this);
  Widget::InitializeWidget(inventoryUid);
  Set();
}

// The button stays off while the hammer swings: a second touch would pay for another level.
void ItemEnchantManagementWidget::OnCSChangeGameDataTable(const ChangedNames&) {
  // The task ends once it has handed the request over, so a change that arrives with the answer
  // finds it finished and is drawn.
  if (!enchanting_.IsRunning()) Set();
}

void ItemEnchantManagementWidget::Set() {
  // Comes first, while materials_ still refers to the elements whose effects may be on; SetNext
  // and SetEnd replace that list.
  ShowEffects(false);
  const auto item = DataExtension::Function::GetInventoryData(*Global::DataManager()->GameDataTable(), uid_);
  const auto row = item ? Item::Find(item->item_id) : nullptr;
  if (!row) return FinalizeWidget();
  const Ref<ItemIcon> icon = ItemHead{_large_itemicon, _small_itemicon, Itemname, _itemTitleBar}.Show(*item);
  const ItemEnchant* const next = Function::NextEnchant(*item);
  // An item of grade 3 whose next step has Enchant_lv 4 is drawn as +4, with the values of level
  // 4. Without a next step it's drawn with its own grade.
  const int level = next ? next->Enchant_lv : item->enchant_grade;
  if (icon) SetText(icon->EnchantedText, fmt::format("+{}", level));
  SetLevel(*row, level, next != nullptr);
  next ? SetNext(*item, *next) : SetEnd(*item);
  ShowMaterials(_materialDynamicList, _noMaterials, GameSlice::eItemType::ITEM_TYPE_MATERIAL_ITEM);
}

// Compared with the level before.
void ItemEnchantManagementWidget::SetLevel(const Item& item, int level, bool isNext) {
  const ItemOptionEntity main = Function::GetPrimaryOption(item, level);
  SetText(_itemAbilityTitleText, main.title);
  SetText(_itemAbilityValueText, main.valueText);
  // If the main option is 120 at the level shown and 100 one below, the difference is 20. Without
  // a next step the value is compared with itself, which gives 0, and the other options get an
  // empty list to compare with.
  const float before = isNext ? Function::GetPrimaryOption(item, level - 1).value : main.value;
  _itemAbilityCompareAbilityState.SetValue(main.title, main.value - before);
  EquipmentOptionStateElement::ShowAll(
      _equipmentOptionStateElement, Function::GetItemOptionEntitys(item, level, false),
      isNext ? Function::GetItemOptionEntitys(item, level - 1, false) : std::vector<ItemOptionEntity>());
}

void ItemEnchantManagementWidget::SetNext(const t_inventory& item, const ItemEnchant& next) {
  constexpr int kTooLittle = 140010;
  const HeldItems held;
  std::vector<MaterialItem> needed;
  for (std::size_t i = 0; i < next.Material_IDS.size(); ++i) {
    // Ids and quantities are parallel arrays, so both are read at the same index. An id without an
    // item row is skipped and asks for nothing.
    if (Item::Find(next.Material_IDS[i])) needed.emplace_back(next.Material_IDS[i], next.Material_quantitys[i]);
  }
  materials_ = MaterialItemElement::ShowAll(_materialItemElement, needed, AcquisitionLinkState::CharacterEquipment,
                                            item.item_uid);

  const bool isInCash = next.Require_cash > 0;
  // Cash goes before gold: with 5 cash and 1000 gold in the row, the price is 5 cash and the gold
  // isn't asked for. If both are 0, the price is 0 and the cost is hidden.
  const int money = isInCash ? kCash : kGold, price = isInCash ? next.Require_cash : next.Require_gold;
  if (const auto row = Item::Find(money)) UIExtension::ImageExtension::SetSprite(_enchantCostImage, row->Icon_path);
  SetText(_enchantCostText, Numbers::Format(std::int64_t{price}, "n0"));
  SetActive(_needed, !needed.empty());
  SetActive(_enchantCostObject, price > 0);
  SetActive(_maxLevelNoticeObject, false);
  SetActive(_noEnchantInfoNoticeObject, false);

  if (!_buttonUIModule) return;
  // Captures by reference because it's used only before this function returns. The button
  // callbacks below outlive the function, so they hold values or this.
  const auto isThere = [&](const MaterialItem& material) { return held[material.first] >= material.second; };
  const auto enchant = [this] { enchanting_ = StartTask(this, DelayEnchantItem()); };
  const auto offerShop = [isInCash] { OfferWealth(isInCash ? Wealth::Pearls : Wealth::Gold); };
  const auto refuse = [] { Global::UIManager()->ShowToast(TextExtension::GetText(kTooLittle)); };
  // The order matters: missing materials are listed before missing money, so a player who lacks
  // both is told of the materials. The last condition is always true and covers the case where
  // everything is there.
  _buttonUIModule->BindFirst({{!std::ranges::all_of(needed, isThere), false, {this, refuse}},
                              {!held.CanPay(money, price), false, {this, offerShop}},
                              {true, true, {this, enchant}}});
}

void ItemEnchantManagementWidget::SetEnd(const t_inventory& item) {
  constexpr int kHighest = 11000200, kNoEnchant = 160124;
  const auto steps = TableIndex<&ItemEnchant::Item_ID>::Find(item.item_id);
  // The step count includes the starting grade: with 11 rows the highest grade is 10. An item
  // without rows isn't at its highest but can't be enchanted, and gets the other notice.
  const bool isHighest = !steps.empty() && item.enchant_grade >= std::ssize(steps) - 1;
  materials_ = MaterialItemElement::ShowAll(_materialItemElement, {}, AcquisitionLinkState::None, -1);
  SetActive(_needed, false);
  SetActive(_enchantCostObject, false);
  SetActive(_maxLevelNoticeObject, isHighest);
  SetActive(_noEnchantInfoNoticeObject, !isHighest);
  if (!_buttonUIModule) return;
  _buttonUIModule->Lock(isHighest ? System::Linq::MessageExtentions::SystemMessage(kHighest, "")
                                  : TextExtension::GetText(kNoEnchant));
}

void ItemEnchantManagementWidget::ShowEffects(bool isOn) {
  for (const Ref<SceneObject>& effect : _enchantFxs) SetActive(effect, isOn);
  for (const auto& material : materials_) {
    if (material) material->SetFX(isOn);
  }
}

// A tab that is closed meanwhile doesn't ask any more.
Task ItemEnchantManagementWidget::DelayEnchantItem() {
  // The button keeps its enabled flag but loses its callback, so a touch during the wait starts no
  // second task.
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {});
  ShowEffects(true);
  // The effects stay on for at least half a second, and longer if another request is still being
  // processed.
  co_await Seconds(0.5);
  while (Global::NetworkManager()->IsNotworkProcessing()) co_await NextFrame();
  // Only a refused enchant redraws here; after a success that is left to OnCSChangeGameDataTable.
  const auto received = [this](std::int64_t, bool result) {
    if (!result) Set();
  };
  const auto failed = [this](GameSlice::eErrorCode code, const std::exception_ptr&) {
    // Turns the effects off and binds the button again before the error appears, so the player can
    // try once more.
    Set();
    Global::UIManager()->ShowError(code);
  };
  Requests<ItemRequests>().RequestEnchantItem(uid_, {this, received}, {this, failed});
}
