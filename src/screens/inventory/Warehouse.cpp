/*
 * Puts stacks of the bag and of the shared storage into one common form, sends the requests that
 * move them or enlarge the storage, and finds the storage's steps from its present limit.
 * PrivateInventory and PublicInventory record the side on which a stack lies, and OnClickEvent
 * chooses the request by that side. Answers come back through callbacks, which tell the player of
 * a success.
 */
#include "screens/inventory/Warehouse.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/QuestRequests.h"
#include "player/HeldItems.h"
#include "protocol/PlayerState.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::SharingStorageTable::SharingStorage;

namespace WareHouseContainer {

static void Tell(int text) { Global::UIManager()->OnPopUp(ePopup::OneBtn, UIExtension::TextExtension::GetText(text)); }

// The callback belongs to the root object of the UI rather than to a screen. The two numbers of
// the answer aren't used, and a false result shows nothing here.
static Callback<int, int, bool> WhenMoved(int text) {
  return {Global::UIManager()->RootObject(), [text](int, int, bool result) {
            if (result) Tell(text);
          }};
}

ISharingInvenCommunicator PrivateInventory(const Database::game::t_inventory& item) {
  return {eWareHouseType::Private, item.item_uid, item.item_id, item.count, 130266, 110126};
}

// ItemUID holds the sharing_uid here, because OnClickEvent hands it to SharingStorageToInventory.
ISharingInvenCommunicator PublicInventory(const Database::game::t_sharing_inventory& item) {
  return {eWareHouseType::Public, item.sharing_uid, item.item_id, item.count, 130267, 110127};
}

void ISharingInvenCommunicator::OnClickEvent(int count) const {
  Type == eWareHouseType::Private ? WarehouseNetwork::InventoryToSharingStorage(count, ItemUID)
                                  : WarehouseNetwork::SharingStorageToInventory(count, ItemUID);
}

void WarehouseNetwork::InventoryToSharingStorage(int count, std::int64_t itemUID) {
  Requests<QuestRequests>().RequestInventoryToSharingStorage(itemUID, count, WhenMoved(130176), ShowFailure());
}

void WarehouseNetwork::SharingStorageToInventory(int count, std::int64_t itemUID) {
  Requests<QuestRequests>().RequestSharingStorageToInventory(itemUID, count, WhenMoved(130175), ShowFailure());
}

void WarehouseNetwork::SharingStoragInventoryExpansionAsync() {
  constexpr int kLarger = 130177;
  const auto received = [](bool result) {
    if (result) Tell(kLarger);
  };
  Requests<QuestRequests>().RequestSharingStorageInventoryExpansion({Global::UIManager()->RootObject(), received},
                                                                    ShowFailure());
}

// The first step that the test accepts, given how much the storage takes now.
template <class Test>
static WarehouseCommon::Step FindStep(const Test& test) {
  const auto& storage = Global::DataManager()->SharingStorageTable.table;
  if (!storage || !storage->m_t_sharing_limit) return nullptr;
  const int now = storage->m_t_sharing_limit->max;
  return SharingStorage::FindIf([&](const SharingStorage& step) { return test(step.Quantity, now); });
}

// The test gets the step's quantity first and the present limit second. With steps of 20, 30 and
// 40 and a limit of 30, equal_to finds 30 and greater finds 40. The first larger step is the next
// one as long as the table rises by quantity.
WarehouseCommon::Step WarehouseCommon::GetCurrentSharingTable() { return FindStep(std::equal_to()); }
WarehouseCommon::Step WarehouseCommon::GetNextSharingTable() { return FindStep(std::greater()); }

// Checks but doesn't buy. After the last step it returns false without opening the shop; a price
// that can't be paid returns false and opens it.
bool WarehouseCommon::CheckPriceSharingInvenExpansion() {
  enum PriceType { kInGold = 0, kInCash = 1 };
  constexpr int kFirstShelf = 1;
  const Step next = GetNextSharingTable();
  if (!next) return false;
  const HeldItems held;
  if (next->Price_type == kInGold && held.CanPay(kGold, next->Price)) return true;
  if (next->Price_type == kInCash && held.CanPay(kCash, next->Price)) return true;
  Global::UIManager()->OfferShop("Widgets/CashShopWidget", kFirstShelf);
  return false;
}

}  // namespace WareHouseContainer
