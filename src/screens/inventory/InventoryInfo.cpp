/*
 * Fills the panel that describes one stack, and binds the buttons for what can be done with it.
 * Set keeps the stack in inventory_, and the buttons read it from there when they are pressed. For
 * a random box OnUseItem goes on: it has HasRoom check the bag, sends the request to open the box,
 * and shows what was drawn as rewards.
 */
#include "screens/inventory/InventoryInfo.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/ItemRequests.h"
#include "player/HeldItems.h"
#include "protocol/Player.h"
#include "screens/inventory/InventoryList.h"
#include "tables/Messages.h"
#include "tables/TableIndex.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/AcquisitionPathData.h"
#include "ui/items/ItemHead.h"
#include "ui/items/SocketItemElement.h"
#include "ui/rewards/RewardItemCollection.h"

using TBL::ItemTable::Item;
using TBL::ItemTable::RandomBoxGroup;
using UIExtension::TextExtension;
using enum GameSlice::eItemGemType;

namespace {

constexpr int kBox = static_cast<int>(GameSlice::eItemType::ITEM_TYPE_RANDOM_BOX);

// The names of the item types, in runs.
struct TypeNames {
  // Both ends belong to the run. The name is the text id of its first type, and the following
  // types take the ids that follow.
  int first, last, name;
};
constexpr TypeNames typeNames[] = {{1, 5, 160145},     {101, 105, 160152}, {106, 106, 160156},
                                   {201, 207, 160158}, {301, 306, 160165}, {5000, 5000, 160171}};

std::string NameOfType(int itemType) {
  for (const TypeNames& names : typeNames) {
    if (itemType >= names.first && itemType <= names.last) {
      // Type 203 is two after the start of the run from 201, so its text is 160158 + 2 = 160160.
      return TextExtension::GetText(names.name + itemType - names.first);
    }
  }
  // A type in none of the runs, such as 107, is left without a name.
  return "";
}

std::string Describe(const Item& item) {
  const auto type = static_cast<GameSlice::eItemGemType>(item.ItemType);
  // Tested first, so that the general gem gets its own line of effect whatever the range below
  // covers.
  if (type == ITEM_GEM_GENERAL) return SocketItemElement::EffectOf(item, item.ItemType) + "\n" + item.Description;
  // Relies on the gem types from ruby to amber having numbers in one unbroken run.
  if (type < ITEM_GEM_RUBY || type > ITEM_GEM_AMBER) return item.Description;
  return GeneralClassForUI::ItemForUI::GetAttribGemAbilityString(item) + "\n" + item.Description;
}

}  // namespace

ComponentParts InventoryInfo::Parts() {
  static constexpr Member fields[] =
      MEMBERS(InventoryInfo, _nameText, _gradeText, _typeText, _descText, _gradeImage, _itemIcon, _sellButtonUIModule,
              _acquisitionPathButtonUIModule, _useButtonUIModule);
  return {fields, {}};
}

void InventoryInfo::Set(const OwnedItem& inventory) {
  const auto row = Item::Find(inventory->item_id);
  // Hides the panel and leaves inventory_ as it was.
  if (!row) return OnHide();
  inventory_ = inventory;
  // The panel has no large icon, hence the null.
  ItemHead{nullptr, _itemIcon, _nameText, _gradeImage}.Show(*inventory);
  SetText(_typeText, NameOfType(row->ItemType));
  SetText(_descText, Describe(*row));
  const auto bind = [this](const Ref<ButtonUIModule>& button, auto action) {
    if (button) button->SetButtonAction(true, {this, action});
  };
  bind(_sellButtonUIModule, [this] { OpenScreen("Widgets/InvenIndividualSalesWidget", inventory_); });
  // After the binding, so that the lock has the last word. The price of a single piece is 0 just
  // when the item has no selling price.
  if (_sellButtonUIModule && PriceOf(*inventory, 1) == 0) _sellButtonUIModule->Lock(NobodyBuysIt());
  bind(_acquisitionPathButtonUIModule, [this] {
    OpenScreen("Widgets/AcquisitionPathWidget",
               AcquisitionPathData(inventory_->item_id, AcquisitionPathData::kNoTarget, AcquisitionLinkState::None));
  });
  SetActive(_useButtonUIModule, row->ItemType == kBox);
  bind(_useButtonUIModule, [this] { OnUseItem(); });
  SetActive(Host(), true);
}

// As if all came that may be in it. Money needs no room.
bool InventoryInfo::HasRoom(const Item& box) const {
  const auto& player = *Global::DataManager()->GameDataTable();
  std::int64_t most = 0;
  for (const int group : box.RandomBoxGroup_NO) {
    for (const RandomBoxGroup* entry : TableIndex<&RandomBoxGroup::RandomItemGroup_NO>::Find(group)) {
      const bool isMoney = entry->Item_ID == kGold || entry->Item_ID == kCash;
      // Counts a place for each piece, as if none could join a stack: entries of 3 and 2 pieces
      // add 5. Group 0 adds nothing.
      if (group != 0 && !isMoney) most += entry->Item_Quantity;
    }
  }
  // With a limit of 100 and 5 pieces to come, 95 stacks still pass and 96 don't. The stack of the
  // box itself counts as staying. A box with nothing but money passes even when the bag is full.
  return most == 0 || std::ssize(player.m_t_inventory_List) + most <= player.m_t_limit->inventory_max;
}

void InventoryInfo::OnUseItem() {
  constexpr int kNoRoom = 11000157, kTheBoxHeld = 130322;
  const auto row = inventory_ ? Item::Find(inventory_->item_id) : nullptr;
  // This method is public and can be called without a stack or with another item, so the type is
  // checked again here.
  if (!row || row->ItemType != kBox) return;
  if (!HasRoom(*row)) {
    return Global::UIManager()->OnPopUp(ePopup::OneBtn, System::Linq::MessageExtentions::SystemMessage(kNoRoom, ""));
  }
  const auto received = [](bool result, const List<int>& drawn) {
    if (!result && Global::NetworkManager()->IsAnswerLost()) return;  // the bag shows what became of it
    if (!result) return Global::UIManager()->ShowError(GameSlice::eErrorCode::FAILURE);
    const auto rewards = std::make_shared<RewardItemCollection>();
    // The answer names entries of the box table, not items; an id without an entry is passed over.
    for (const int id : drawn) {
      const auto entry = RandomBoxGroup::Find(id);
      if (entry) rewards->Additem(entry->Item_ID, entry->Item_Quantity, eRewardItemType::RandomBoxReward);
    }
    Global::UIManager()->ShowRewards(TextExtension::GetText(kTheBoxHeld), rewards);
  };
  Requests<ItemRequests>().RequestItemRandomBoxOpen(inventory_->item_uid, 1, {this, received}, ShowFailure());
}
