/*
 * Shows the gem in a companion's socket beside the gems the player owns, and sends the requests to
 * put one in or take it out. Set is the one way to fill the screen, both at the start and after a
 * change of the data. It ends by clearing the choice, and from then on OnGemItemManagement follows
 * each touch and decides whether the chosen gem can be equipped.
 */
#include "screens/companions/CompanionJewelSettingWidget.h"

#include "core/Changes.h"
#include "core/Global.h"
#include "network/requests/CompanionRequests.h"
#include "player/HeldItems.h"
#include "protocol/ItemTypes.h"
#include "protocol/PlayerState.h"
#include "screens/inventory/ItemLists.h"
#include "tables/Messages.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"

using System::Linq::MessageExtentions;
using TBL::ItemTable::Item;

// Equipping and removing both name this same socket.
static constexpr int kSocket = 0;

ComponentParts CompanionJewelSettingWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionJewelSettingWidget, _companionSocketElement,
                                             _select_companionSocketElement, _notExistGemsMessage, _gemItemIvenElement,
                                             _equip_ButtonUIModule, _remove_ButtonUIModule, _remove_Costtext);
  return {fields, {}};
}

void CompanionJewelSettingWidget::InitializeWidget(const Value& characterId) {
  const int* const id = characterId.Get<int>();
  if (!id) return OnRemoveSelf();
  // Stored before Set, because the methods it calls read the character from here and not from an
  // argument.
  characterId_ = *id;
  Set();
  Widget::InitializeWidget(characterId);
}

void CompanionJewelSettingWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // The inventory or the companions may have changed after a request, and filling all of it again
  // shows the result. Any other change leaves the choice alone.
  if (HasAny(modifiedDataTypes, {"m_t_inventory_List", "m_t_companion_List"})) Set();
}

void CompanionJewelSettingWidget::Set() {
  if (_companionSocketElement) _companionSocketElement->Set(CompanionSocketElement::GemOf(characterId_).get());
  SetRemoveButtonUIModule();
  SetGemItemList();
  // Has to follow SetGemItemList, since it goes through the elements gathered there. A refresh
  // thus drops what was chosen.
  OnGemItemManagement(nullptr);
}

void CompanionJewelSettingWidget::SetRemoveButtonUIModule() {
  constexpr int kRemove = 10000049;
  const auto gem = CompanionSocketElement::GemOf(characterId_);
  SetActive(_remove_ButtonUIModule, gem != nullptr);
  // With an empty socket the button is hidden and there is no price to read.
  if (!gem || !_remove_ButtonUIModule) return;
  if (_remove_Costtext) _remove_Costtext->Show(kGold, gem->Removal_cost);
  const auto remove = [id = characterId_] {
    Requests<CompanionRequests>().RequestCompanionRemoveGem(id, kSocket, {}, ShowFailure());
  };
  const auto ask = [this, cost = gem->Removal_cost, remove] {
    const std::string question = MessageExtentions::SystemMessage(kRemove, "Remove? Cost:{0:n0}gold");
    Global::UIManager()->OnPopUp(ePopup::TwoBtn, StringUtil::Format(question, cost), {this, remove});
  };
  const auto offer = [] { OfferWealth(Wealth::Gold); };
  // Too little gold leads to the offer; otherwise a touch only asks, and the request hangs on the
  // answer to that popup.
  _remove_ButtonUIModule->BindFirst(
      {{!HeldItems().CanPay(kGold, gem->Removal_cost), false, {this, offer}}, {true, true, {this, ask}}});
}

void CompanionJewelSettingWidget::SetGemItemList() {
  constexpr auto kOrdinary = static_cast<int>(GameSlice::eItemGemType::ITEM_GEM_GENERAL);
  // Only gems of the general type are listed, so the message below can appear although the player
  // owns gems of other types.
  const auto gems = OwnedItems([](const Item& row) { return row.ItemType == kOrdinary; });
  gems_ = Global::UIManager()->GetListElementArray(_gemItemIvenElement, static_cast<int>(gems.size()));
  for (std::size_t i = 0; i < gems_.size(); ++i) {
    gems_[i]->Set(gems[i], {this, &CompanionJewelSettingWidget::OnGemItemManagement});
  }
  SetActive(_notExistGemsMessage, gems.empty());
}

void CompanionJewelSettingWidget::OnGemItemManagement(const Inventory& gem) {
  constexpr int kRemoveFirst = 11003;
  for (const auto& each : gems_) each->SetChosen(gem);
  // No gem and a gem without a table row end alike: the preview and the equip button are hidden.
  const auto row = gem ? Item::Find(gem->item_id) : nullptr;
  if (_select_companionSocketElement) _select_companionSocketElement->Set(row.get());
  SetActive(_select_companionSocketElement, row != nullptr);
  SetActive(_equip_ButtonUIModule, row != nullptr);
  if (!row || !_equip_ButtonUIModule) return;
  // A filled socket locks the button with a message, so a gem is never replaced directly; the old
  // one has to be removed first.
  if (CompanionSocketElement::GemOf(characterId_)) {
    return _equip_ButtonUIModule->Lock(UIExtension::TextExtension::GetMessageText(kRemoveFirst));
  }
  const auto equip = [id = characterId_, uid = gem->item_uid] {
    Requests<CompanionRequests>().RequestCompanionEquipGem(id, kSocket, uid, {}, ShowFailure());
  };
  _equip_ButtonUIModule->SetButtonAction(true, {this, equip});
}
