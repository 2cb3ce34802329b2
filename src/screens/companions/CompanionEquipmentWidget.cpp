/*
 * Shows the items that a companion's present growth row asks for, the promotion itself and the gem
 * in his socket. InitializeWidget checks the character and then fills the three parts separately,
 * each of which looks up the owned companion again. A companion who isn't owned is still shown, as
 * if at promotion level 0, but his buttons are locked or answer with a toast. Touching an item
 * opens the screen that composes it, and the promotion button sends the request only when
 * everything is worn and paid for.
 */
#include "screens/companions/CompanionEquipmentWidget.h"

#include "core/Global.h"
#include "network/requests/CompanionRequests.h"
#include "player/CompanionMangementUtility.h"
#include "player/ContentsManager.h"
#include "protocol/Companions.h"
#include "tables/CompanionGrowthTable.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"
#include "ui/data/ComposeCompanionItemData.h"

using CompanionMangementUtility::Owned;
using TBL::ItemTable::Item;
using UIExtension::TextExtension;

// One text for whatever needs an owned companion: the toast of an item and the lock on the
// promotion and socket buttons.
static constexpr int kSummonFirst = 130166;

// The growth row at the companion's promotion level, or at level 0 if he isn't owned. It can be
// null, and the callers here test for that.
static const CompanionMangementUtility::CompanionGrowth* PresentGrowth(int characterid) {
  const auto companion = Owned(characterid);
  return CompanionMangementUtility::GrowthAt(characterid, companion ? companion->promotion_level : 0);
}

// ---- An item

ComponentParts PromotionItemElement::Parts() {
  static constexpr Member fields[] = MEMBERS(PromotionItemElement, _itemicon, _lockmark, _notifymark, _buttonUIModule,
                                             _itemNameText, _itemOptionText, _itemGradeText, _fxObj);
  return {fields, {}};
}

// The item must be in the table, since its row is read without a test; SetPromotionItems leaves
// unknown ones out beforehand.
void PromotionItemElement::Set(int characterid, int equip_index, int itemid, bool enable) {
  const auto item = Item::Find(itemid);
  SetActive(_lockmark, !enable);
  SetActive(_notifymark, !enable && Owned(characterid) && CompanionMangementUtility::Function::GetManafacture(itemid));
  if (_itemicon) _itemicon->SetIconByTable(item.get());
  SetText(_itemNameText, item->Name);
  const ItemOptionEntity option = UIExtension::Table::Item::Function::GetPrimaryOption(*item, 0);
  // Without an option the text is empty instead of a single space.
  SetText(_itemOptionText, option.title.empty() ? "" : option.title + " " + option.valueText);
  const auto* const growth = PresentGrowth(characterid);
  SetText(_itemGradeText, growth ? growth->Description : "");
  UIExtension::SetColor(_itemGradeText,
                        UIGlobalReferValue::GetTextGradeColor(UIManager::GetGradeType(item->Item_grade)));
  // Each filling starts with the effect off, so SetPromotionItems may switch it on only after Set.
  Set_fxObj(false);
  const auto make = [this, characterid, equip_index, itemid] { OnItemManafacture(characterid, equip_index, itemid); };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, make});
}

void PromotionItemElement::OnItemManafacture(int characterid, int equip_index, int itemid) {
  // Ownership is looked up at the touch, not when the button was bound, and so is the growth row
  // below.
  if (!Owned(characterid)) return Global::UIManager()->ShowToast(TextExtension::GetText(kSummonFirst));
  const auto* const growth = PresentGrowth(characterid);
  if (!growth) return;
  OpenScreen("Widgets/ComposeCompanionItemWidget",
             ComposeCompanionItemData(TBL::CompanionGrowthTable::CompanionGrowth::Find(growth->Index), characterid,
                                      equip_index, itemid));
}

// ---- All of them

ComponentParts CompanionEquipmentWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionEquipmentWidget, _companionThumnailListElement, _promotionItemElement, _companionSocketElement,
              _managedSocketItemButtonUIModule, _promotionButtonUIModule, _promotionMaxButtonUIModule,
              _promotionCostText, _nextRankObject);
  return {fields, {}};
}

void CompanionEquipmentWidget::InitializeWidget(const Value& characterId) {
  const int* const id = characterId.Get<int>();
  const auto row = id ? TBL::CharacterTable::Character::Find(*id) : nullptr;
  // A value that isn't an integer, or a character the table lacks, removes the widget before
  // anything is filled.
  if (!row) return OnRemoveSelf();
  if (_companionThumnailListElement) _companionThumnailListElement->Set(row, {});
  SetPromotionItems(*id);
  SetPromotionButtonUIModule(*id);
  SetSocketItemElement(*id);
  Widget::InitializeWidget(characterId);
}

