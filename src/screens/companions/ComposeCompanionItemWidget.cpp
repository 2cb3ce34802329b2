/*
 * Shows an item for a companion's promotion with its price and materials, and has it made and put
 * on. Set draws everything for one slot and is run again by the arrows, by changes of the player's
 * data and after a failure. Making goes from ManufactureItem through a second of effects in
 * DelayEnchantItem to Ask, and the answer ends in Received. isMaking_ covers that second and
 * isAsked_ the first request, while the ContentsManager remembers the slot and the companion
 * beyond the life of this widget.
 */
#include "screens/companions/ComposeCompanionItemWidget.h"

#include "core/Changes.h"
#include "core/Global.h"
#include "network/requests/CompanionRequests.h"
#include "player/CompanionMangementUtility.h"
#include "player/ContentsManager.h"
#include "player/Item.h"
#include "protocol/Companions.h"
#include "tables/TableIndex.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"

using TBL::ItemTable::Item;
using UIExtension::TextExtension;

ComponentParts ComposeCompanionItemWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ComposeCompanionItemWidget, _targetItemIcon, _materialItemElement, _materialItemObject,
              _manufactureCompleteObject, _itemNameText, _itemOptionText, _itemGradeText, _goldText, _cashText,
              _ComposeButtonUIModule, _changeButtonUIModules);
  return {fields, {}};
}

void ComposeCompanionItemWidget::InitializeWidget(const Value& composeCompanionItemData) {
  const auto* const data = composeCompanionItemData.Get<ComposeCompanionItemData>();
  // Leaves before data_ is filled, so a later change of data finds it empty and does nothing.
  if (!data || !Item::Find(data->GettargetItemid())) return OnRemoveSelf();
  data_.emplace(*data);
  isMaking_ = isAsked_ = false;
  Set(data->GetEquipIdx());
  Widget::InitializeWidget(composeCompanionItemData);
}

void ComposeCompanionItemWidget::FinalizeWidget() {
  // Once the request is out isMaking_ is false, and the remembered slot outlasts the closing.
  if (isMaking_) Forget();  // nothing has been asked for yet
  Widget::FinalizeWidget();
}

void ComposeCompanionItemWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  if (data_ && HasAny(modifiedDataTypes, {"m_t_player", "m_t_inventory_List", "m_t_companion_List"})) Set(slot_);
}

bool ComposeCompanionItemWidget::IsWorn(int slot) const {
  const auto companion = CompanionMangementUtility::Owned(data_->GetCompanionID());
  // A slot past the end of the list counts as not worn: with two entries, slot 3 gives false
  // instead of a read out of range.
  return companion && slot < std::ssize(companion->promotion_equip) &&
         companion->promotion_equip[static_cast<std::size_t>(slot)];
}

void ComposeCompanionItemWidget::Set(int slot) {
  // Comes first, because TargetItem and the three steps at the end read slot_. The item of the
  // slot must be in the tables, as it is used unchecked.
  slot_ = slot;
  const auto item = Item::Find(TargetItem());
  if (_targetItemIcon) _targetItemIcon->SetIconByTable(item.get());
  SetText(_itemNameText, item->Name);
  const ItemOptionEntity option = UIExtension::Table::Item::Function::GetPrimaryOption(*item, 0);
  SetText(_itemOptionText, option.title.empty() ? "" : option.title + " " + option.valueText);
  SetText(_itemGradeText, data_->GetCompanionGrowthData()->Description);
  UIExtension::SetColor(_itemGradeText,
                        UIGlobalReferValue::GetTextGradeColor(UIManager::GetGradeType(item->Item_grade)));
  if (_goldText) _goldText->Show(kGold, item->Manufacture_gold);
  if (_cashText) _cashText->Show(kCash, item->Manufacture_cash);
  // Gold is shown even at 0, cash only when the item costs some.
  SetActive(_cashText, item->Manufacture_cash > 0);
  SetMaterial();
  SetChangeButtons();
  Set_ComposeButtonUIModule();
}

void ComposeCompanionItemWidget::SetMaterial() {
  using TBL::ItemTable::ItemManufacture;
  std::vector<MaterialItem> materials;
  // A negative DesignScroll_ID means that no materials are listed; the empty list is still handed
  // on, in place of the one before.
  if (Item::Find(TargetItem())->DesignScroll_ID >= 0) {
    for (const ItemManufacture* line : TableIndex<&ItemManufacture::Subject_item_ID>::Find(TargetItem())) {
      materials.emplace_back(line->Material_item_ID, line->Material_quantity);
    }
  }
  // Kept for DelayEnchantItem, which lights these elements up.
  materials_ = MaterialItemElement::ShowAll(_materialItemElement, materials, AcquisitionLinkState::Companion, -1);
}

