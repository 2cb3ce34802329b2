#pragma once
#include "protocol/Items.h"
#include "tables/SharingStorageTable.h"

// The storage that all characters of an account share: what is in it and in the bag, and how things go from one to the
// other. No screen lists them, and the game server can't move anything yet: nobody may wait for an answer.
namespace WareHouseContainer {

enum class eWareHouseType { Private = 0, Public = 1 };

// A stack on either side, with the texts of its list and of its button.
struct ISharingInvenCommunicator {
  eWareHouseType Type;
  std::int64_t ItemUID;
  int ItemID, ItemCount, TitleTextID, ButtonTextID;

  void OnClickEvent(int count) const;  // moves so many to the other side
};
ISharingInvenCommunicator PrivateInventory(const Database::game::t_inventory& item);
ISharingInvenCommunicator PublicInventory(const Database::game::t_sharing_inventory& item);

struct WarehouseNetwork {
  static void InventoryToSharingStorage(int count, std::int64_t itemUID);
  static void SharingStorageToInventory(int count, std::int64_t itemUID);
  static void SharingStoragInventoryExpansionAsync();  // buys the next step
};

// The steps in which the storage grows; none beyond the last, and before the account's storage is known.
struct WarehouseCommon {
  using Step = TBL::SharingStorageTable::SharingStorage::Handle;
  static Step GetCurrentSharingTable();
  static Step GetNextSharingTable();
  static bool CheckPriceSharingInvenExpansion();  // whoever is short is led to the shop
};

}  // namespace WareHouseContainer