// Each element keeps the slot of its item, also after one that the tables don't know.
void CompanionEquipmentWidget::SetPromotionItems(int characterid) {
  std::vector<std::pair<int, int>> items;  // slot and item
  if (const auto* const growth = PresentGrowth(characterid)) {
    for (int slot = 0; slot < std::ssize(growth->PromotionItem_ID); ++slot) {
      const int item = growth->PromotionItem_ID[static_cast<std::size_t>(slot)];
      // The slot travels with the item because the list can have gaps: with an unknown item in
      // slot 1 of three, the pairs hold slots 0 and 2, and the second element still stands for
      // slot 2.
      if (Item::Find(item)) items.emplace_back(slot, item);
    }
  }
  const auto companion = Owned(characterid);
  // Slots beyond the end of promotion_equip count as not worn, as do all slots of a companion who
  // isn't owned.
  const auto isWorn = [&companion](int slot) {
    return companion && slot < std::ssize(companion->promotion_equip) &&
           companion->promotion_equip[static_cast<std::size_t>(slot)];
  };
  ContentsManager& remembered = *Global::ContentsManager();
  const auto elements = Global::UIManager()->GetListElementArray(_promotionItemElement, static_cast<int>(items.size()));
  for (std::size_t i = 0; i < elements.size(); ++i) {
    const auto [slot, item] = items[i];
    elements[i]->Set(characterid, slot, item, isWorn(slot));
    // The remembered slot must belong to this character and be worn by now; until then the memory
    // is kept for a later filling.
    const bool isNew = remembered._Companion_promotion_equip_index == slot &&
                       remembered._Companion_promotion_character_id == characterid && isWorn(slot);
    if (!isNew) continue;
    // No slot is -1, so the effect shows once and not again at the next filling.
    remembered._Companion_promotion_equip_index = -1;
    elements[i]->Set_fxObj(true);
  }
}

void CompanionEquipmentWidget::SetPromotionButtonUIModule(int characterid) {
  constexpr int kIsHighest = 160452, kWearAllFirst = 160267;
  const auto companion = Owned(characterid);
  const auto* const present = PresentGrowth(characterid);
  // Needs both the companion and his growth row; if either is missing, the ordinary promotion
  // button stays in view.
  const bool isHighest = companion && present && companion->promotion_level >= present->Promotion_max;
  SetActive(_promotionButtonUIModule, !isHighest);
  SetActive(_promotionMaxButtonUIModule, isHighest);
  SetActive(_nextRankObject, !isHighest);
  if (isHighest) {
    if (_promotionMaxButtonUIModule) _promotionMaxButtonUIModule->Lock(TextExtension::GetText(kIsHighest));
    return;
  }
  // The price is that of the level to be reached: level 1 for a companion who isn't owned, level 4
  // for one at level 3. Without such a row it shows 0.
  const auto* const next =
      CompanionMangementUtility::GrowthAt(characterid, companion ? companion->promotion_level + 1 : 1);
  const int cost = next ? next->Promotion_Gold : 0;
  if (_promotionCostText) _promotionCostText->Show(kGold, cost);
  if (!_promotionButtonUIModule) return;
  if (!companion) return _promotionButtonUIModule->Lock(TextExtension::GetText(kSummonFirst));
  const auto refuse = [] { Global::UIManager()->ShowToast(TextExtension::GetText(kWearAllFirst)); };
  const auto offer = [] { OfferWealth(Wealth::Gold); };
  const auto promote = [characterid] {
    Requests<CompanionRequests>().RequestCompanionUpGrade(characterid, {}, ShowFailure());
  };
  // The order of the cases matters: items not yet worn are told of before missing gold, and the
  // last case, which holds at all times, sends the request.
  _promotionButtonUIModule->BindFirst(
      {{!CompanionMangementUtility::Function::WearsAll(*companion), false, {this, refuse}},
       {!HeldItems().CanPay(kGold, cost), false, {this, offer}},
       {true, true, {this, promote}}});
}

void CompanionEquipmentWidget::SetSocketItemElement(int characterid) {
  if (_companionSocketElement) _companionSocketElement->Set(CompanionSocketElement::GemOf(characterid).get());
  if (!_managedSocketItemButtonUIModule) return;
  if (!Owned(characterid)) return _managedSocketItemButtonUIModule->Lock(TextExtension::GetText(kSummonFirst));
  const auto open = [characterid] { OpenScreen("Widgets/CompanionJewelSettingWidget", characterid); };
  _managedSocketItemButtonUIModule->SetButtonAction(true, {this, open});
}