// Past slots without an item that the tables know.
void ComposeCompanionItemWidget::SetChangeButtons() {
  const auto items = data_->GetitemList();
  const int count = static_cast<int>(items.size());
  for (int side = 0; side < std::ssize(_changeButtonUIModules) && side < 2; ++side) {
    // Going back is done by adding count - 1, since a negative number would stay negative under %.
    // With 6 items, slot 0 leads back to (0 + 5) % 6 = 5 and on to 1.
    const int step = side == 0 ? count - 1 : 1;
    int other = slot_;
    do other = (other + step) % count;
    while (other != slot_ && !Item::Find(items[static_cast<std::size_t>(other)]));
    _changeButtonUIModules[static_cast<std::size_t>(side)]->SetButtonAction(true,
                                                                            {this, [this, other] { Set(other); }});
  }
}

void ComposeCompanionItemWidget::Set_ComposeButtonUIModule() {
  constexpr int kWornAlready = 130091, kTooLittle = 11000202;
  const bool isWorn = IsWorn(slot_);
  SetActive(_manufactureCompleteObject, isWorn);
  SetActive(_materialItemObject, !isWorn);
  if (!_ComposeButtonUIModule) return;
  const auto offer = [this](Wealth missing) -> Callback<> { return {this, [missing] { OfferWealth(missing); }}; };
  const auto tell = [this](std::string text) -> Callback<> {
    return {this, [text = std::move(text)] { Global::UIManager()->ShowToast(text); }};
  };
  const auto item = Item::Find(TargetItem());
  const HeldItems held;
  const bool isOwned = CompanionMangementUtility::Owned(data_->GetCompanionID()) != nullptr;
  // The order matters, as the first row that applies decides. Lacks are looked at only when the
  // item can't be made, and gold goes before cash: whoever is short of both is offered gold. The
  // last row applies to whatever remains, such as missing materials.
  _ComposeButtonUIModule->BindFirst({{!isOwned, false, {}},
                                     {isWorn, false, tell(TextExtension::GetText(kWornAlready))},
                                     {CompanionMangementUtility::Function::GetManafacture(TargetItem(), held),
                                      true,
                                      {this, &ComposeCompanionItemWidget::ManufactureItem}},
                                     {!held.CanPay(kGold, item->Manufacture_gold), false, offer(Wealth::Gold)},
                                     {!held.CanPay(kCash, item->Manufacture_cash), false, offer(Wealth::Pearls)},
                                     {true, false, tell(TextExtension::GetMessageText(kTooLittle))}});
}

// ---- Making it

void ComposeCompanionItemWidget::ManufactureItem() {
  // A second touch during the effects or while the first answer is awaited must not start another
  // request.
  if (isMaking_ || isAsked_) return;
  ContentsManager& remembered = *Global::ContentsManager();
  remembered._Companion_promotion_equip_index = slot_;
  remembered._Companion_promotion_character_id = data_->GetCompanionID();
  isMaking_ = true;
  StartCustomCoroutine(DelayEnchantItem(slot_));
}

// The slot comes as a copy, so an arrow pressed during the second doesn't change which item is
// asked for.
Task ComposeCompanionItemWidget::DelayEnchantItem(int slot) {
  for (const auto& material : materials_) material->SetFX(true);
  co_await Seconds(1);
  // Both flags change before Ask, so that closing the widget from now on keeps the remembered slot
  // and Received knows the first answer.
  isMaking_ = false;
  isAsked_ = true;
  Ask(slot);
}

void ComposeCompanionItemWidget::Ask(int slot) {
  const auto received = [this](int, int equipIndex, bool result) { Received(equipIndex, result); };
  const auto failed = [this](GameSlice::eErrorCode code, const std::exception_ptr&) {
    // Puts everything back so that the player can try again; Set draws the slot now on show, which
    // may differ from the one asked for.
    Forget();
    isAsked_ = false;
    Set(slot_);
    Global::UIManager()->ShowError(code);
  };
  Requests<CompanionRequests>().RequestCompanionEquipItem(data_->GetCompanionID(), slot, {this, received},
                                                          {this, failed});
}

// A server may make the item with the first request and have it put on with a second one.
void ComposeCompanionItemWidget::Received(int slot, bool result) {
  const int item = data_->GetitemList()[static_cast<std::size_t>(slot)];
  if (!result) Forget();
  // Setting isAsked_ to false in the test allows one repeat at most. If slot 3 isn't worn after
  // the first answer but its item is held, Ask(3) runs again; the second answer finds false and
  // goes on to close.
  if (result && std::exchange(isAsked_, false) && !IsWorn(slot) && HeldItems()[item] > 0) return Ask(slot);
  isAsked_ = false;
  if (IsActive) OnRemoveSelf();  // the player may have closed it meanwhile
}

// Slots count from 0, so -1 stands for none. The remembered companion stays as he is.
void ComposeCompanionItemWidget::Forget() { Global::ContentsManager()->_Companion_promotion_equip_index = -1; }
